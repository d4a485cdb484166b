/*
 * Builds the first state of a session on each side. The initiator combines three or four ECDH
 * agreements with one or two ML-KEM encapsulations against the peer's bundle and records in a
 * prologue what the responder needs to repeat them. Both sides hash the secrets in the same order
 * into 64 bytes, which seed the root key and the first post-quantum root. The initiator leaves
 * with a sending chain, while the responder gets its chains only when `ratchetDecrypt` handles the
 * first message.
 */
import type { VerifiedPrekeyBundle } from '@/crypto/protocol/prekeys';
import {
  type Bytes,
  base64Decode,
  base64Encode,
  concatBytes,
  constantTimeEqual,
  utf8Encode,
  wipe,
} from '@/lib/bytes';
import type { X3dhPrologue } from './envelope';
import { RatchetError } from './errors';
import {
  ecdh,
  generateKemRatchetKey,
  generateRatchetKeyPair,
  type KemRatchetKey,
  kemDecapsulate,
  kemEncapsulate,
  type RatchetKeyPair,
  requireKemCiphertext,
  requireP256Point,
} from './keyAgreement';
import { hkdf } from './keyDerivation';
import { createRatchetState, type RatchetState, turnRootKey } from './ratchet';

/** The account's own identity as `useE2eeStore` holds it. */
export interface OwnIdentity {
  /**
   * `ecdh` hands this straight to `deriveBits`, so the key must allow that usage.
   */
  privateKey: CryptoKey;
  publicKeyB64: string;
}

/** The prekeys that a prologue names. */
export interface ResponderKeys {
  signedPreKey: RatchetKeyPair;
  kemPreKey: KemRatchetKey;
  /**
   * Null and undefined both mean that there is none, which has to agree with `opk` in the
   * prologue.
   */
  oneTimePreKey?: RatchetKeyPair | null;
  kemOneTimePreKey?: KemRatchetKey | null;
}

/** Keeps the input apart from that of any other protocol over the same curve. */
const KEY_MATERIAL_PREFIX = new Uint8Array(32).fill(0xff);
const NO_SALT = new Uint8Array(32);
const HANDSHAKE_INFO = utf8Encode('osmire/omr1/x3dh/v1');

/** The secrets in the order DH1, DH2, DH3, DH4 (when used), SS1, SS2 (when used). They are wiped. */
async function deriveSharedSecret(secrets: Bytes[]): Promise<Bytes> {
  const keyMaterial = concatBytes(KEY_MATERIAL_PREFIX, ...secrets);
  try {
    return await hkdf(NO_SALT, keyMaterial, HANDSHAKE_INFO, 64);
  } finally {
    // Runs even when the derivation fails, and clears the caller's arrays too, so none of them can
    // be used afterwards.
    wipe(keyMaterial, ...secrets);
  }
}

/**
 * Bytes 0 to 31 become the root key, bytes 32 to 63 the post-quantum root of epoch 0. That root
 * serves both directions, so each side can open the other's messages until the first advance.
 */
function seedRoots(state: RatchetState, sharedSecret: Bytes): void {
  state.rk = base64Encode(sharedSecret.subarray(0, 32));
  state.pqSendRoot = base64Encode(sharedSecret.subarray(32));
  state.pqRecvRoots = { 0: state.pqSendRoot };
  wipe(sharedSecret);
}

/**
 * The initiator's key comes first on both sides. With the order swapped on one side, every message
 * would fail authentication.
 */
function associatedData(initiatorKey: string, responderKey: string): Bytes {
  return concatBytes(requireP256Point(initiatorKey), requireP256Point(responderKey));
}

/** Whether the session was made with this identity rather than with an earlier one of the account. */
export function isSessionOf(identity: OwnIdentity, { ad, initiator }: RatchetState): boolean {
  const keys = base64Decode(ad);
  // Each point takes 65 bytes: 0 to 64 are the initiator's, 65 to 129 the responder's.
  const own = initiator ? keys.subarray(0, 65) : keys.subarray(65);
  return constantTimeEqual(own, requireP256Point(identity.publicKeyB64));
}

export async function initiateSession(
  identity: OwnIdentity,
  bundle: VerifiedPrekeyBundle,
): Promise<RatchetState> {
  const ephemeral = await generateRatchetKeyPair();
  const kemKey = await generateKemRatchetKey();

  // The order must match that in `acceptSession`, which reaches the same three values from the
  // opposite halves of the key pairs.
  const secrets = [
    await ecdh(identity.privateKey, bundle.signedPreKey),
    await ecdh(ephemeral, bundle.identityKey),
    await ecdh(ephemeral, bundle.signedPreKey),
  ];
  if (bundle.oneTimePreKey !== null) {
    secrets.push(await ecdh(ephemeral, bundle.oneTimePreKey));
  }
  const kem = await kemEncapsulate(bundle.kemPreKey, 'Peer KEM prekey');
  secrets.push(kem.secret);
  const oneTimeKem =
    bundle.kemOneTimePreKey === null
      ? null
      : await kemEncapsulate(bundle.kemOneTimePreKey, 'Peer one-time KEM prekey');
  if (oneTimeKem !== null) secrets.push(oneTimeKem.secret);

  const state = createRatchetState(
    true,
    associatedData(identity.publicKeyB64, bundle.identityKey),
    await generateRatchetKeyPair(),
  );
  seedRoots(state, await deriveSharedSecret(secrets));
  // The public half travels as `kik`, and the responder's first post-quantum advance is
  // encapsulated to it.
  state.pqSelf = [kemKey];
  state.pqPeerPub = bundle.kemPreKey;
  state.pending = {
    ik: identity.publicKeyB64,
    ek: ephemeral.pub,
    kik: kemKey.pub,
    spk: bundle.signedPreKeyId,
    kpk: bundle.kemPreKeyId,
    kct: kem.ct,
  };
  // Stays absent rather than null without a one-time prekey, because `acceptSession` tests for
  // undefined.
  if (bundle.oneTimePreKeyId !== null) state.pending.opk = bundle.oneTimePreKeyId;
  if (bundle.kemOneTimePreKeyId !== null && oneTimeKem !== null) {
    state.pending.kopk = bundle.kemOneTimePreKeyId;
    state.pending.koct = oneTimeKem.ct;
  }
  state.dhr = bundle.signedPreKey;
  // Needs `rk` from `seedRoots` and the fresh `dhs`. The receiving chain stays null until a reply
  // brings the peer's own ratchet key.
  state.cks = await turnRootKey(state, bundle.signedPreKey);
  return state;
}

export async function acceptSession(
  identity: OwnIdentity,
  prologue: X3dhPrologue,
  { signedPreKey, kemPreKey, oneTimePreKey, kemOneTimePreKey }: ResponderKeys,
): Promise<RatchetState> {
  // A mismatch would give the two sides different secrets and surface only as a failed
  // authentication of the first message, so it is caught here by name.
  if ((prologue.opk !== undefined) !== Boolean(oneTimePreKey)) {
    throw new RatchetError(
      'One-time prekey presence does not match the prologue',
      'RATCHET_PREKEY_MISMATCH',
    );
  }
  const secrets = [
    await ecdh(signedPreKey, prologue.ik),
    await ecdh(identity.privateKey, prologue.ek),
    await ecdh(signedPreKey, prologue.ek),
  ];
  if (oneTimePreKey) secrets.push(await ecdh(oneTimePreKey, prologue.ek));
  const kct = requireKemCiphertext(prologue.kct, 'Prologue KEM ciphertext');
  secrets.push(await kemDecapsulate(kemPreKey, kct));
  if (prologue.koct !== undefined) {
    if (!kemOneTimePreKey) {
      throw new RatchetError(
        'Prologue used a one-time KEM prekey that is not available',
        'RATCHET_PREKEY_MISMATCH',
      );
    }
    const koct = requireKemCiphertext(prologue.koct, 'Prologue one-time KEM ciphertext');
    secrets.push(await kemDecapsulate(kemOneTimePreKey, koct));
  }

  // The signed prekey is the first ratchet key: the initiator's first chain was made against it.
  const state = createRatchetState(false, associatedData(prologue.ik, identity.publicKeyB64), {
    pub: signedPreKey.pub,
    priv: signedPreKey.priv,
  });
  seedRoots(state, await deriveSharedSecret(secrets));
  // `kemPreKey` has to be listed: `initiateSession` makes it the target of the initiator's first
  // advance, and `applyPqAdvance` looks targets up here by id.
  state.pqSelf = kemOneTimePreKey ? [kemPreKey, kemOneTimePreKey] : [kemPreKey];
  state.pqPeerPub = prologue.kik;
  return state;
}
