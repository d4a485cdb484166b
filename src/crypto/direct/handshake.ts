/*
 * Types the two ends of a session handshake: the initiator starts from its own identity and a
 * verified prekey bundle, the responder from its identity, the prologue and its own prekey pairs,
 * and both are declared to resolve to a ratchet state.
 */
import type { VerifiedPrekeyBundle } from '@/crypto/prekeys/prekeys';
import type { X3dhPrologue } from './envelope';
import type { KemRatchetKey, RatchetKeyPair, RatchetState } from './ratchet';

/** The account's own identity as `useE2eeStore` holds it. */
export interface OwnIdentity {
  privateKey: CryptoKey;
  publicKeyB64: string;
}

export interface ResponderKeys {
  signedPreKey: RatchetKeyPair;
  kemPreKey: KemRatchetKey;
  oneTimePreKey?: RatchetKeyPair | null;
  kemOneTimePreKey?: KemRatchetKey | null;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const initiateSession: (
  identity: OwnIdentity,
  bundle: VerifiedPrekeyBundle,
) => Promise<RatchetState> = notBuilt;
export const acceptSession: (
  identity: OwnIdentity,
  prologue: X3dhPrologue,
  responderKeys: ResponderKeys,
) => Promise<RatchetState> = notBuilt;
