import type { OwnIdentity } from './handshake';
import type { ObservedIdentity } from './peerPins';

export interface HealOptions {
  announce?: boolean;
  approval?: 'automatic' | 'user-confirmed';
}

export type HealOutcome = 'blocked' | 'unavailable' | 'healed';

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
