/*
 * Gives tests one POST route to steer the running server, and registers the test routes of several
 * areas beside it. The fields of the body are optional and independent, so one call can combine
 * several changes. They are applied in a fixed order, and the answer is built last, after the
 * changes have taken effect. The state they change belongs to the world of the call.
 */
import { randomBytes } from 'node:crypto';
import type { AdminPermission } from '../src/contract/admin.ts';
import type { PlatformRole } from '../src/contract/users.ts';
import { lastCodeFor } from './areas/accounts/emailCodes.ts';
import { staffTable } from './areas/admin/staff.ts';
import { allowPython } from './areas/bots/workflow/python.ts';
import { takeBundle } from './areas/encryption/prekeys.ts';
import { addExploreTestRoutes } from './areas/explore/explore.ts';
import { addLocalModelTestRoutes } from './areas/localModel/localModel.ts';
import { addMessagingTestRoutes } from './areas/messages/testRoutes.ts';
import { cutRoomLines } from './areas/rooms/liveRooms.ts';
import { addTrainingTestRoutes } from './areas/training/services.ts';
import { addVoiceTestRoutes } from './areas/voice/voice.ts';
import { addStreamTestRoutes } from './eventStream.ts';
import { CONTROL_PATH, type Fault } from './faults.ts';
import { type Api, answer, readBody, setSessionCookie } from './http.ts';
import { createUser, deleteUser, toServerUser, updateUser } from './rows/users.ts';
import { writeSampleWorld } from './sampleWorld.ts';
import { openSession } from './sessions.ts';
import { makeVerifier } from './srp.ts';
import type { World } from './world.ts';

/**
 * Without the optional fields, the display name is the username, the email is null and the role is
 * "user".
 */
export interface TestAccount {
  username: string;
  password: string;
  displayName?: string;
  email?: string;
  platformRole?: PlatformRole;
  /** The text about AI that was accepted at registration; without it, the app asks. */
  aiConsentVersion?: string;
  /** What an admin may do; owners may do everything. */
  staffPermissions?: AdminPermission[];
}

function addTestAccount(world: World, account: TestAccount) {
  const { username, password, displayName = username, email = null } = account;
  // The verifier is computed from this salt, so both must be stored together; with another salt
  // the password would no longer match. The password itself is not handed to createUser.
  const salt = randomBytes(32).toString('hex');
  const user = createUser(world, {
    username,
    displayName,
    email,
    encryptionMode: 'secure',
    aiConsentVersion: account.aiConsentVersion ?? null,
    salt,
    verifier: makeVerifier(username, password, salt),
  });
  // An empty list still writes a row; leaving the field out writes none.
  if (account.staffPermissions !== undefined) {
    world.table(staffTable).set(user.id, account.staffPermissions);
  }
  // The role is set in a second step, and the user returned is the result of that update.
  return updateUser(world, user.id, { platformRole: account.platformRole ?? 'user' });
}

/** Lets a test break the server on purpose, move its clock, add accounts and act as one of them. */
export function addControlRoutes(api: Api): void {
  api.post(CONTROL_PATH, async (call) => {
    const world = call.get('world');
    const body = await readBody(call);
    // Clearing comes first, so a fault sent in the same call is not wiped by it.
    if (body.clear === true) world.faults.clear();
    if (body.fault !== undefined) world.faults.add(body.fault as Fault);
    if (Array.isArray(body.strip)) world.faults.strip(body.strip as string[]);
    if (body.allowPython === true) allowPython(world);
    if (body.dropSockets === true) {
      world.hub.disconnect();
      cutRoomLines(world);
    }
    // Moves add up: 1000 and then 500 shift the clock by 1500 in total.
    if (typeof body.moveClock === 'number') world.clockOffset += body.moveClock;
    // Happens before the new account is added, so one call can remove one account and create
    // another.
    if (typeof body.deleteAccount === 'number') deleteUser(world, body.deleteAccount);
    const account = body.account as TestAccount | undefined;
    const added = account && addTestAccount(world, account);
    // A new account wins over actAs: the caller is signed in as the user just created. With
    // neither, the session cookie is left alone.
    const userId = added?.id ?? body.actAs;
    if (typeof userId === 'number') setSessionCookie(call, openSession(world, userId));
    const taken = body.takeBundles as { of: number; count: number } | undefined;
    // The answer waits until the sample is written. If that fails, the changes made above remain.
    if (typeof body.writeSampleTo === 'string') await writeSampleWorld(world, body.writeSampleTo);
    return answer(call, {
      now: world.now(),
      asked: body.record === true ? world.faults.record() : undefined,
      areFaultsWaiting: world.faults.areWaiting,
      bundles: taken && Array.from({ length: taken.count }, () => takeBundle(world, taken.of)),
      user: added && toServerUser(added),
      token: typeof body.tokenFor === 'number' ? openSession(world, body.tokenFor).id : undefined,
      code: typeof body.codeFor === 'string' ? lastCodeFor(world, body.codeFor) : undefined,
    });
  });
  // These are registered once, together with the control route, and not on each call to it.
  addMessagingTestRoutes(api);
  addStreamTestRoutes(api);
  addVoiceTestRoutes(api);
  addExploreTestRoutes(api);
  addTrainingTestRoutes(api);
  addLocalModelTestRoutes(api);
}
