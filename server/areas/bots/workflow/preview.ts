/*
 * Tries a workflow in memory and reports its replies and the steps it went through. It picks a
 * trigger, then runs step after step with the same runStep and nextStep as a real run, but with
 * effects that write to local objects or do nothing. Waits are not observed, so one call goes
 * through to the end. An error in a step rejects the whole preview instead of adding a failed
 * entry to the trace.
 */
import type { BotPreviewResult } from '../../../../src/contract/bots.ts';
import type { TriggerKind, WorkflowDefinition } from '../../../../src/contract/botWorkflow.ts';
import { Refusal } from '../../../http.ts';
import { displayNameOf, personOf } from '../../../rows/people.ts';
import type { World } from '../../../world.ts';
import { hasPython, runPython } from './python.ts';
import { nextStep } from './runs.ts';
import { runStep, type StepEffects, type StepState } from './steps.ts';
import { findTrigger, triggerFor } from './triggers.ts';

/** Steps that would wait, store something or leave the server. */
const simulated = new Set(['question', 'memory', 'delay', 'http', 'record', 'board']);

/** Goes through an unsaved workflow as somebody who talks to it would, and keeps nothing. */
export async function previewWorkflow(
  world: World,
  userId: number,
  definition: WorkflowDefinition,
  { trigger, text }: { trigger: TriggerKind; text: string },
): Promise<BotPreviewResult> {
  const fired = trigger === 'message' ? triggerFor(definition, text) : undefined;
  // A message that triggerFor does not match falls back to the trigger of the chosen kind, if the
  // workflow has one. Other kinds skip the text match altogether.
  let step = fired?.step ?? findTrigger(definition, trigger);
  if (step === undefined) {
    throw new Refusal(422, 'This bot has no workflow for that.', 'BOT_TRIGGER_NOT_FOUND');
  }
  const result: BotPreviewResult = { replies: [], trace: [] };
  const state: StepState = {
    message: { text, args: fired?.args ?? '' },
    user: { name: displayNameOf(world, userId), username: personOf(world, userId).username },
    memory: {},
    values: {},
    sources: [],
  };
  // Grants everything the steps may ask for, so a missing permission does not stop the trial.
  // Hosts can stay empty because http steps are never handed to runStep here.
  const everything: StepEffects['grants'] = {
    web: true,
    ai: true,
    python: true,
    records: true,
    boards: definition.nodes.map(({ config }) => String(config.boardId ?? '')),
    hosts: [],
  };
  const effects: StepEffects = {
    now: world.now(),
    grants: everything,
    reply: (reply) => void result.replies.push({ text: reply }),
    // Written to the state of this preview, so later steps can read it, and gone when the call
    // returns.
    remember: (key, value) => {
      state.memory[key] = value;
    },
    saveRecord: () => undefined,
    addCard: () => undefined,
    checkAi: () => undefined,
    readService: async () => '',
    runPython: async (code, input) => (hasPython(world) ? runPython(code, input) : ''),
  };
  while (step !== undefined) {
    const { id, type, config } = step;
    const isSimulated = simulated.has(type) || (type === 'python' && !hasPython(world));
    // A service is not asked: what it answers would depend on when.
    const outcome = type === 'http' ? {} : await runStep(step, state, effects);
    // Somebody who tries a workflow answers its questions with the same text.
    if (type === 'question') state.memory[String(config.key ?? '')] = text;
    // A step without a value passes the tried text on, which gives later placeholders something to
    // show. Only null and undefined are replaced, so an empty result stays empty.
    state.values[id] = ('value' in outcome ? outcome.value : undefined) ?? text;
    result.trace.push({ nodeId: id, status: isSimulated ? 'simulated' : 'succeeded' });
    // Looks at the branch of the outcome and not at its wait, so a delay or a question moves on at
    // once. Without a next step this is null, no node matches, and the loop ends.
    const next = nextStep(definition, step, outcome);
    step = definition.nodes.find((node) => node.id === next);
  }
  return result;
}
