/*
 * Checks how recovery keys are read, how backups are sealed and opened, and how versions and
 * uploads are guarded. The key material is made once at load and shared, while each test registers
 * its own account, so versions recorded for one user do not reach the next test. `makeBackup`
 * seals in the current format, and `sealLegacy` builds the older ones with Web Crypto directly,
 * apart from the app's own sealing code.
 */
import { beforeEach, expect, test } from 'vitest';
import type { RecoveryBackup } from '@/contract/encryption';
import { toCurrentUser } from '@/contract/users';
import { getKeyBackup, publishPublicKey, uploadKeyBackup } from '@/crypto/keyServer';
import {
  deriveMlKemIdentity,
  publicKeyB64FromPrivateJwk,
} from '@/crypto/protocol/envelopes/identityKeys';
import {
  newRecoveryKey,
  parseRecoveryKey,
  recoveryKeyFromBytes,
} from '@/crypto/protocol/recovery/recoveryKey';
import {
  decryptRecoveryBackup,
  encryptRecoveryBackup,
} from '@/crypto/protocol/recovery/sealedBackup';
import { type Bytes, base64Decode, base64Encode, randomBytes, utf8Encode } from '@/lib/bytes';
import { useAuthStore } from '@/session/authStore';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { useE2eeStore } from './e2eeStore';
import { unlockWithRecovery } from './recovery';
import {
  nextBackupGeneration,
  RecoveryBackupRollbackError,
  RecoveryReauthRequiredError,
  recordBackupVersion,
  uploadRecoveryBackup,
} from './recoveryBackup';

async function createJwk(name: 'ECDH' | 'ECDSA'): Promise<JsonWebKey> {
  const usages: KeyUsage[] = name === 'ECDH' ? ['deriveBits'] : ['sign'];
  // The keys must be extractable, or `exportKey` would reject. The check below narrows the type,
  // as `generateKey` can also return a single key.
  const pair = await crypto.subtle.generateKey({ name, namedCurve: 'P-256' }, true, usages);
  if (!('privateKey' in pair)) throw new Error('Not a key pair');
  return crypto.subtle.exportKey('jwk', pair.privateKey);
}

const privateJwk = await createJwk('ECDH');
const signingJwk = await createJwk('ECDSA');
const pqSeedB64 = base64Encode(randomBytes(64));
const recoveryKey = newRecoveryKey();

/**
 * Takes the generation first and the key version second; `recordBackupVersion` takes them the
 * other way round.
 */
const makeBackup = (generation: number, identityKeyVersion: number) =>
  encryptRecoveryBackup(
    privateJwk,
    pqSeedB64,
    recoveryKey.bytes,
    signingJwk,
    generation,
    identityKeyVersion,
  );

let userId: number;
beforeEach(async () => {
  const user = await registerTestAccount();
  useAuthStore.getState().setAuthenticated(toCurrentUser(user));
  userId = user.id;
});

test('a recovery key is read the way people write it down', () => {
  const bytes = base64Decode('AAECAwQFBgcICQoLDA0ODxAREhMUFRYXGBkaGxwdHh8=');
  const { display } = recoveryKeyFromBytes(bytes);
  expect(display).toBe('000G-40R4-0M30-E209-185G-R38E-1W81-24GK-2GAH-C5RR-34D1-P70X-3RFG');
  // Lower case, letters for 0 and 1, spaces for hyphens, and a stray tail. `replace` changes only
  // the first match, so Persian and Arabic digits stand beside Latin ones: `40R4` becomes `۴or4`.
  const careless = ` ${display.toLowerCase().replaceAll('0', 'o').replaceAll('1', 'l').replaceAll('-', ' ').replace('4', '۴').replace('3', '٣')} .z`;
  expect(parseRecoveryKey(careless)).toEqual(bytes);
  // People may paste the whole saved file, so the key has to be found among other words.
  const file = `Osmire recovery key for @mina\n\n${display}\n\nKeep this somewhere safe and private.\n`;
  expect(parseRecoveryKey(file)).toEqual(bytes);
  // Cuts off the first group and its hyphen, which leaves twelve groups of thirteen.
  expect(() => parseRecoveryKey(display.slice(5))).toThrow('incomplete or invalid');
});

/** Seals a backup as earlier versions of the app did. */
async function sealLegacy(
  formatVersion: number,
  content: object,
  hash: string,
  info: string,
  additionalData?: string,
): Promise<RecoveryBackup> {
  const [salt, iv] = [randomBytes(16), randomBytes(12)];
  const bytes: Bytes = recoveryKey.bytes;
  // Web Crypto accepts raw HKDF material only as non-extractable.
  const material = await crypto.subtle.importKey('raw', bytes, 'HKDF', false, ['deriveKey']);
  const key = await crypto.subtle.deriveKey(
    { name: 'HKDF', hash, salt, info: utf8Encode(info) },
    material,
    { name: 'AES-GCM', length: 256 },
    false,
    ['encrypt'],
  );
  const params: AesGcmParams = { name: 'AES-GCM', iv };
  // AES-GCM opens only with the same additional data, so it is set just for the formats that were
  // sealed with some.
  if (additionalData) params.additionalData = utf8Encode(additionalData);
  const plaintext = utf8Encode(JSON.stringify(content));
  const ciphertext = new Uint8Array(await crypto.subtle.encrypt(params, key, plaintext));
  // Zeros, because these formats carry no versions inside the sealed content; opening them yields
  // no generation to record.
  return {
    encryptedKey: base64Encode(ciphertext),
    salt: base64Encode(salt),
    iv: base64Encode(iv),
    formatVersion,
    generation: 0,
    identityKeyVersion: 0,
  };
}

const v4 = { v: 4, p256: privateJwk, mlKem768Seed: pqSeedB64 };
const v5 = { ...v4, v: 5, suite: 'ML-KEM-768+P-256+HKDF-SHA-512+AES-256-GCM' };
const v6 = {
  ...v4,
  v: 6,
  suite: 'ML-KEM-768+P-256+ECDSA-P-256+HKDF-SHA-512+AES-256-GCM',
  signing: signingJwk,
};
/**
 * These strings go into the key derivation and the authentication, so one changed character would
 * keep existing backups from opening. Format 6 derives its own from this one: `v5` becomes `v6`,
 * and `+ECDSA-P-256` is added at the end.
 */
const aad5 = 'osmire/recovery/v5|AES-256-GCM|HKDF-SHA-512|ML-KEM-768+P-256';
const v5Label = 'osmire/recovery/v5/hkdf-sha512/aes256gcm';
const v6Label = 'osmire/recovery/v6/hkdf-sha512/aes256gcm';

// The last column is what opening must yield. Format 3 is a bare private key, 4 adds the
// post-quantum seed, and 6 the signing key.
test.each([
  [3, privateJwk, 'SHA-256', 'osmire/recovery/v1/aesgcm', undefined, { privateJwk }],
  [4, v4, 'SHA-256', 'osmire/recovery/v1/aesgcm', undefined, { privateJwk, pqSeedB64 }],
  [5, v5, 'SHA-512', v5Label, aad5, { privateJwk, pqSeedB64 }],
  [
    6,
    v6,
    'SHA-512',
    v6Label,
    `${aad5.replace('v5', 'v6')}+ECDSA-P-256`,
    { privateJwk, pqSeedB64, signingJwk },
  ],
])('a backup of format %i still opens', async (format, content, hash, info, aad, secrets) => {
  const backup = await sealLegacy(format, content, hash, info, aad);
  expect(await decryptRecoveryBackup(backup, recoveryKey.bytes)).toEqual(secrets);
  expect(nextBackupGeneration({ hasBackup: true, ...backup })).toBe(1);
});

test.each([
  ['at once', 0],
  ['once the server takes it', 2],
])(
  'a restore brings an older backup up to date under the same recovery key, %s',
  async (_, failures) => {
    // The published keys must be those inside the backup, or the restore would stop and say that
    // they have been replaced.
    const { publicKeyB64: pqPublicKey } = await deriveMlKemIdentity(pqSeedB64);
    await publishPublicKey(await publicKeyB64FromPrivateJwk(privateJwk), pqPublicKey);
    const outdated = await sealLegacy(5, v5, 'SHA-512', v5Label, aad5);
    await uploadKeyBackup(outdated);
    const path = '/api/e2ee/key-backup';
    if (failures > 0) {
      const fault = { path, method: 'POST', kind: 'refuse', status: 503, times: failures } as const;
      // Comes after the first upload, which is a POST to the same path and would have used up the
      // refusals.
      await controlServer({ fault });
    }
    await unlockWithRecovery(userId, recoveryKey.display);
    // The unlock may return while the upgrade is still waiting to be sent again, so the server is
    // polled.
    await expect.poll(async () => (await getKeyBackup()).formatVersion, { timeout: 5000 }).toBe(7);
    const backup = await getKeyBackup();
    expect(backup).toMatchObject({ generation: 1, identityKeyVersion: 1 });
    // The person has just typed this key. Its fingerprint is noted as kept before the upgrade, so
    // it is not shown to them.
    expect(useE2eeStore.getState().pendingRecovery).toBeNull();
    const secrets = await decryptRecoveryBackup(backup as RecoveryBackup, recoveryKey.bytes);
    // A partial match, since format 5 had no signing key and the restore made one that is now in
    // the backup too.
    expect(secrets).toMatchObject({ privateJwk, pqSeedB64 });
  },
);

test('a backup opens with its own key only, and under its own version', async () => {
  const backup = await makeBackup(3, 4);
  const secrets = { privateJwk, pqSeedB64, signingJwk, backupGeneration: 3, identityKeyVersion: 4 };
  expect(await decryptRecoveryBackup(backup, recoveryKey.bytes)).toEqual(secrets);
  expect(nextBackupGeneration({ hasBackup: true, ...backup })).toBe(4);
  await expect(decryptRecoveryBackup(backup, newRecoveryKey().bytes)).rejects.toThrow(
    'Incorrect recovery key',
  );
  // The key is right, but the generation outside says 9 where the sealed content says 3.
  await expect(
    decryptRecoveryBackup({ ...backup, generation: 9 }, recoveryKey.bytes),
  ).rejects.toThrow('inconsistent rollback metadata');
});

test('a server cannot hand back an older backup than this device has seen', async () => {
  // The key version is compared first, then the generation. After 4/3, both 4/2 and 3/9 are older,
  // 4/3 again is fine, and 5/1 is newer. From then on even 4/4 is refused.
  await recordBackupVersion(userId, 4, 3);
  await expect(recordBackupVersion(userId, 4, 2)).rejects.toThrow(RecoveryBackupRollbackError);
  await expect(recordBackupVersion(userId, 3, 9)).rejects.toMatchObject({
    code: 'RECOVERY_BACKUP_ROLLBACK',
    pinned: { identityKeyVersion: 4, generation: 3 },
    received: { identityKeyVersion: 3, generation: 9 },
  });
  await recordBackupVersion(userId, 4, 3);
  await recordBackupVersion(userId, 5, 1);
  await expect(recordBackupVersion(userId, 4, 4)).rejects.toThrow(RecoveryBackupRollbackError);
});

test('an upload counts when the server has it, whatever became of the answer', async () => {
  const path = '/api/e2ee/key-backup';
  const first = await makeBackup(1, 1);
  // The server stores the backup but its reply is lost, so the upload must find out that it
  // arrived.
  await controlServer({ fault: { path, method: 'POST', kind: 'lose-answer', times: 1 } });
  expect(await uploadRecoveryBackup(userId, first)).toBe(true);
  expect(await getKeyBackup()).toEqual({ hasBackup: true, ...first });

  const second = await makeBackup(2, 1);
  await controlServer({ fault: { path, method: 'POST', kind: 'refuse', status: 503, times: 2 } });
  expect(await uploadRecoveryBackup(userId, second)).toBe(false);

  await controlServer({ moveClock: 3600_000 });
  // Without the third argument a demand for a fresh sign-in counts as a plain failure; with `true`
  // it is thrown, so that the caller can ask for the password.
  expect(await uploadRecoveryBackup(userId, second)).toBe(false);
  await expect(uploadRecoveryBackup(userId, second, true)).rejects.toThrow(
    RecoveryReauthRequiredError,
  );
  // None of the failed attempts has replaced the first backup.
  expect(await getKeyBackup()).toEqual({ hasBackup: true, ...first });
});
