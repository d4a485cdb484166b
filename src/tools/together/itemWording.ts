import type { TogetherItem } from '@/contract/together';
import { formatDateTime } from '@/i18n/dates';
import { formatNumber, plural, translate } from '@/i18n/translate';
import { isClosed } from './togetherApi';

/** Whether an item has come to what it was made for. */
export const isDone = ({ status }: TogetherItem): boolean =>
  status === 'approved' || status === 'matched' || status === 'released';

export const answerCount = ({ answeredCount = 0, memberCount = 0 }: TogetherItem): string =>
  translate('{0} of {1} private answers', [answeredCount, memberCount]);

/** The last line of a card in the chat. */
export function describeCardStatus(item: TogetherItem): string {
  if (isClosed(item)) return translate('Closed');
  const done = isDone(item);
  if (item.kind === 'memory') {
    return done ? translate('Approved by both people') : translate('Waiting for both approvals');
  }
  if (item.kind === 'agreement') {
    const matches = item.matches?.length ?? 0;
    return done
      ? translate(
          plural(matches, '{0} option works for everyone', '{0} options work for everyone'),
          [matches],
        )
      : answerCount(item);
  }
  return done
    ? translate('The key is released')
    : translate('Encrypted and waiting for its condition');
}

/** The first line of an item's own page. */
export function describeStatus({ status }: TogetherItem): string {
  switch (status) {
    case 'approved':
      return translate('Approved by both people');
    case 'matched':
      return translate('These options work for everyone');
    case 'released':
      return translate('Condition met · key released');
    case 'no_match':
      return translate('No shared option yet');
    case 'removal_requested':
      return translate('Removal requested');
    case 'cancelled':
      return translate('Cancelled');
    default:
      return translate('Waiting, safely');
  }
}

/** What an option costs, and when it is. */
export function describeOption(
  { cost, at }: { cost: number; at: string | null },
  currency = '',
): string {
  // Kept apart, or in Persian it would stand behind the day that follows.
  const price = `${formatNumber(cost)} \u2068${currency}\u2069`;
  return at === null ? price : `${price} · ${formatDateTime(at)}`;
}
