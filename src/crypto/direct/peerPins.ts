import type { CapabilityStatement, ProtocolLevel } from '@/crypto/capabilities';

/** Under which keys a peer was first seen, and what has been learnt about them since. */
export interface PeerIdentityPin {
  id: string;
  userId: number;
  peerUserId: number;
  p256PublicKey: string;
  identityKeyVersion: number | null;
  signingPublicKey: string | null;
  mlKem768PublicKey: string | null;
  highestSignedPreKeyId: number | null;
  highestKemPreKeyId: number | null;
  firstSeenAt: number;
  updatedAt: number;
  verifiedAt: number | null;
  /** Pins of older versions have `verifiedAt` alone, which counts as manual. */
  verifiedVia?: 'manual' | 'directory' | null;
  capabilitySeq?: number | null;
  capabilityMinimum?: ProtocolLevel | null;
  /** Keys that the peer used before, newest first. */
  previousP256Keys?: string[];
  previousSigningKeys?: string[];
  previousMlKem768Keys?: string[];
}

export interface ObservedIdentity {
  p256PublicKey: string;
  identityKeyVersion?: number | null;
  signingPublicKey?: string | null;
  mlKem768PublicKey?: string | null;
  signedPreKeyId?: number | null;
  kemPreKeyId?: number | null;
}

export type NormalizedIdentity = Required<ObservedIdentity>;

export type SenderIdentity = 'current' | 'superseded' | 'changed';

/** The peer shows other keys than the pinned ones. */
export class PeerIdentityContinuityError extends Error {
  override readonly name = 'PeerIdentityContinuityError';
  readonly code = 'PEER_IDENTITY_CHANGED';

  constructor(
    readonly previous: PeerIdentityPin,
    readonly observed: NormalizedIdentity,
  ) {
    super('This contact’s security keys have changed.');
  }
}

/** Somebody offers a signed prekey that the peer has already replaced. */
export class PeerPrekeyRollbackError extends Error {
  override readonly name = 'PeerPrekeyRollbackError';
  readonly code = 'PEER_PREKEY_ROLLBACK';

  constructor(
    readonly previous: PeerIdentityPin,
    readonly observed: NormalizedIdentity,
  ) {
    super('The key directory returned an older signed prekey.');
  }
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const normalizeP256Key: (key: string | null | undefined) => string | null = notBuilt;
export const normalizeObservedIdentity: (observation: ObservedIdentity) => NormalizedIdentity =
  notBuilt;
export const getPeerIdentityPin: (
  userId: number,
  peerUserId: number,
) => Promise<PeerIdentityPin | undefined> = notBuilt;
export const checkPeerIdentity: (
  userId: number,
  peerUserId: number,
  observation: ObservedIdentity,
) => Promise<NormalizedIdentity> = notBuilt;
export const observePeerIdentity: (
  userId: number,
  peerUserId: number,
  observation: ObservedIdentity,
) => Promise<PeerIdentityPin> = notBuilt;
export const replacePeerIdentity: (
  userId: number,
  peerUserId: number,
  observation: ObservedIdentity,
) => Promise<PeerIdentityPin> = notBuilt;
export const hasIdentityChanged: (
  pin: PeerIdentityPin | null | undefined,
  observation: Partial<ObservedIdentity>,
) => boolean = notBuilt;
export const isPreviousP256Key: (
  pin: PeerIdentityPin | null | undefined,
  key: string | null | undefined,
) => boolean = notBuilt;
export const classifySenderIdentity: (
  pin: PeerIdentityPin | null | undefined,
  key: string | null | undefined,
) => SenderIdentity = notBuilt;
export const markPeerVerified: (userId: number, peerUserId: number) => Promise<void> = notBuilt;
export const markPeerVerifiedByDirectory: (userId: number, peerUserId: number) => Promise<void> =
  notBuilt;
export const checkPeerCapability: (
  userId: number,
  peerUserId: number,
  statement: CapabilityStatement,
) => Promise<void> = notBuilt;
export const recordPeerCapability: (
  userId: number,
  peerUserId: number,
  statement: CapabilityStatement,
) => Promise<void> = notBuilt;
