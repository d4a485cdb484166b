import type { X3dhPrologue } from './envelope';
import type { OwnIdentity } from './handshake';
import type { SessionRecord } from './sessionStore';

/** The account's own published keys, which its Saved Messages session must lead to. */
export interface SelfIdentity {
  signingKey: string;
  kemIdentityKey: string;
}

/** The three keys that a security code on the screen was made of. */
export interface ComparedIdentity {
  p256PublicKey: string;
  signingPublicKey: string;
  mlKem768PublicKey: string;
}

export interface EstablishOptions {
  /** Any other identity is refused before anything is pinned or saved. */
  compared?: ComparedIdentity;
  replacePin?: boolean;
  omitOneTimePrekeys?: boolean;
  selfIdentity?: SelfIdentity;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

/** Runs inside the pair's crypto lock, which the caller holds. */
export const establishSession: (
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  options?: EstablishOptions,
) => Promise<SessionRecord> = notBuilt;
/** Runs inside the pair's crypto lock, which the caller holds. */
export const acceptIncomingSession: (
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  prologue: X3dhPrologue,
  expectedSenderKey?: string | null,
) => Promise<SessionRecord> = notBuilt;
export const resetPeerSession: (
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  compared?: ComparedIdentity,
) => Promise<SessionRecord> = notBuilt;
export const resetSelfSession: (
  identity: OwnIdentity,
  userId: number,
  selfIdentity: SelfIdentity,
) => Promise<SessionRecord> = notBuilt;
