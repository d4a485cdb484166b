/*
 * Keeps each user's preferences as groups of fields and passes on what other people may see of a
 * user's presence. A change is merged into the stored groups, written in one go and recorded in
 * the journal; if it touches privacy, the people around the user are told as well. Presence goes
 * out in two ways, as a list on request and as a socket message to each person allowed to see it.
 */
import type { Preferences } from '../../../src/contract/preferences.ts';
import type { Presence } from '../../../src/contract/users.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { type Api, answer, Refusal, readBody, requireUserId } from '../../http.ts';
import { addUserChange } from '../../journal.ts';
import { peopleAround } from '../../rows/conversations.ts';
import { maySee, preferencesTable, presenceFor, tellWhatIsShown } from '../../rows/privacy.ts';
import { findUser, updateUser, usersTable, whenAccountDeleted } from '../../rows/users.ts';
import type { SocketArea } from '../../sockets.ts';
import type { World } from '../../world.ts';

const DAY = 24 * 3_600_000;

/**
 * The type check proves that each entry is a group of Preferences, but not that none is left out:
 * a new group missing here still compiles and is refused with 400. The wider string type lets
 * includes take any key of a body.
 */
const groups: readonly string[] = [
  'notifications',
  'chat',
  'ai',
  'appearance',
  'privacy',
  'zubi',
] satisfies (keyof Preferences)[];

/**
 * Two units live side by side: the game counts whole days, the pet's times are in milliseconds.
 */
interface KeptPet {
  /** Days since 1970. */
  game: { day: number; lastClaimDay: number; claimedDays: number[] };
  /** Absent until somebody has cared for it. */
  pet?: { lastCareAt: number; bornAt: number; namedAt?: number };
}

/** As if all that people have done with their pets had happened so many days later. */
export function movePets(world: World, days: number): void {
  const table = world.table(preferencesTable);
  const later = (time: number) => time + days * DAY;
  for (const { id } of world.table(usersTable).all()) {
    const preferences = table.get(id);
    if (preferences?.zubi === undefined) continue;
    const { game, pet } = preferences.zubi as KeptPet;
    // With days = 2, a game day of 20000 becomes 20002 and lastCareAt grows by 172,800,000. All
    // dates move together, so the gaps between them stay the same. A missing pet or namedAt stays
    // missing.
    const zubi: KeptPet = {
      game: {
        ...game,
        day: game.day + days,
        lastClaimDay: game.lastClaimDay + days,
        claimedDays: game.claimedDays.map((day) => day + days),
      },
      pet: pet && {
        ...pet,
        lastCareAt: later(pet.lastCareAt),
        bornAt: later(pet.bornAt),
        ...(pet.namedAt && { namedAt: later(pet.namedAt) }),
      },
    };
    table.set(id, { ...preferences, zubi });
  }
}

export function addPreferencesArea(api: Api): void {
  api.get('/api/user/preferences', (call) => {
    const stored = call.get('world').table(preferencesTable).get(requireUserId(call));
    return answer(call, { preferences: stored ?? {} });
  });

  api.put('/api/user/preferences', async (call) => {
    const world = call.get('world');
    const userId = requireUserId(call);
    const body = await readBody(call);
    // Work goes on in a copy, so a refusal at the third group leaves the first two unsaved as
    // well.
    const preferences = { ...world.table(preferencesTable).get(userId) };
    // The merge is one level deep: stored { a: 1, b: 2 } and sent { b: 3 } give { a: 1, b: 3 },
    // but an object inside a field is replaced whole.
    for (const [group, fields] of Object.entries(body)) {
      if (!groups.includes(group) || !isRecord(fields)) {
        throw new Refusal(400, `There are no preferences ${group}.`);
      }
      // Two devices may each have changed another field of the group.
      preferences[group] = { ...(preferences[group] as object | undefined), ...fields };
    }
    // Stored before anybody is told, so that whoever reads the preferences because of the news
    // finds the new ones.
    world.table(preferencesTable).set(userId, preferences);
    addUserChange(world, userId);
    if (body.privacy !== undefined) tellWhatIsShown(world, userId, peopleAround(world, userId));
    return answer(call, { preferences });
  });

  api.get('/api/user/presence', (call) => {
    const world = call.get('world');
    const viewerId = requireUserId(call);
    // An id without a user row gives undefined here and is filtered out below.
    const people = [...peopleAround(world, viewerId)].map((userId) => findUser(world, userId));
    return answer<{ presences: Presence[] }>(call, {
      presences: people
        .filter((user) => user !== undefined)
        .map((user) => presenceFor(world, user, viewerId)),
    });
  });
}

export const presenceSockets: SocketArea = {
  onPresence(world, userId) {
    // A deleted account closes its sockets too.
    if (findUser(world, userId) === undefined) return;
    // The row that comes back carries the new time, and the messages below are built from it, not
    // from the row found before.
    const user = updateUser(world, userId, { lastSeenAt: world.isoNow() });
    for (const viewerId of peopleAround(world, userId)) {
      // Asked for each viewer, since the answer may differ from one to the next.
      if (!maySee(world, userId, viewerId, 'onlineStatus')) continue;
      world.hub.toUser(viewerId, 'presence_update', presenceFor(world, user, viewerId));
    }
  },
};

whenAccountDeleted((world, userId) => {
  world.table(preferencesTable).delete(userId);
});
