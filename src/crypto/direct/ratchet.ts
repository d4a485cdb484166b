/*
 * Declares the state of one side of a session and the signatures that work on it. By their types,
 * `ratchetEncrypt` and `ratchetDecrypt` take a state and resolve to a state beside the envelope or
 * the plaintext.
 */
import type { Bytes } from '@/lib/bytes';
import type { PqAdvance, RatchetEnvelope, X3dhPrologue } from './envelope';

export interface RatchetKeyPair {
  pub: string;
  priv: JsonWebKey;
}

export interface KemRatchetKey {
  id: string;
  seed: string;
  pub: string;
}

/** One side of a session: a plain JSON document. */
export interface RatchetState {
  v: 1;
  initiator: boolean;
  ad: string;
  rk: string;
  dhs: RatchetKeyPair;
  /**
   * Null rather than undefined, which JSON would drop from the document.
   */
  dhr: string | null;
  cks: string | null;
  ckr: string | null;
  ns: number;
  nr: number;
  pn: number;
  pqSendEpoch: number;
  pqSendRoot: string;
  pqRecvEpoch: number;
  /**
   * A record and not a `Map`, which JSON would turn into `{}`; numbers used as its keys become
   * strings.
   */
  pqRecvRoots: Record<string, string>;
  pqSince: number;
  pqSelf: KemRatchetKey[];
  pqPeerPub: string | null;
  pqUnacked: PqAdvance | null;
  pending: X3dhPrologue | null;
  skipped: Record<string, string>;
  updatedAt: number;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const createRatchetState: (
  initiator: boolean,
  adBytes: Uint8Array,
  ownRatchetKeyPair: RatchetKeyPair,
) => RatchetState = notBuilt;
export const ratchetEncrypt: (
  state: RatchetState,
  plaintext: Bytes,
) => Promise<{ state: RatchetState; envelope: RatchetEnvelope }> = notBuilt;
export const ratchetDecrypt: (
  state: RatchetState,
  envelope: RatchetEnvelope,
) => Promise<{ state: RatchetState; plaintext: Bytes }> = notBuilt;
