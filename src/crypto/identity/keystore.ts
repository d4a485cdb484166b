export interface AccountIdentity {
  userId: number;
  /** Not extractable, for deriving bits only. */
  privateKey: CryptoKey;
  privateJwk: JsonWebKey;
  pqSeedB64?: string;
  publicKeyB64: string;
  /** The key server's number of this identity; 0 when never learnt. */
  keyVersion: number;
  createdAt: string;
  signingJwk?: JsonWebKey;
  signingPublicKeyB64?: string;
  /** A recovery key whose backup the server has not confirmed yet. */
  unconfirmedRecoveryB64?: string;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const saveIdentity: (identity: AccountIdentity) => Promise<void> = notBuilt;
/**
 * Changes fields of the identity with this public key, from what is stored at that moment. When another
 * identity has taken its place, nothing changes. Answers the identity that holds now.
 */
export const updateIdentity: (
  userId: number,
  publicKeyB64: string,
  change: (current: AccountIdentity) => Partial<AccountIdentity>,
) => Promise<AccountIdentity | undefined> = notBuilt;
export const loadIdentity: (userId: number) => Promise<AccountIdentity | undefined> = notBuilt;
export const protectLegacyIdentities: () => Promise<number> = notBuilt;
export const deleteIdentityHistory: (userId: number) => Promise<void> = notBuilt;
