import type { SignedPrekey } from '../../../src/contract/encryption.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';

type OneTimeKind = 'opk' | 'kopk';

interface OneTimeRow {
  userId: number;
  kind: OneTimeKind;
  prekey: SignedPrekey;
  usableUntil: number;
}

/** Devices forget the private halves after 30 days; a message made for a forgotten one is lost. */
const USABLE_MILLISECONDS = 28 * 24 * 3600_000;

const oneTimeTable = defineTable<OneTimeRow>('oneTimePrekeys');
const byPool: Index<OneTimeRow> = ({ userId, kind }) => `${userId}:${kind}`;
const rowKey = ({ userId, kind, prekey }: OneTimeRow) => `${userId}:${kind}:${prekey.keyId}`;

function usableKeys(world: World, userId: number, kind: OneTimeKind): OneTimeRow[] {
  const pool = world.table(oneTimeTable).where(byPool, `${userId}:${kind}`);
  return pool.filter((row) => row.usableUntil > world.now());
}

export function countOneTimePrekeys(world: World, userId: number, kind: OneTimeKind): number {
  return usableKeys(world, userId, kind).length;
}

/**
 * `nextKeyId` is the account's before this upload: a lower number that is not in the pool was handed out, and
 * an upload that is sent again must not offer it a second time.
 */
export function addOneTimePrekeys(
  world: World,
  userId: number,
  kind: OneTimeKind,
  prekeys: SignedPrekey[],
  nextKeyId: number,
): void {
  const table = world.table(oneTimeTable);
  const now = world.now();
  for (const prekey of prekeys) {
    const usableUntil = Math.min(prekey.createdAt, now) + USABLE_MILLISECONDS;
    const row = { userId, kind, prekey, usableUntil };
    if (prekey.keyId >= nextKeyId || table.has(rowKey(row))) table.set(rowKey(row), row);
  }
}

/** Each key leaves the pool with the one bundle that carries it. */
export function takeOneTimePrekey(
  world: World,
  userId: number,
  kind: OneTimeKind,
): SignedPrekey | undefined {
  const row = usableKeys(world, userId, kind)[0];
  if (row !== undefined) world.table(oneTimeTable).delete(rowKey(row));
  return row?.prekey;
}

export function dropOneTimePrekeys(world: World, userId: number): void {
  const table = world.table(oneTimeTable);
  for (const kind of ['opk', 'kopk'] as const) {
    for (const row of table.where(byPool, `${userId}:${kind}`)) table.delete(rowKey(row));
  }
}

whenAccountDeleted(dropOneTimePrekeys);
