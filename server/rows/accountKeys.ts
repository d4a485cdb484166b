import type { SignedPrekey } from '../../src/contract/encryption.ts';
import { defineTable } from '../tables.ts';
import type { World } from '../world.ts';
import { whenAccountDeleted } from './users.ts';

export interface AccountKeys {
  userId: number;
  publicKey: string | null;
  pqPublicKey: string | null;
  signingKey: string | null;
  /** 0 before the first key. */
  keyVersion: number;
  rotatedAt: number | null;
  /** Prekeys stay as posted: their texts enter authenticated data and are never encoded anew. */
  signedPreKey: SignedPrekey | null;
  kemPreKey: SignedPrekey | null;
  /** Above every prekey id ever uploaded, also by earlier identities. */
  nextKeyId: number;
  capabilities: { statement: string; signature: string; seq: number } | null;
}

const keysTable = defineTable<AccountKeys>('accountKeys');

export function keysOf(world: World, userId: number): AccountKeys {
  return (
    world.table(keysTable).get(userId) ?? {
      userId,
      publicKey: null,
      pqPublicKey: null,
      signingKey: null,
      keyVersion: 0,
      rotatedAt: null,
      signedPreKey: null,
      kemPreKey: null,
      nextKeyId: 1,
      capabilities: null,
    }
  );
}

export function saveKeys(world: World, keys: AccountKeys): void {
  world.table(keysTable).set(keys.userId, keys);
}

type FullIdentity = Record<'publicKey' | 'pqPublicKey' | 'signingKey', string>;

export function hasFullIdentity(keys: AccountKeys): keys is AccountKeys & FullIdentity {
  return keys.publicKey !== null && keys.pqPublicKey !== null && keys.signingKey !== null;
}

/** Others can start an encrypted conversation with this account. */
export function isReady(keys: AccountKeys): boolean {
  return hasFullIdentity(keys) && keys.signedPreKey !== null && keys.kemPreKey !== null;
}

whenAccountDeleted((world, userId) => world.table(keysTable).delete(userId));
