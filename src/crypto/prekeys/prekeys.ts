/*
 * Defines the shapes in which prekeys are made, published and checked. An ECDH prekey and a KEM
 * prekey both extend the signed public record with their private half, and a set joins one signed
 * pair with two lists of one-time keys. `stagePrekeys` turns such a set into what the device
 * keeps, and `publishPrekeySet` uploads its public fields.
 */
import type { PrekeyBundle, SignedPrekey } from '../keyServer';

export class PrekeyError extends Error {
  override readonly name = 'PrekeyError';

  constructor(
    message: string,
    readonly code = 'PREKEY_ERROR',
  ) {
    super(message);
  }
}

export type EcdhPrekeyKind = 'spk' | 'opk';
export type KemPrekeyKind = 'kpk' | 'kopk';
export type PrekeyKind = EcdhPrekeyKind | KemPrekeyKind;

/**
 * The private half lies beside the public fields, so the whole object must not be uploaded:
 * `publicHalf` picks the four public fields.
 */
export interface EcdhPrekey extends SignedPrekey {
  privateJwk: JsonWebKey;
}

export interface KemPrekey extends SignedPrekey {
  seed: string;
}

/**
 * All four parts draw their key ids from one sequence: with 100 one-time keys of each kind, a set
 * that starts at 1 ends at 202.
 */
export interface PrekeySet {
  signedPreKey: EcdhPrekey;
  kemPreKey: KemPrekey;
  oneTimePreKeys: EcdhPrekey[];
  kemOneTimePreKeys: KemPrekey[];
}

export interface VerifiedPrekeyBundle {
  userId: number;
  identityKeyVersion: number | null;
  identityKey: string;
  signingKey: string;
  kemIdentityKey: string;
  signedPreKey: string;
  signedPreKeyId: number;
  kemPreKey: string;
  kemPreKeyId: number;
  oneTimePreKey: string | null;
  oneTimePreKeyId: number | null;
  kemOneTimePreKey: string | null;
  kemOneTimePreKeyId: number | null;
}

/**
 * Only the identity key is required; the other two may be absent or null.
 */
export interface IdentityPin {
  identityKey: string;
  signingKey?: string | null;
  kemIdentityKey?: string | null;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const createSigningKeyPair: () => Promise<{
  publicKeyB64: string;
  privateJwk: JsonWebKey;
}> = notBuilt;
export const signingPublicKeyFromJwk: (jwk: JsonWebKey) => Promise<string> = notBuilt;
export const signPrekey: (
  signingJwk: JsonWebKey,
  kind: PrekeyKind,
  keyId: number,
  publicKeyB64: string,
  createdAt: number,
) => Promise<string> = notBuilt;
export const verifyPrekeySignature: (
  signingKeyB64: string,
  kind: PrekeyKind,
  keyId: number,
  publicKeyB64: string,
  createdAt: number,
  signatureB64: string,
) => Promise<boolean> = notBuilt;
export const createEcdhPrekey: (
  signingJwk: JsonWebKey,
  kind: EcdhPrekeyKind,
  keyId: number,
  createdAt: number,
) => Promise<EcdhPrekey> = notBuilt;
export const createKemPrekey: (
  signingJwk: JsonWebKey,
  kind: KemPrekeyKind,
  keyId: number,
  createdAt: number,
) => Promise<KemPrekey> = notBuilt;
export const generatePrekeySet: (
  signingJwk: JsonWebKey,
  firstKeyId: number,
  count?: number,
) => Promise<PrekeySet> = notBuilt;
export const verifyPrekeyBundle: (
  bundle: PrekeyBundle,
  pin?: string | IdentityPin | null,
) => Promise<VerifiedPrekeyBundle> = notBuilt;
export const kemPrekeyId: (publicKeyB64: string) => Promise<string> = notBuilt;
export const isSignedPrekeyRotationDue: (createdAt: unknown, now?: number) => boolean = notBuilt;
