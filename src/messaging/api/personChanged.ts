import type { QueryKey } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogDetail } from '@/contract/dialogs';
import type { GroupRoster } from '@/contract/groups';
import type { Profile } from '@/contract/users';
import { currentUserId } from '@/session/authStore';
import { membersOf } from './groups';
import { refreshNow, refreshQueries } from './refreshQueries';

const list: QueryKey = queryKeys.dialogs;
const contacts: QueryKey = queryKeys.contacts;
const ownProfile: QueryKey = queryKeys.profile;

/** The stored conversations and groups in which somebody appears as others saw them. */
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

/** Apart from the own profile. Of the own account the list shows nothing, and it weighs megabytes. */
const entriesOf = (personId: number): QueryKey[] => [
  ...(personId === currentUserId() ? [] : [list, contacts]),
  queryKeys.userProfile(personId),
  ...entriesAbout(personId),
];

/** News of the server: whatever the app keeps of somebody is read again. */
export function refreshPerson(personId: number): void {
  refreshQueries(...entriesOf(personId));
}

/** News of the own account are mostly of its settings, of which others see nothing. */
export const refreshOwnProfile = (): void => refreshQueries(ownProfile);

/**
 * After somebody has changed the name under which they know a person. Settles when their contacts have been read again;
 * wherever else the person is named follows.
 */
export function personChanged(personId: number): Promise<void> {
  refreshQueries(...entriesOf(personId));
  return refreshNow(contacts);
}

/** The same for the own profile, which takes the answer of the change, or is read again where there was none. */
export async function ownProfileChanged(userId: number, answer?: Profile): Promise<void> {
  refreshQueries(...entriesOf(userId));
  if (answer === undefined) await refreshNow(ownProfile);
  else queryClient.setQueryData(queryKeys.profile, answer);
}
