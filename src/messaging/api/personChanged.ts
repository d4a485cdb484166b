import type { Query, QueryKey } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogDetail } from '@/contract/dialogs';
import type { GroupMember, GroupRoster } from '@/contract/groups';
import type { Profile } from '@/contract/users';
import { currentUserId } from '@/session/authStore';
import { membersOf } from './groups';
import { userProfileQuery } from './queries';
import { refreshNow, refreshQueries } from './refreshQueries';

const list: QueryKey = queryKeys.dialogs;
const contacts: QueryKey = queryKeys.contacts;
const ownProfile: QueryKey = queryKeys.profile;

const hasMember = (roster: GroupRoster, personId: number) =>
  membersOf(roster).some(({ id }) => id === personId);

/** The stored conversations and groups in which somebody appears as others saw them. */
function entriesAbout(personId: number): QueryKey[] {
  const details = queryClient.getQueriesData<Partial<DialogDetail>>({ queryKey: ['dialog'] });
  const rosters = queryClient.getQueriesData<GroupRoster>({ queryKey: ['group'] });
  return [
    ...details.filter(([, detail]) => detail?.participant?.id === personId),
    ...rosters.filter(([, roster]) => roster && hasMember(roster, personId)),
  ].map(([queryKey]) => queryKey);
}

/** Apart from the own profile. Of the own account the list shows nothing, and it weighs megabytes. */
const entriesOf = (personId: number): QueryKey[] => [
  ...(personId === currentUserId() ? [] : [list, contacts]),
  queryKeys.userProfile(personId),
  ...entriesAbout(personId),
];

/**
 * A group on the screen has read its members when it was opened, and goes by them as long as it stays open. Those of a
 * large one are too many to be read again for one face.
 */
async function showInOpenGroups(personId: number): Promise<void> {
  const isOpen = (query: Query) => query.getObserversCount() > 0 && !query.isActive();
  const rosters = queryClient.getQueriesData<GroupRoster>({
    queryKey: ['group'],
    predicate: isOpen,
  });
  const keys = rosters.filter(([, roster]) => roster && hasMember(roster, personId));
  if (keys.length === 0) return;
  const { username, displayName, avatarUrl } = await queryClient.fetchQuery(
    userProfileQuery(personId),
  );
  const change = (member: GroupMember): GroupMember =>
    member.id === personId
      ? { ...member, username, display_name: displayName, avatar_url: avatarUrl }
      : member;
  for (const [queryKey] of keys) {
    queryClient.setQueryData<GroupRoster>(queryKey, (roster) => {
      if (roster === undefined || Array.isArray(roster)) return roster?.map(change);
      return { ...roster, members: roster.members.map(change) };
    });
  }
}

/** News of the server: whatever the app keeps of somebody is read again. */
export function refreshPerson(personId: number): void {
  refreshQueries(...entriesOf(personId));
  showInOpenGroups(personId).catch(() => undefined);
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
