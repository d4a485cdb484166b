/*
 * Gives the types for a message envelope with an optional post-quantum part, and the signatures
 * that use them. The function constants are all bound to `notBuilt`, which throws when called.
 */
import type { Bytes } from '@/lib/bytes';

export class DecryptError extends Error {
  override readonly name = 'DecryptError';
}

export interface ClassicEnvelope {
  content: string;
  iv: string;
  hmac?: string | null;
  pqEnvelope?: string;
}

/** The ML-KEM public keys that a hybrid envelope is made for. */
export interface PqRecipients {
  senderPublicKeyB64: string;
  peerPublicKeyB64: string;
}

export type PqRole = 'sender' | 'peer';

export interface PqOpening {
  envelope: string;
  role: PqRole;
  secretKeyB64: string;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

/**
 * The result type narrows `hmac` to a string, although `ClassicEnvelope` itself also lets it be
 * null or absent.
 */
export const encryptMessage: (
  text: string,
  ownPrivateKey: CryptoKey,
  peerPublicKeyB64: string,
  pq?: PqRecipients | null,
) => Promise<ClassicEnvelope & { hmac: string }> = notBuilt;
/**
 * The first argument's type leaves out `pqEnvelope`: a hybrid part has to come in through `pq`,
 * together with its role and secret key.
 */
export const decryptMessage: (
  envelope: Pick<ClassicEnvelope, 'content' | 'iv' | 'hmac'>,
  ownPrivateKey: CryptoKey,
  peerPublicKeyB64: string,
  pq?: PqOpening | null,
) => Promise<string> = notBuilt;
export const decryptBytes: (
  bytes: Bytes,
  ivB64: string,
  ownPrivateKey: CryptoKey,
  peerPublicKeyB64: string,
  pq?: PqOpening | null,
) => Promise<Bytes> = notBuilt;
export const invalidateAllPeers: () => void = notBuilt;
