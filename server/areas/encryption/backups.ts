/*
 * Stores one encrypted key backup per account and hands it back to that account. A posted backup
 * passes through field checks, then a comparison with the stored one, and replaces it only if it
 * is newer. The answer to a post repeats the two numbers that decide this order.
 */
import type { RecoveryBackup } from '../../../src/contract/encryption.ts';
import {
  type Api,
  answer,
  Refusal,
  readBody,
  requireRecentProof,
  requireUserId,
  type Sent,
  textField,
} from '../../http.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';

const backupsTable = defineTable<RecoveryBackup & { createdAt: string }>('keyBackups');

export function backupOf(world: World, userId: number) {
  return world.table(backupsTable).get(userId);
}

/**
 * Only whole numbers from 0 up to the safe integer limit pass, so the comparisons in isNewer are
 * exact.
 */
function countField(body: Sent<RecoveryBackup>, name: keyof RecoveryBackup): number {
  const value = body[name];
  if (Number.isSafeInteger(value) && (value as number) >= 0) return value as number;
  throw new Refusal(400, `The field ${name} is missing or not valid.`);
}

function readBackup(body: Sent<RecoveryBackup>): RecoveryBackup {
  return {
    encryptedKey: textField(body, 'encryptedKey', 1_000_000),
    salt: textField(body, 'salt'),
    iv: textField(body, 'iv'),
    formatVersion: countField(body, 'formatVersion'),
    generation: countField(body, 'generation'),
    identityKeyVersion: countField(body, 'identityKeyVersion'),
  };
}

/**
 * The identity version counts first and the generation only breaks a tie. Version 2 with
 * generation 1 is newer than version 1 with generation 5, and a backup with both numbers equal is
 * not newer.
 */
function isNewer(a: RecoveryBackup, b: RecoveryBackup): boolean {
  return (
    a.identityKeyVersion > b.identityKeyVersion ||
    (a.identityKeyVersion === b.identityKeyVersion && a.generation > b.generation)
  );
}

export function addBackupRoutes(api: Api): void {
  api.get('/api/e2ee/key-backup', (call) => {
    const stored = backupOf(call.get('world'), requireUserId(call));
    if (stored === undefined) return answer(call, { hasBackup: false });
    const { createdAt: _, ...backup } = stored;
    return answer(call, { hasBackup: true, ...backup });
  });

  api.post('/api/e2ee/key-backup', async (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const backup = readBackup(await readBody(call));
    const stored = backupOf(world, userId);
    // A client may send the same backup again, for example after a lost answer. That succeeds
    // without a recent proof and leaves createdAt as it was, which is why createdAt is not among
    // the compared fields.
    const repeated =
      stored !== undefined &&
      Object.entries(backup).every(
        ([name, value]) => stored[name as keyof RecoveryBackup] === value,
      );
    if (!repeated) {
      if (stored !== undefined) {
        // This also refuses different content under the same two numbers.
        if (!isNewer(backup, stored)) {
          throw new Refusal(409, 'A newer backup of these keys is stored already.');
        }
        // Asked for only when an existing backup would be replaced; the first backup of an account
        // needs no recent proof.
        requireRecentProof(call);
      }
      world.table(backupsTable).set(userId, { ...backup, createdAt: world.isoNow() });
    }
    const { generation, identityKeyVersion } = backup;
    return answer(call, { generation, identityKeyVersion });
  });
}

whenAccountDeleted((world, userId) => world.table(backupsTable).delete(userId));
