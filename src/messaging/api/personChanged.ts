import type { QueryKey } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogDetail } from '@/contract/dialogs';
import type { GroupRoster } from '@/contract/groups';
import { membersOf } from './groups';
import { refreshQueries } from './refreshQueries';

/** The stored conversations, groups and lists in which somebody appears as others saw them. */
function entriesAbout(personId: number): QueryKey[] {
  const details = queryClient.getQueriesData<Partial<DialogDetail>>({ queryKey: ['dialog'] });
  const rosters = queryClient.getQueriesData<GroupRoster>({ queryKey: ['group'] });
  return [
    ...details.filter(([, detail]) => detail?.participant?.id === personId),
    ...rosters.filter(
      ([, roster]) => roster && membersOf(roster).some(({ id }) => id === personId),
    ),
  ].map(([queryKey]) => queryKey);
}

/** Whatever the app keeps of somebody else is read again: they, or their name among the own contacts, have changed. */
export function personChanged(personId: number): void {
  refreshQueries(
    queryKeys.dialogs,
    queryKeys.profile,
    queryKeys.contacts,
    ...entriesAbout(personId),
  );
}
