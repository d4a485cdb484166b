import { fieldText, stepTypeOf } from '@/bots/workflow/steps';
import type { ConditionOperator, TriggerKind, WorkflowStep } from '@/contract/botWorkflow';
import { text } from '@/i18n/text';
import { plural, translate } from '@/i18n/translate';

/** Words of the format itself are shown as they are, but for their language. */
const words: Readonly<Record<TriggerKind | ConditionOperator, string>> = {
  message: text('message'),
  command: text('command'),
  manual: text('manual'),
  schedule: text('schedule'),
  webhook: text('webhook'),
  equals: text('equals'),
  contains: text('contains'),
  startsWith: text('startsWith'),
  empty: text('empty'),
  greater: text('greater'),
  less: text('less'),
};
const wordFor = (code: string): string =>
  translate(Object.hasOwn(words, code) ? words[code as keyof typeof words] : code);

/** No card shows more, and an imported text of 16,000 letters would take seconds to lay out. */
const LONGEST_SUMMARY = 300;

/** What made a run begin. */
export const triggerWord: (kind: TriggerKind) => string = wordFor;

/** The line under the title of a step: what it says, or what it does. */
export function stepSummary({ type, config }: WorkflowStep): string {
  const field = (name: string) => fieldText(config, name).slice(0, LONGEST_SUMMARY);
  switch (type) {
    case 'trigger':
      return config.kind === 'command' ? `/${field('command')}` : wordFor(field('kind'));
    case 'reply':
      return field('text') || translate('Write a reply');
    case 'question':
      return field('prompt') || translate('Ask a question');
    case 'condition':
      return `${wordFor(field('operator') || 'contains')} ${field('value')}`;
    case 'delay':
      return translate(plural(Number(field('seconds')), 'Wait {0} second', 'Wait {0} seconds'), [
        Number(field('seconds')),
      ]);
    default:
      return translate(stepTypeOf({ type }).description);
  }
}
