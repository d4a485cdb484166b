import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { displayNameOf, type NamedUser, shownName } from '@/ui/format';

const knownPerson = (userId: number) =>
  queryClient.getQueryData(queryKeys.dialogs)?.find(({ participant }) => participant?.id === userId)
    ?.participant;

/** The name under which somebody was saved here, if there is one. */
export const contactNameOf = (userId: number): string =>
  shownName(knownPerson(userId)?.contactName);

/** What the server tells of somebody who writes or calls lacks the name under which they were saved here. */
export function nameOfPerson(userId: number, said: NamedUser): string {
  const known = knownPerson(userId);
  const displayName = said.displayName ?? known?.displayName;
  return displayNameOf({ ...said, displayName, contactName: known?.contactName });
}
