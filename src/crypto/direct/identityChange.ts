import type { OwnIdentity } from './handshake';
import type { ObservedIdentity } from './peerPins';
import type { ComparedIdentity } from './sessions';

export interface HealOptions {
  announce?: boolean;
  approval?: 'automatic' | 'user-confirmed';
  /** The keys whose code the two people have just compared: no others are accepted. */
  compared?: ComparedIdentity;
}

/** `changed`: the server now gives other keys than the compared ones, and nothing was accepted. */
export type HealOutcome = 'blocked' | 'unavailable' | 'changed' | 'healed';

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const healPeerIdentityChange: (
  keys: OwnIdentity,
  userId: number,
  peerUserId: number,
  peerName?: string | null,
  options?: HealOptions,
) => Promise<HealOutcome> = notBuilt;
export const recordPeerIdentityChange: (
  userId: number,
  peerUserId: number,
  observed: ObservedIdentity,
  peerName?: string | null,
) => Promise<HealOutcome | 'ignored'> = notBuilt;
