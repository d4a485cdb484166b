import { repeatIfLost } from './askAgain';
import { isApiError, mayBeDone } from './errors';

interface Deed<Before, Done> {
  /** What there is before the first try. */
  before: () => Promise<Before>;
  work: () => Promise<Done>;
  /** Looks at the server for what an earlier try has done. */
  find: (before: Before) => Promise<Done | undefined>;
}

interface FailedTry {
  before: unknown;
  at: number;
}

/** Whoever asks for the same later than this wants it anew. */
const MEMORY_MS = 10 * 60_000;

const failedTries = new WeakMap<AbortSignal, Map<string, FailedTry>>();

function failedTriesOf(session: AbortSignal): Map<string, FailedTry> {
  const tries = failedTries.get(session) ?? new Map<string, FailedTry>();
  failedTries.set(session, tries);
  return tries;
}

/**
 * Does once what must not be done twice, where the server takes no operation id: a second card, group or story. An
 * answer may get lost after the work was done, so what a failed try has left is looked for at once, and again before the
 * next one. `request` tells another try from another wish; `ended` is the signal of the session.
 */
export async function doOnce<Before, Done>(
  ended: AbortSignal,
  request: unknown,
  { before, work, find }: Deed<Before, Done>,
): Promise<Done> {
  const tries = failedTriesOf(ended);
  const words = JSON.stringify(request);
  const last = tries.get(words);
  const failed = last && performance.now() - last.at < MEMORY_MS ? last : undefined;
  const known = failed ? (failed.before as Before) : await repeatIfLost(before);
  const look = () => repeatIfLost(() => find(known));

  let done = failed && (await look());
  if (done === undefined) {
    ended.throwIfAborted();
    try {
      done = await work();
    } catch (error) {
      // A refusal too: of several requests, it may answer the last one.
      if (isApiError(error)) tries.set(words, { before: known, at: performance.now() });
      if (failed || mayBeDone(error)) done = await look().catch(() => undefined);
      if (done === undefined) throw error;
    }
  }
  tries.delete(words);
  return done;
}

/** How to tell what has been added to a list that is quickly read. */
export function inList<Item extends { id: unknown }>(
  read: () => Promise<readonly Item[]>,
  isWanted: (item: Item) => boolean,
) {
  return {
    before: async () => new Set((await read()).map(({ id }) => id)),
    find: async (before: ReadonlySet<unknown>) =>
      (await read()).find((item) => !before.has(item.id) && isWanted(item)),
  };
}
