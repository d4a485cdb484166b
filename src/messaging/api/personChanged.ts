import type { QueryKey } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogDetail } from '@/contract/dialogs';
import type { GroupRoster } from '@/contract/groups';
import { currentUserId } from '@/session/authStore';
import { membersOf } from './groups';
import { refreshNow, refreshQueries } from './refreshQueries';

const list: QueryKey = queryKeys.dialogs;
const contacts: QueryKey = queryKeys.contacts;
/** Of everybody. */
const profiles: QueryKey = queryKeys.profile;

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

/** News of the server: whatever the app keeps of somebody is read again. */
export function refreshPerson(personId: number): void {
  refreshQueries(profiles, contacts, ...entriesAbout(personId));
  // It shows nothing of the own account, and weighs megabytes.
  if (personId !== currentUserId()) refreshQueries(list);
}

/**
 * The same after somebody's own change: of their profile, or of a name among their contacts. Settles when profiles and
 * contacts have been read again; wherever else the person is named follows.
 */
export function personChanged(personId: number): Promise<void> {
  refreshPerson(personId);
  return refreshNow(profiles, contacts);
}

/** Another device may have changed what only the own profile shows. */
export const refreshOwnProfile = (): void => refreshQueries(profiles);
