/*
 * Plays both people of an encrypted direct session in memory, using the app's own handshake and
 * ratchet code. The keys of both are made here; one side starts the session from the other's
 * public halves, and the other accepts it with its full key pairs. Each of the two resulting
 * states can then be put into a `SessionEnd`, which turns text into envelopes and back and carries
 * the state from one message to the next.
 */
import type { RatchetEnvelope } from '@/crypto/protocol/direct/envelope';
import {
  acceptSession,
  initiateSession,
  type OwnIdentity,
} from '@/crypto/protocol/direct/handshake';
import {
  generateKemRatchetKey,
  generateRatchetKeyPair,
} from '@/crypto/protocol/direct/keyAgreement';
import {
  type RatchetState,
  ratchetDecrypt,
  ratchetEncrypt,
} from '@/crypto/protocol/direct/ratchet';
import { generateIdentity } from '@/crypto/protocol/envelopes/identityKeys';
import { utf8Decode, utf8Encode } from '@/lib/bytes';

export interface SessionPair {
  initiator: RatchetState;
  responder: RatchetState;
}

/** Both ends of a new session, made without server or storage. */
export async function createSessionPair({ oneTime = true } = {}): Promise<SessionPair> {
  const own: OwnIdentity = await generateIdentity();
  const peer: OwnIdentity = await generateIdentity();
  const signedPreKey = await generateRatchetKeyPair();
  const kemPreKey = await generateKemRatchetKey();
  // Without one-time keys the ids below become null as well: `null && 13` is null, while a key
  // pair gives 13.
  const oneTimePreKey = oneTime ? await generateRatchetKeyPair() : null;
  const kemOneTimePreKey = oneTime ? await generateKemRatchetKey() : null;
  const initiator = await initiateSession(own, {
    userId: 2,
    identityKeyVersion: 1,
    identityKey: peer.publicKeyB64,
    signingKey: '',
    kemIdentityKey: '',
    signedPreKey: signedPreKey.pub,
    signedPreKeyId: 11,
    kemPreKey: kemPreKey.pub,
    kemPreKeyId: 12,
    oneTimePreKey: oneTimePreKey?.pub ?? null,
    oneTimePreKeyId: oneTimePreKey && 13,
    kemOneTimePreKey: kemOneTimePreKey?.pub ?? null,
    kemOneTimePreKeyId: kemOneTimePreKey && 14,
  });
  // Apart from its own keys, this prologue is all that the responder builds its state from.
  if (initiator.pending === null) throw new Error('A new session has no prologue.');
  const keys = { signedPreKey, kemPreKey, oneTimePreKey, kemOneTimePreKey };
  return { initiator, responder: await acceptSession(peer, initiator.pending, keys) };
}

/** One end of a session that moves on with every message. */
export class SessionEnd {
  constructor(public state: RatchetState) {}

  /**
   * Await each call before the next one on the same end: two at once would both start from the
   * same state.
   */
  async write(text: string): Promise<RatchetEnvelope> {
    const { state, envelope } = await ratchetEncrypt(this.state, utf8Encode(text));
    this.state = state;
    return envelope;
  }

  async read(envelope: RatchetEnvelope): Promise<string> {
    const { state, plaintext } = await ratchetDecrypt(this.state, envelope);
    // When decryption rejects, this line is not reached and the end holds on to the state it had.
    this.state = state;
    return utf8Decode(plaintext);
  }
}
