/**
 * What features do when an account comes and goes. They register it, most of them in their `feature.ts`, which
 * `app/features.ts` imports; nothing here knows one of them.
 */

/** Why an account leaves: by its own wish, because the server knows its session no more, or for another one. */
export type Leaving = 'signed-out' | 'refused' | 'replaced';

type Bind = (userId: number) => void;
/** Null stands for an account that the device no longer remembers. */
type Release = (userId: number | null) => void;
type Leave = (userId: number | null, why: Leaving) => unknown;
type Farewell = () => Promise<unknown>;

const binding: Bind[] = [];
const releasing: Release[] = [];
const farewells: Farewell[] = [];
const stopping: Leave[] = [];
const leaving: Leave[] = [];

/**
 * `bind` runs before anything of an account is drawn, and `release` before the sign-in screen is. So nothing in
 * them can wait.
 */
export function whenAccountEnters(bind: Bind, release: Release = () => undefined): void {
  binding.push(bind);
  releasing.push(release);
}

/** Runs while the server still knows the session, for three seconds at most. */
export function beforeSignOut(run: Farewell): void {
  farewells.push(run);
}

/** Stops what is waiting or on its way for the account, before the server hears of a sign-out. */
export function whenSessionEnds(run: Leave): void {
  stopping.push(run);
}

/** Removes what a feature holds of the account, in memory and on the device. */
export function whenAccountLeaves(run: Leave): void {
  leaving.push(run);
}

/** Runs all of them at once: one that fails takes nothing from the others. */
function runAll<Values extends unknown[]>(
  list: readonly ((...values: Values) => unknown)[],
  ...values: Values
): Promise<unknown> {
  // Up to its first wait each runs here and now, before anybody else can sign in.
  return Promise.allSettled(list.map(async (run) => run(...values)));
}

export function bindAccount(userId: number): void {
  for (const bind of binding) bind(userId);
}

export function releaseAccount(userId: number | null): void {
  for (const release of releasing) release(userId);
}

export const sayFarewell = () => runAll(farewells);
export const stopWork = (userId: number | null, why: Leaving) => runAll(stopping, userId, why);
export const emptyDevice = (userId: number | null, why: Leaving) => runAll(leaving, userId, why);
