import type { DefaultError, FetchQueryOptions, QueryKey } from '@tanstack/react-query';
import { askAgain } from '@/api/askAgain';
import { isApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { GroupMember } from '@/contract/groups';
import type { MessageSender } from '@/contract/messages';
import { membersOf } from '@/messaging/api/groups';
import { contactsQuery, rosterQuery } from '@/messaging/api/queries';
import { knownDialogs } from '@/messaging/dialogs/dialogsQuery';
import { type DialogMessages, useMessageStore } from '@/messaging/store/messageStore';
import { AccountChangedError, currentSession } from '@/session/session';
import { createNameFinder, isEverydayTitle, type NameFinder } from './knownNames';
import { readListedNames } from './listedNames';
import { namesOfChats } from './namesOfChats';

const knownMembers = (dialogId: number) =>
  membersOf(queryClient.getQueryData(queryKeys.groupMembers(dialogId)) ?? []);

function speakersIn(conversations: readonly DialogMessages[]): MessageSender[] {
  const speakers = new Map<number, MessageSender>();
  for (const { items } of conversations) {
    for (const { senderId, sender } of items) if (sender) speakers.set(senderId, sender);
  }
  return [...speakers.values()];
}

/** Of a list that the server has changed since, an old copy lacks whoever has come. */
function readLately<Data, Key extends QueryKey>(
  query: FetchQueryOptions<Data, DefaultError, Data, Key>,
): Promise<Data> {
  const ask = () => queryClient.fetchQuery({ ...query, retry: false });
  // Whoever could ask AI so far can do so after one failed request, too.
  return queryClient.getQueryData(query.queryKey) === undefined ? ask() : askAgain(ask);
}

/** Groups that hide their members refuse to name them. */
async function readMembers(dialogId: number): Promise<GroupMember[]> {
  try {
    return membersOf(await readLately(rosterQuery(dialogId)));
  } catch (error) {
    if (isApiError(error) && !error.isRetryable) return knownMembers(dialogId);
    throw error;
  }
}

async function readNames(dialogIds: readonly number[]) {
  const session = currentSession();
  if (session === null) throw new AccountChangedError();
  const [dialogs, contacts, listed] = await Promise.all([
    knownDialogs(),
    readLately(contactsQuery()),
    readListedNames(session.userId),
  ]);
  const groups = dialogs.filter(({ type }) => type === 'group').map(({ dialogId }) => dialogId);
  // A summary of many conversations must not load the members of all groups: those who have spoken there are known.
  const membersIn = dialogIds.length > 1 ? knownMembers : readMembers;
  const asked = groups.filter((id) => dialogIds.includes(id));
  const members = (await Promise.all(asked.map((id) => membersIn(id)))).flat();
  const { byDialog } = useMessageStore.getState();
  const speakers = speakersIn(dialogIds.flatMap((id) => byDialog[id] ?? []));
  const chats = namesOfChats(session.user, dialogs);
  // The list begins with the titles of all conversations, which hide no more than titles do.
  const isTitle = (name: string) => chats.rooms.some((title) => title.trim() === name.trim());
  const elsewhere = groups.flatMap(knownMembers);
  const speakersElsewhere = speakersIn(Object.values(byDialog));
  return {
    people: [
      ...chats.people,
      ...contacts.map(({ alias }) => alias),
      ...members.flatMap(({ display_name: name }) => name ?? []),
      ...speakers.map(({ displayName }) => displayName),
    ],
    acquaintances: [
      ...elsewhere.flatMap(({ display_name: name }) => name ?? []),
      ...speakersElsewhere.map(({ displayName }) => displayName),
      ...[...elsewhere, ...speakersElsewhere].map(({ username }) => `@${username}`),
    ],
    titles: [
      ...chats.usernames,
      ...[...contacts, ...members, ...speakers].map(({ username }) => username),
      ...listed.filter((name) => !isTitle(name)),
    ],
    rooms: chats.rooms,
  };
}

/**
 * Everybody whom this device knows, the members of these conversations, all titles, and "Names to anonymize". Fails where
 * a name might be missing.
 */
export async function readKnownNames(dialogIds: readonly number[]) {
  const { rooms, titles, ...people } = await readNames(dialogIds);
  return { ...people, titles: [...titles, ...rooms] };
}

/**
 * Finds them in the texts of one request, and in its answer. Not titles such as "Family" or "Trip": they tell nothing, and
 * without these words AI could not go on with a sentence.
 */
export async function readNameFinder(dialogIds: readonly number[]): Promise<NameFinder> {
  const { rooms, ...names } = await readNames(dialogIds);
  return createNameFinder({
    ...names,
    rooms: rooms.filter((title) => !isEverydayTitle(title)),
  });
}
