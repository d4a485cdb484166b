import type { Bytes } from '@/lib/bytes';
import type { RatchetEnvelope } from './envelope';
import type { OwnIdentity } from './handshake';
import type { SessionRecord } from './sessionStore';

export interface EncryptOptions {
  /** The peer's identity key as the server lists it: another one than the session's is an error. */
  expectedPeerIdentityKey?: string | null;
  forceNewSession?: boolean;
  omitOneTimePrekeys?: boolean;
  /** With `forceNewSession`: the new session serves this one message and is dropped. */
  preserveExistingSession?: boolean;
}

export interface DecryptOptions {
  /** The sender made a session for this one message only and has dropped it. */
  oneShot?: boolean;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const encryptDirectMessage: (
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  text: string,
  options?: EncryptOptions,
) => Promise<{ wire: string }> = notBuilt;
export const decryptDirectMessage: (
  identity: OwnIdentity,
  userId: number,
  peerUserId: number,
  wire: string,
  expectedSenderKey?: string | null,
  options?: DecryptOptions,
) => Promise<{ plaintext: string }> = notBuilt;
export const tryDecryptWithSessions: (
  record: SessionRecord,
  envelope: RatchetEnvelope,
  options?: { only?: string | null },
) => Promise<{ plaintext: Bytes; session: SessionRecord }> = notBuilt;
export const isSessionOrRatchetError: (error: unknown) => boolean = notBuilt;
