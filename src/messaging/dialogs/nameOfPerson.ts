import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { displayNameOf, type NamedUser } from '@/ui/format';

/** What the server tells of somebody who writes or calls lacks the name under which they were saved here. */
export function nameOfPerson(userId: number, said: NamedUser): string {
  const known = queryClient
    .getQueryData(queryKeys.dialogs)
    ?.find(({ participant }) => participant?.id === userId)?.participant;
  const displayName = said.displayName ?? known?.displayName;
  return displayNameOf({ ...said, displayName, contactName: known?.contactName });
}
