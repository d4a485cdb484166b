import type { DialogSummary } from '@/contract/dialogs';
import type { CurrentUser } from '@/contract/users';

/** Of all whom somebody writes with, and their own. */
export function namesOfChats(user: CurrentUser, dialogs: readonly DialogSummary[]) {
  const given = (names: readonly (string | null | undefined)[]) =>
    names.filter((name) => typeof name === 'string');
  return {
    people: given([
      user.displayName,
      // A conversation with one person is called by their name.
      ...dialogs.flatMap(({ title, participant }) =>
        participant ? [title, participant.displayName, participant.contactName] : [],
      ),
    ]),
    usernames: given([user.username, ...dialogs.map(({ participant }) => participant?.username)]),
    /** What groups and channels are called. */
    rooms: given(dialogs.map(({ title, participant }) => (participant ? null : title))),
  };
}
