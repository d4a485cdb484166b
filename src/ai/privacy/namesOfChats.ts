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
    titles: given([
      user.username,
      ...dialogs.map(({ title, participant }) => (participant ? participant.username : title)),
    ]),
  };
}
