/*
 * Publishes the identity and signing keys of an account and reports their state. A posted identity
 * is first classed by `compareIdentity`; that class decides whether consent and a recent proof are
 * needed, whether prekeys are dropped and whether the key version rises. Refusals come before the
 * changes, which are made on one `AccountKeys` object, saved, and then passed on to the directory
 * and, after a rotation, to the people around the account. A separate route switches the account
 * to secure mode, with no way back.
 */
import type {
  E2eeStatus,
  KeyPublication,
  PublishedKeys,
  SigningKeyPublication,
} from '../../../src/contract/encryption.ts';
import type { EncryptionMode } from '../../../src/contract/users.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  Refusal,
  readBody,
  requireRecentProof,
  requireUserId,
  textField,
} from '../../http.ts';
import { addUserChange } from '../../journal.ts';
import { type AccountKeys, keysOf, saveKeys } from '../../rows/accountKeys.ts';
import { peopleAround } from '../../rows/conversations.ts';
import { personOf } from '../../rows/people.ts';
import { updateUser } from '../../rows/users.ts';
import type { World } from '../../world.ts';
import { backupOf } from './backups.ts';
import { fromBase64, importP256Key, ML_KEM_KEY_BYTES } from './bytes.ts';
import { publishToDirectory } from './directory.ts';
import { dropOneTimePrekeys } from './oneTimePrekeys.ts';

const RECENT_ROTATION = 24 * 3600_000;

/** What was signed with the old key, or made for it, is worthless beside the new one. */
function dropPrekeys(world: World, keys: AccountKeys): void {
  keys.signedPreKey = null;
  keys.kemPreKey = null;
  dropOneTimePrekeys(world, keys.userId);
}

function takeSigningKey(world: World, keys: AccountKeys, signingKey: string): void {
  // A first signing key drops nothing. A replaced one does, even beside an unchanged identity,
  // because the stored prekeys carry signatures of the old key.
  if (keys.signingKey !== null && keys.signingKey !== signingKey) dropPrekeys(world, keys);
  keys.signingKey = signingKey;
}

/** What posted keys mean for the account. An ML-KEM key that was missing makes no new identity. */
function compareIdentity(keys: AccountKeys, publicKey: string, pqPublicKey: string) {
  // The order matters: a missing ML-KEM key is looked at after the P-256 key has matched. A new
  // P-256 key is thus 'rotated' even if no ML-KEM key was stored, and 'completed' means that the
  // known identity gains its second half.
  if (keys.publicKey === null) return 'first';
  if (keys.publicKey !== publicKey) return 'rotated';
  if (keys.pqPublicKey === null) return 'completed';
  return keys.pqPublicKey === pqPublicKey ? 'same' : 'rotated';
}

function requireRotation(call: Call, keys: AccountKeys, acknowledged: boolean): void {
  // Without an earlier rotation the difference is Infinity and counts as long ago. After one five
  // hours ago it is 18,000,000, below the 86,400,000 of a day, so the caller has to acknowledge
  // it.
  const sinceRotation = call.get('world').now() - (keys.rotatedAt ?? -Infinity);
  if (sinceRotation < RECENT_ROTATION && !acknowledged) {
    throw new Refusal(
      409,
      'The encryption keys of this account were replaced a short while ago, perhaps on another device.',
      'E2EE_RECENTLY_ROTATED',
    );
  }
  // Acknowledging a recent rotation does not replace the proof; a rotation needs it in either
  // case.
  requireRecentProof(call);
}

function tellOfRotation(world: World, keys: AccountKeys, newPublicKey: string): void {
  const { userId } = keys;
  const people = peopleAround(world, userId);
  world.hub.toUsers(people, 'e2ee_peer_key_rotated', {
    userId,
    username: personOf(world, userId).username,
    keyVersion: keys.keyVersion,
    newPublicKey,
    newPqPublicKey: keys.pqPublicKey,
    newSigningKey: keys.signingKey,
  });
  // The account is added after the event has gone out, so the journal entry covers it as well as
  // the people around it.
  addUserChange(world, userId, people.add(userId));
}

export function addIdentityRoutes(api: Api): void {
  api.get('/api/e2ee/status', (call) => {
    const userId = requireUserId(call);
    const keys = keysOf(call.get('world'), userId);
    const backup = backupOf(call.get('world'), userId);
    return answer<E2eeStatus>(call, {
      hasPublicKey: keys.publicKey !== null,
      hasPostQuantumKey: keys.pqPublicKey !== null,
      keyVersion: keys.keyVersion,
      hasBackup: backup !== undefined,
      backupFormatVersion: backup?.formatVersion ?? null,
      backupCreatedAt: backup?.createdAt ?? null,
    });
  });

  api.get('/api/e2ee/public-key/:userId', (call) => {
    requireUserId(call);
    const { publicKey, pqPublicKey } = keysOf(call.get('world'), idParam(call, 'userId'));
    return answer<PublishedKeys>(call, { publicKey, pqPublicKey });
  });

  api.post('/api/e2ee/public-key', async (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const body = await readBody<KeyPublication>(call);
    const publicKey = textField(body, 'publicKey');
    const pqPublicKey = textField(body, 'pqPublicKey');
    const signingKey = body.signingKey === undefined ? undefined : textField(body, 'signingKey');
    // The results of these calls are not used; they run so that a malformed key is refused before
    // anything is stored.
    importP256Key(publicKey);
    fromBase64(pqPublicKey, ML_KEM_KEY_BYTES);
    if (signingKey !== undefined) importP256Key(signingKey);

    // Read after the body has arrived. No `await` follows, so no other request can change the keys
    // between this comparison and `saveKeys`.
    const keys = keysOf(world, userId);
    const change = compareIdentity(keys, publicKey, pqPublicKey);
    if ((change === 'rotated' || change === 'completed') && body.allowRotation !== true) {
      throw new Refusal(409, 'This account has other encryption keys already.');
    }
    if (change === 'rotated') {
      // Has to come before the prekeys are dropped and `rotatedAt` is set: a refusal here must
      // leave the account as it was.
      requireRotation(call, keys, body.acknowledgeRecentRotation === true);
      dropPrekeys(world, keys);
      keys.rotatedAt = world.now();
    }
    // A rotation takes version 3 to 4. A completed or repeated identity keeps its number, since
    // the identity is the same.
    if (change === 'rotated' || change === 'first') keys.keyVersion += 1;
    Object.assign(keys, { publicKey, pqPublicKey });
    // Worked out before `takeSigningKey` overwrites the old value, because the directory check
    // below needs the answer too.
    const newSigningKey = signingKey !== undefined && signingKey !== keys.signingKey;
    if (newSigningKey) takeSigningKey(world, keys, signingKey);
    saveKeys(world, keys);
    if (change !== 'same' || newSigningKey) publishToDirectory(world, keys);
    // Runs once `keys` holds the new values, as the event takes its version, ML-KEM key and
    // signing key from there.
    if (change === 'rotated') tellOfRotation(world, keys, publicKey);
    return answer(call, { keyVersion: keys.keyVersion });
  });

  api.post('/api/e2ee/signing-key', async (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const body = await readBody<SigningKeyPublication>(call);
    const signingKey = textField(body, 'signingKey');
    importP256Key(signingKey);
    const keys = keysOf(world, userId);
    // Posting the registered key again succeeds at once, without a proof, so a client may repeat a
    // request whose answer it lost.
    if (keys.signingKey === signingKey) return answer(call, {});
    if (keys.signingKey !== null && body.allowRotation !== true) {
      throw new Refusal(
        409,
        'Another signing key is registered for this account.',
        'PREKEY_SIGNING_KEY_FIXED',
      );
    }
    requireRecentProof(call);
    takeSigningKey(world, keys, signingKey);
    saveKeys(world, keys);
    publishToDirectory(world, keys);
    return answer(call, {});
  });

  api.put('/api/e2ee/account-mode', async (call) => {
    // Yields the user id as well as checking the proof, so no separate `requireUserId` is needed.
    const { userId } = requireRecentProof(call);
    const { mode } = await readBody<{ mode: EncryptionMode }>(call);
    if (mode !== 'secure') throw new Refusal(400, 'Encryption can only be switched on.');
    updateUser(call.get('world'), userId, { encryptionMode: 'secure' });
    addUserChange(call.get('world'), userId);
    return answer(call, {});
  });
}
