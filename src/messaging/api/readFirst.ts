import { settledWithin } from '@/lib/settledWithin';

/** A request that hangs must not hold up the others for ever. */
const PATIENCE = 10_000;

const awaited = new Set<Promise<unknown>>();

/** For what somebody waits for on the screen. On a slow line, what is read ahead would take most of it. */
export async function readFirst<T>(reading: Promise<T>): Promise<T> {
  awaited.add(reading);
  try {
    return await reading;
  } finally {
    awaited.delete(reading);
  }
}

/** For what is read ahead: resolves when nobody waits for anything. */
export async function whenLineIsFree(): Promise<void> {
  // What begins with the same screen counts.
  await Promise.resolve();
  if (awaited.size > 0) await settledWithin(PATIENCE, ...awaited);
}
