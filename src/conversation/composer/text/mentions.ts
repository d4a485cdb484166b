import type { GroupMember } from '@/contract/groups';
import type { ContactNames } from '@/messaging/dialogs/contactNames';

const MAX_CANDIDATES = 8;

const mentionBeforeCaret = /(?:^|[\s([{])@([a-z0-9_]{0,32})$/i;

export interface MentionRange {
  /** The place of the "@". */
  start: number;
  /** The place of the caret. */
  end: number;
  /** What follows the "@". */
  query: string;
}

/** The mention that somebody is typing at the caret. */
export function findMentionQuery(text: string, start: number, end = start): MentionRange | null {
  if (start !== end || start < 0 || start > text.length) return null;
  if (/^\w/.test(text.slice(start, start + 1))) return null;
  const query = mentionBeforeCaret.exec(text.slice(0, start))?.[1];
  return query === undefined ? null : { start: start - query.length - 1, end: start, query };
}

const lower = (name: string | null | undefined) => (name ?? '').toLowerCase();

/** Who can be meant, by any of their names: first those whose user name begins so. */
export function filterMentionCandidates(
  members: readonly GroupMember[],
  query: string,
  myUserId: number,
  contactNames: ContactNames = {},
): GroupMember[] {
  const wanted = lower(query);
  const isLater = ({ username }: GroupMember) => Number(!lower(username).startsWith(wanted));
  return members
    .filter(
      ({ id, username, display_name }) =>
        id !== myUserId &&
        [username, display_name, contactNames[id]].some((name) => lower(name).includes(wanted)),
    )
    .sort((a, b) => isLater(a) - isLater(b) || lower(a.username).localeCompare(lower(b.username)))
    .slice(0, MAX_CANDIDATES);
}

export function insertMention(
  text: string,
  { start, end }: Pick<MentionRange, 'start' | 'end'>,
  username: string,
): { value: string; caret: number } {
  const rest = text.slice(end);
  const mention = `@${username}${/^\s/.test(rest) ? '' : ' '}`;
  return { value: text.slice(0, start) + mention + rest, caret: start + mention.length };
}
