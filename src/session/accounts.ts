/**
 * What features do when an account comes and goes. They register it in their `feature.ts`, which
 * `app/features.ts` imports; nothing here knows one of them.
 */

/** Why an account leaves: by its own wish, because the server knows its session no more, or for another one. */
export type Leaving = 'signed-out' | 'refused' | 'replaced';

type Enter = (userId: number) => void;
type Leave = (userId: number, why: Leaving) => unknown;
type Farewell = () => Promise<unknown>;

const entering: Enter[] = [];
const farewells: Farewell[] = [];
const stopping: Leave[] = [];
const leaving: Leave[] = [];

/** Runs before anything of the account is drawn, so nothing here can wait. */
export function whenAccountEnters(run: Enter): void {
  entering.push(run);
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
