import { type MissingConnection, missingConnection } from '@/bots/workflow/graph';
import type { WorkflowDefinition, WorkflowStep } from '@/contract/botWorkflow';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

const hints: Readonly<Record<MissingConnection, string>> = {
  BOT_TRIGGER_NOT_CONNECTED: text('Nothing follows yet. Choose a step under “Next steps”.'),
  BOT_NODE_NOT_CONNECTED: text(
    'Nothing leads here yet. Open the step before it and choose this one under “Next steps”.',
  ),
  BOT_BRANCH_NOT_CONNECTED: text('Connect both the Yes and No branches.'),
};

/** A new step stands alone. Whoever has never built a bot learns here how to join it, not when publishing fails. */
export function connectionHint(step: WorkflowStep, { edges }: WorkflowDefinition): string | null {
  const missing = missingConnection(step, edges);
  return missing && translate(hints[missing]);
}
