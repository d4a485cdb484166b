/*
 * Holds the names of the unlock rules for choosing one, and the sentence that describes the rule
 * of an existing item. The two are separate: the list offers types, while describeUnlockRule also
 * fills in the rule’s own time, place or task.
 */
import type { TogetherItem, UnlockRule } from '@/contract/together';
import { formatDateTime } from '@/i18n/dates';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

/** In the order in which they are offered. */
export const unlockRuleTypes: readonly { type: UnlockRule['type']; label: string }[] = [
  { type: 'at', label: text('At a date and time') },
  { type: 'delay', label: text('After a delay') },
  { type: 'location', label: text('At a place') },
  { type: 'online', label: text('When both people are online') },
  { type: 'board', label: text('When a board task is complete') },
  { type: 'poll', label: text('When a poll closes') },
  { type: 'manual', label: text('After my manual approval') },
];

export function describeUnlockRule({ rule }: Pick<TogetherItem, 'rule'>): string {
  switch (rule?.type) {
    case undefined:
      return translate('Conditional message');
    case 'at':
    // The same time field is read for both. A delay is sent as seconds, 60 minutes as 3,600, but
    // is shown here as a moment.
    case 'delay':
      return translate('Opens at {0}', [formatDateTime(rule.at)]);
    case 'location':
      return translate('When you arrive at {0}', [rule.label || translate('the place')]);
    case 'board':
      return translate('When this task is complete: {0}', [rule.label]);
    case 'online':
      return translate('When both people are online');
    case 'poll':
      return translate('When the poll closes');
    // Manual approval is what remains. A type added without its own case would be described this
    // way too.
    default:
      return translate('After the sender’s approval');
  }
}
