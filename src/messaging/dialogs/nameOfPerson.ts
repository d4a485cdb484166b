import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { membersOf } from '@/messaging/api/groups';
import { useAuthStore } from '@/session/authStore';
import { displayNameOf, type NamedUser, shownName } from '@/ui/format';

/** What this device knows of somebody beside what stands with a message or in a list of members. */
function knownPerson(isMeant: (person: { id: number; username: string }) => boolean): NamedUser {
  const listed = queryClient
    .getQueryData(queryKeys.dialogs)
    ?.find(({ participant }) => participant && isMeant(participant))?.participant;
  // People are saved under a name before anybody writes to them.
  const contact = queryClient.getQueryData(queryKeys.contacts)?.find(isMeant);
  return {
    contactName: shownName(listed?.contactName) || contact?.alias,
    displayName: listed?.displayName,
  };
}

/** What the server tells of somebody who writes or calls lacks the name under which they were saved here. */
export function nameOfPerson(userId: number, said: NamedUser): string {
  const { contactName, displayName } = knownPerson(({ id }) => id === userId);
  return displayNameOf({ ...said, displayName: said.displayName ?? displayName, contactName });
}

/** All by which somebody may be called: first as the app shows them, then as they call themselves. */
export function namesOfPerson({ username, displayName }: NamedUser): string[] {
  const known = knownPerson((person) => person.username === username);
  const names = [known.contactName, displayName, known.displayName, username];
  return [...new Set(names.map(shownName))].filter(Boolean);
}

/** For where nothing but the user name travels, as with a message that was forwarded to this conversation. */
export function nameOfUsername(username: string, dialogId: number): string {
  const isMeant = (person: { username: string }) => person.username === username;
  const { user } = useAuthStore.getState();
  if (user && isMeant(user)) return displayNameOf(user);
  const roster = queryClient.getQueryData(queryKeys.groupMembers(dialogId));
  const member = roster && membersOf(roster).find(isMeant);
  const { contactName, displayName = member?.display_name } = knownPerson(isMeant);
  return displayNameOf({ contactName, displayName, username });
}
