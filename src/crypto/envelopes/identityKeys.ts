/**
 * Types for an identity, whose private key is held both as a `CryptoKey` and as a JWK, and
 * signatures for generating, deriving and importing keys. The function constants are all bound to
 * `notBuilt`, so a call throws before it returns a promise.
 */
export interface GeneratedIdentity {
  publicKeyB64: string;
  /** Extractable. */
  privateKey: CryptoKey;
  privateJwk: JsonWebKey;
  pqSeedB64: string;
  pqPublicKeyB64: string;
  pqSecretKeyB64: string;
}

export interface MlKemIdentity {
  seedB64: string;
  publicKeyB64: string;
  secretKeyB64: string;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const generateIdentity: () => Promise<GeneratedIdentity> = notBuilt;
export const deriveMlKemIdentity: (seedB64?: string) => Promise<MlKemIdentity> = notBuilt;
export const importPrivateKey: (jwk: JsonWebKey) => Promise<CryptoKey> = notBuilt;
export const importPeerPublicKey: (publicKeyB64: string) => Promise<CryptoKey> = notBuilt;
export const publicKeyB64FromPrivateJwk: (jwk: JsonWebKey) => Promise<string> = notBuilt;
