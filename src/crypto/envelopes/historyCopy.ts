/**
 * The four strings of a history copy, all required, as `encryptHistoryCopy` is typed to give them
 * and `decryptHistoryCopy` to take them; both constants are bound to `notBuilt`, which throws when
 * called.
 */
export interface HistoryCopy {
  content: string;
  iv: string;
  hmac: string;
  pqEnvelope: string;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const encryptHistoryCopy: (
  text: string,
  ownPrivateKey: CryptoKey,
  recipientPublicKeyB64: string,
  senderKeyText: string,
  recipientKeyText: string,
  senderPqPublicKeyB64: string,
  recipientPqPublicKeyB64: string,
  binding: string,
) => Promise<HistoryCopy> = notBuilt;
export const decryptHistoryCopy: (
  copy: HistoryCopy,
  ownPrivateKey: CryptoKey,
  senderPublicKeyB64: string,
  recipientPublicKeyB64: string,
  ownPqSecretKeyB64: string,
  binding: string,
) => Promise<string> = notBuilt;
