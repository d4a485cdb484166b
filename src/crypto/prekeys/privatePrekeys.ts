export interface PrivateEcdhPrekey {
  keyId: number;
  createdAt: number;
  pub: string;
  priv: JsonWebKey;
}

export interface PrivateKemPrekey {
  keyId: number;
  createdAt: number;
  id: string;
  pub: string;
  seed: string;
}

export interface PrivatePrekeyState {
  userId: number;
  nextKeyId: number;
  signedPreKey: PrivateEcdhPrekey | null;
  previousSignedPreKey: PrivateEcdhPrekey | null;
  kemPreKey: PrivateKemPrekey | null;
  previousKemPreKey: PrivateKemPrekey | null;
  oneTimePreKeys: PrivateEcdhPrekey[];
  kemOneTimePreKeys: PrivateKemPrekey[];
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const loadPrivatePrekeys: (userId: number) => Promise<PrivatePrekeyState | undefined> =
  notBuilt;
export const consumeOneTimePrekeys: (
  userId: number,
  used: { oneTime?: number | null; kemOneTime?: number | null },
) => Promise<void> = notBuilt;
export const findSignedPrekey: (
  state: PrivatePrekeyState,
  keyId: number,
) => Pick<PrivateEcdhPrekey, 'pub' | 'priv'> | null = notBuilt;
export const findKemPrekey: (
  state: PrivatePrekeyState,
  keyId: number,
) => Pick<PrivateKemPrekey, 'id' | 'seed' | 'pub'> | null = notBuilt;
export const findOneTimePrekey: typeof findSignedPrekey = notBuilt;
export const findKemOneTimePrekey: typeof findKemPrekey = notBuilt;
export const deletePrivatePrekeys: (userId: number) => Promise<void> = notBuilt;
export const protectLegacyPrivatePrekeys: () => Promise<number> = notBuilt;
