/**
 * Stands behind all three signatures for self-sealed text: it throws synchronously, even where a
 * promise is declared.
 */
const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const sealForSelf: (
  privateKey: CryptoKey,
  publicKeyB64: string,
  text: string,
) => Promise<string> = notBuilt;
export const isSelfSealed: (text: string) => boolean = notBuilt;
export const openSelfSealed: (
  privateKey: CryptoKey,
  publicKeyB64: string,
  envelopeText: string,
) => Promise<string> = notBuilt;
