import { settledWithin } from '@/lib/settledWithin';

/** A request that hangs must not hold up the others for ever, nor a long download each of them anew. */
const PATIENCE = 10_000;

/** What somebody waits for, each with how it lets the others go on. */
const awaited = new Map<Promise<void>, () => void>();
/** How many wait for what is read ahead. */
let hurrying = 0;

/** For what somebody waits for on the screen. On a slow line, what is read ahead would take most of it. */
export function readFirst<T>(reading: Promise<T>): Promise<T> {
  let letGoOn = () => {};
  const holding = new Promise<void>((resolve) => {
    letGoOn = resolve;
  });
  awaited.set(holding, letGoOn);
  settledWithin(PATIENCE, reading).then(() => {
    awaited.delete(holding);
    letGoOn();
  });
  return reading;
}

/** For what is read ahead: resolves when nobody waits for anything. */
export async function whenLineIsFree(): Promise<void> {
  // What begins with the same screen counts.
  await Promise.resolve();
  if (hurrying === 0) await Promise.all(awaited.keys());
}

/** For whoever cannot go on before something has been read ahead: until then, that gives way to nothing. */
export async function withoutGivingWay<T>(reading: Promise<T>): Promise<T> {
  hurrying += 1;
  for (const letGoOn of awaited.values()) letGoOn();
  try {
    return await reading;
  } finally {
    hurrying -= 1;
  }
}
