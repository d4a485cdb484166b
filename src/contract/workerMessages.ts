/** Posted to every page when a release has taken over. */
export interface ReadyMessage {
  type: 'sw-ready';
  version: string;
}

/** Posted by a page that has no worker, though there is one. */
export interface TakeOverMessage {
  type: 'sw-take-over';
}

/**
 * Asked before the worker takes a page to another address, or, without one, loads it again for a new release.
 * The answer goes through the port that comes along.
 */
export interface MoveQuestion {
  type: 'sw-move';
  url: string | null;
  version: string;
}

/**
 * A page that answers moves by itself, since it alone knows where it is and what it would lose. `busy`: it goes
 * on in its old release for now, and needs that release's scripts.
 */
export type MoveAnswer = 'busy' | 'moved';
