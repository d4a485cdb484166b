/*
 * Answers searches for people and keeps each viewer's own list of named contacts. A search runs
 * one name test over the users table, puts an exact handle first and shapes the hits for the
 * viewer who asked. Contacts are stored under a key made of owner and person, and what a viewer
 * sees of somebody, such as picture and alias, is worked out anew for each request. Saving and
 * deleting a contact both write the table first and then go through the same telling step, so that
 * step works from the new state.
 */
import type { Contact, UserSearchHit } from '../../../src/contract/users.ts';
import { searchForName } from '../../../src/lib/searchText.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  Refusal,
  readBody,
  requireUserId,
  searchParam,
  textField,
} from '../../http.ts';
import { addUserChange } from '../../journal.ts';
import { contactAlias, contactKey, contactsOf, contactsTable } from '../../rows/contacts.ts';
import { peopleAround } from '../../rows/conversations.ts';
import { avatarFor, showsMoreToContacts, tellWhatIsShown } from '../../rows/privacy.ts';
import { findUser, type UserRow, usersTable } from '../../rows/users.ts';
import type { World } from '../../world.ts';

const MOST_HITS = 20;

/**
 * Picture and alias depend on the viewer, so a hit made for one viewer must not be kept or sent to
 * another.
 */
function userHit(world: World, user: UserRow, viewerId: number): UserSearchHit {
  return {
    id: user.id,
    username: user.username,
    display_name: user.displayName,
    avatar_url: avatarFor(world, user, viewerId),
    platform_role: user.platformRole,
    contact_alias: contactAlias(world, viewerId, user.id) ?? null,
  };
}

function searchUsers(call: Call): Response {
  const viewerId = requireUserId(call);
  const world = call.get('world');
  const query = searchParam(call);
  // An empty query ends here with an empty list, before the users are gone through.
  if (query === '') return answer(call, { users: [] });
  const isWanted = searchForName(query);
  // The test is made once and then used for each user. Somebody without an alias is tested with ''
  // as the third name.
  const matches = (user: UserRow) =>
    [user.username, user.displayName, contactAlias(world, viewerId, user.id)].some((name) =>
      isWanted(name ?? ''),
    );
  // The viewer and banned users drop out here, so they take up none of the places in the answer.
  const found = world
    .table(usersTable)
    .filter((user) => user.id !== viewerId && user.bannedAt === null && matches(user));
  // Whoever types a whole handle wants that person first.
  found.sort(
    (a, b) =>
      Number(b.username.toLowerCase() === query) - Number(a.username.toLowerCase() === query),
  );
  // The cut comes after the sort: with 50 matches, a person whose handle is the exact query is
  // still among the 20. Only the rows that are kept are shaped into hits.
  return answer(call, {
    users: found.slice(0, MOST_HITS).map((user) => userHit(world, user, viewerId)),
  });
}

/** The owner has another name for them; they may see more or less of the owner. */
function tellOfContact(world: World, ownerId: number, userId: number): void {
  addUserChange(world, userId, [ownerId]);
  // Stops unless the owner shows more to contacts and this person is among those around the owner.
  if (!showsMoreToContacts(world, ownerId) || !peopleAround(world, ownerId).has(userId)) return;
  tellWhatIsShown(world, ownerId, [userId]);
}

export function addPeopleRoutes(api: Api): void {
  api.get('/api/chat/users/search', searchUsers);
  api.get('/api/search/users', searchUsers);

  api.get('/api/chat/contacts', (call) => {
    const ownerId = requireUserId(call);
    const world = call.get('world');
    // A contact whose user is no longer found gives an empty list, which flatMap drops, so the
    // client gets no half-filled entry.
    const contacts = contactsOf(world, ownerId).flatMap(({ userId, alias }): Contact[] => {
      const user = findUser(world, userId);
      if (user === undefined) return [];
      const { username, platformRole } = user;
      const avatarUrl = avatarFor(world, user, ownerId);
      return [{ id: userId, username, alias, avatarUrl, platformRole }];
    });
    return answer(call, { contacts });
  });

  api.post('/api/chat/contacts', async (call) => {
    const body = await readBody<{ userId: number; alias: string }>(call);
    const ownerId = requireUserId(call);
    const world = call.get('world');
    // Trimmed before the check for emptiness, so a name made only of spaces is refused too.
    const alias = textField(body, 'alias', 100).trim();
    const user = findUser(world, Number(body.userId));
    if (user === undefined) throw new Refusal(404, 'This person was not found.');
    if (alias === '') throw new Refusal(400, 'Enter a name for this contact.');
    const contact = { ownerId, userId: user.id, alias };
    // The key holds owner and person, so saving the same person again replaces the alias instead
    // of adding a second contact.
    world.table(contactsTable).set(contactKey(ownerId, user.id), contact);
    tellOfContact(world, ownerId, user.id);
    return answer(call, {});
  });

  api.delete('/api/chat/contacts/:userId', (call) => {
    const ownerId = requireUserId(call);
    const userId = idParam(call, 'userId');
    const world = call.get('world');
    // Unlike saving, this looks up neither the person nor the contact first.
    world.table(contactsTable).delete(contactKey(ownerId, userId));
    tellOfContact(world, ownerId, userId);
    return answer(call, {});
  });
}
