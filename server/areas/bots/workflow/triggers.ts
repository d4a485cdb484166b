/*
 * Finds the trigger node that starts a workflow, by its kind or by the text somebody sent.
 */
import type {
  TriggerKind,
  WorkflowDefinition,
  WorkflowStep,
} from '../../../../src/contract/botWorkflow.ts';

export const findTrigger = ({ nodes }: WorkflowDefinition, kind: TriggerKind) =>
  nodes.find(({ type, config }) => type === 'trigger' && config.kind === kind);

interface FiredTrigger {
  trigger: 'command' | 'message';
  step: WorkflowStep;
  /** What stands behind the command. */
  args: string;
}

/** The trigger that a text fires: its command, else the one for any message. */
export function triggerFor(definition: WorkflowDefinition, text: string): FiredTrigger | undefined {
  // "/Start now" gives the word "Start" and the args "now". Other text leaves the word undefined,
  // which equals no command. An unknown command falls through to the message trigger and keeps its
  // args.
  const [, word, args = ''] = /^\/([a-z0-9_]+)(?:\s+([\s\S]*))?$/i.exec(text.trim()) ?? [];
  const command = definition.nodes.find(
    ({ type, config }) =>
      type === 'trigger' &&
      config.kind === 'command' &&
      String(config.command).toLowerCase() === word?.toLowerCase(),
  );
  if (command !== undefined) return { trigger: 'command', step: command, args };
  const step = findTrigger(definition, 'message');
  return step && { trigger: 'message', step, args };
}
