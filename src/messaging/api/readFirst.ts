import { settledWithin } from '@/lib/settledWithin';

/** A request that hangs must not hold up the others for ever, nor a long download each of them anew. */
const PATIENCE = 10_000;

const awaited = new Set<Promise<void>>();

/** For what somebody waits for on the screen. On a slow line, what is read ahead would take most of it. */
export function readFirst<T>(reading: Promise<T>): Promise<T> {
  const holding = settledWithin(PATIENCE, reading).then(() => {
    awaited.delete(holding);
  });
  awaited.add(holding);
  return reading;
}

/** For what is read ahead: resolves when nobody waits for anything. */
export async function whenLineIsFree(): Promise<void> {
  // What begins with the same screen counts.
  await Promise.resolve();
  await Promise.all(awaited);
}
