import { kemPrekeyId } from '@/crypto/protocol/prekeys';
import { type Bytes, base64Decode, base64Encode, concatBytes, wipe } from '@/lib/bytes';
import {
  decodeRatchetHeader,
  encodeRatchetHeader,
  type PqAdvance,
  type RatchetEnvelope,
  type RatchetHeader,
  type X3dhPrologue,
} from './envelope';
import { RatchetDecryptError, RatchetError } from './errors';
import {
  ecdh,
  generateKemRatchetKey,
  generateRatchetKeyPair,
  type KemRatchetKey,
  kemDecapsulate,
  kemEncapsulate,
  type RatchetKeyPair,
  requireKemCiphertext,
  requireKemPublicKey,
} from './keyAgreement';
import { deriveMessageKey, kdfChain, kdfRoot, mixPqRoot } from './keyDerivation';

const MAX_SKIP = 1000;
const MAX_SKIPPED_KEYS = 2000;
const KEPT_RECEIVE_ROOTS = 8;
const STEPS_BETWEEN_PQ_ADVANCES = 4;
const KEPT_KEM_KEYS = 3;

/** One side of a session: a plain JSON document. Binary values are Base64. */
export interface RatchetState {
  v: 1;
  initiator: boolean;
  /** Identity keys of initiator and responder, authenticated with every message. */
  ad: string;
  /** Root key. */
  rk: string;
  /** Own ratchet key pair. */
  dhs: RatchetKeyPair;
  /** The peer's ratchet key. */
  dhr: string | null;
  /** Sending and receiving chain keys. */
  cks: string | null;
  ckr: string | null;
  /** Messages sent and received in the current chains, and sent in the previous one. */
  ns: number;
  nr: number;
  pn: number;
  pqSendEpoch: number;
  pqSendRoot: string;
  pqRecvEpoch: number;
  /** By epoch. Late messages still need the older ones. */
  pqRecvRoots: Record<string, string>;
  /** DH steps since the last own post-quantum advance. */
  pqSince: number;
  /** Own KEM keys that the peer may target, newest first. */
  pqSelf: KemRatchetKey[];
  /** The peer's KEM key that the next own advance targets. */
  pqPeerPub: string | null;
  pqUnacked: PqAdvance | null;
  /** Rides on every message until the peer's first reply. */
  pending: X3dhPrologue | null;
  /** Keys of messages that have not arrived: `dh|n` to `epoch:key`, in the order of their making. */
  skipped: Record<string, string>;
  updatedAt: number;
}

export function createRatchetState(
  initiator: boolean,
  adBytes: Uint8Array,
  ownRatchetKeyPair: RatchetKeyPair,
): RatchetState {
  return {
    v: 1,
    initiator,
    ad: base64Encode(adBytes),
    rk: '',
    dhs: ownRatchetKeyPair,
    dhr: null,
    cks: null,
    ckr: null,
    ns: 0,
    nr: 0,
    pn: 0,
    pqSendEpoch: 0,
    pqSendRoot: '',
    pqRecvEpoch: 0,
    pqRecvRoots: {},
    pqSince: 0,
    pqSelf: [],
    pqPeerPub: null,
    pqUnacked: null,
    pending: null,
    skipped: {},
    updatedAt: Date.now(),
  };
}

/** The two maps are the only parts that change in place; everything else is replaced as a whole. */
function copyState(state: RatchetState): RatchetState {
  return { ...state, pqRecvRoots: { ...state.pqRecvRoots }, skipped: { ...state.skipped } };
}

export async function ratchetEncrypt(
  state: RatchetState,
  plaintext: Bytes,
): Promise<{ state: RatchetState; envelope: RatchetEnvelope }> {
  if (state.cks === null) {
    throw new RatchetError('Session has no sending chain yet', 'RATCHET_NO_SENDING_CHAIN');
  }
  const next = copyState(state);
  const { messageKey, chainKey } = await stepChain(state.cks);
  next.cks = chainKey;
  const pqRoot = base64Decode(state.pqSendRoot);
  const { key, iv } = await deriveMessageKey(messageKey, pqRoot);
  wipe(messageKey, pqRoot);

  const header = encodeRatchetHeader({
    dh: state.dhs.pub,
    pn: state.pn,
    n: state.ns,
    pe: state.pqSendEpoch,
    pa: state.pqRecvEpoch,
    pq: state.pqUnacked ?? undefined,
    x3: state.pending ?? undefined,
  });
  const ciphertext = await crypto.subtle.encrypt(aesGcm(iv, state.ad, header), key, plaintext);
  next.ns += 1;
  next.updatedAt = Date.now();
  return {
    state: next,
    envelope: { v: 1, h: base64Encode(header), c: base64Encode(new Uint8Array(ciphertext)) },
  };
}

export async function ratchetDecrypt(
  state: RatchetState,
  envelope: RatchetEnvelope,
): Promise<{ state: RatchetState; plaintext: Bytes }> {
  const message = readMessage(envelope);
  const { header } = message;
  const next = copyState(state);
  let plaintext: Bytes;

  const skippedKey = `${header.dh}|${header.n}`;
  const stored = next.skipped[skippedKey];
  if (stored !== undefined) {
    const { epoch, messageKey } = readSkippedKey(stored);
    if (epoch > 0 && header.pe < epoch) {
      throw new RatchetDecryptError(
        `Skipped key belongs to post-quantum epoch ${epoch}, not ${header.pe}`,
        'RATCHET_PQ_EPOCH_MISMATCH',
      );
    }
    plaintext = await openMessage(next, message, messageKey);
    delete next.skipped[skippedKey];
  } else {
    // Keys skipped now may belong to messages from before the advance that this header brings.
    const epochBefore = next.pqRecvEpoch;
    if (header.pq !== undefined) await applyPqAdvance(next, header.pq);
    if (next.dhr !== header.dh) {
      await skipMessageKeys(next, header.pn, epochBefore);
      await dhRatchetStep(next, header.dh);
    }
    await skipMessageKeys(next, header.n, epochBefore);
    if (next.ckr === null) {
      throw new RatchetDecryptError('Session has no receiving chain', 'RATCHET_NO_RECEIVING_CHAIN');
    }
    const { messageKey, chainKey } = await stepChain(next.ckr);
    plaintext = await openMessage(next, message, messageKey);
    next.ckr = chainKey;
    next.nr += 1;
    next.pending = null;
  }
  if (next.pqUnacked !== null && header.pa >= next.pqUnacked.epoch) next.pqUnacked = null;
  next.updatedAt = Date.now();
  return { state: next, plaintext };
}

interface ReceivedMessage {
  header: RatchetHeader;
  headerBytes: Bytes;
  ciphertext: Bytes;
}

function readMessage(envelope: RatchetEnvelope): ReceivedMessage {
  if (envelope.v !== 1) {
    throw new RatchetDecryptError('Unsupported ratchet envelope version', 'RATCHET_BAD_VERSION');
  }
  let headerBytes: Bytes;
  let ciphertext: Bytes;
  try {
    headerBytes = base64Decode(envelope.h);
    ciphertext = base64Decode(envelope.c);
  } catch {
    throw new RatchetDecryptError('Malformed ratchet envelope', 'RATCHET_BAD_ENVELOPE');
  }
  return { header: decodeRatchetHeader(headerBytes), headerBytes, ciphertext };
}

/** AES-256-GCM (NIST SP 800-38D). Every key serves one message, so that its nonce can follow from it too. */
function aesGcm(iv: Bytes, ad: string, headerBytes: Bytes): AesGcmParams {
  const additionalData = concatBytes(base64Decode(ad), headerBytes);
  return { name: 'AES-GCM', iv, additionalData, tagLength: 128 };
}

async function openMessage(
  state: RatchetState,
  { header, headerBytes, ciphertext }: ReceivedMessage,
  messageKey: Bytes,
): Promise<Bytes> {
  const pqRoot = receiveRoot(state, header.pe);
  const { key, iv } = await deriveMessageKey(messageKey, pqRoot);
  wipe(messageKey, pqRoot);
  try {
    const algorithm = aesGcm(iv, state.ad, headerBytes);
    return new Uint8Array(await crypto.subtle.decrypt(algorithm, key, ciphertext));
  } catch {
    throw new RatchetDecryptError('Ratchet message failed authentication');
  }
}

async function stepChain(chainKeyB64: string): Promise<{ messageKey: Bytes; chainKey: string }> {
  const chainKey = base64Decode(chainKeyB64);
  const { messageKey, nextChainKey } = await kdfChain(chainKey);
  const next = base64Encode(nextChainKey);
  wipe(chainKey, nextChainKey);
  return { messageKey, chainKey: next };
}

function readSkippedKey(value: string): { epoch: number; messageKey: Bytes } {
  const colon = value.indexOf(':');
  const epoch = value.slice(0, Math.max(colon, 0));
  return {
    // Older versions stored the key alone.
    epoch: /^\d+$/.test(epoch) ? Number(epoch) : 0,
    messageKey: base64Decode(value.slice(colon + 1)),
  };
}

/** Keeps the keys of messages before number `until` of the receiving chain: they may still arrive. */
async function skipMessageKeys(state: RatchetState, until: number, epoch: number): Promise<void> {
  if (state.ckr === null || state.dhr === null || until <= state.nr) return;
  if (until - state.nr > MAX_SKIP) {
    throw new RatchetDecryptError('Message number skips too far ahead', 'RATCHET_SKIP_LIMIT');
  }
  for (; state.nr < until; state.nr += 1) {
    const { messageKey, chainKey } = await stepChain(state.ckr);
    state.skipped[`${state.dhr}|${state.nr}`] = `${epoch}:${base64Encode(messageKey)}`;
    wipe(messageKey);
    state.ckr = chainKey;
  }
  const keys = Object.keys(state.skipped);
  for (const key of keys.slice(0, Math.max(keys.length - MAX_SKIPPED_KEYS, 0))) {
    delete state.skipped[key];
  }
}

async function dhRatchetStep(state: RatchetState, peerRatchetKey: string): Promise<void> {
  state.pn = state.ns;
  state.ns = 0;
  state.nr = 0;
  state.dhr = peerRatchetKey;
  state.ckr = await turnRootKey(state, peerRatchetKey);
  state.dhs = await generateRatchetKeyPair();
  state.cks = await turnRootKey(state, peerRatchetKey);
  state.pqSince += 1;
  await advancePqRatchet(state);
}

/** Mixes the agreement of the two current ratchet keys into the root key; answers the new chain key. */
export async function turnRootKey(state: RatchetState, peerRatchetKey: string): Promise<string> {
  const secret = await ecdh(state.dhs, peerRatchetKey);
  const oldRootKey = base64Decode(state.rk);
  const { rootKey, chainKey } = await kdfRoot(oldRootKey, secret);
  state.rk = base64Encode(rootKey);
  const chain = base64Encode(chainKey);
  wipe(secret, oldRootKey, rootKey, chainKey);
  return chain;
}

/** Only at the end of a DH step, so that a sending chain lies within one epoch. */
async function advancePqRatchet(state: RatchetState): Promise<void> {
  if (state.pqUnacked !== null || state.pqPeerPub === null) return;
  if (state.pqSince < STEPS_BETWEEN_PQ_ADVANCES) return;
  const target = state.pqPeerPub;
  const { ct, secret } = await kemEncapsulate(target, 'Peer PQ ratchet key');
  const ownKey = await generateKemRatchetKey();
  const oldRoot = base64Decode(state.pqSendRoot);
  const root = await mixPqRoot(oldRoot, secret);
  state.pqSendRoot = base64Encode(root);
  wipe(secret, oldRoot, root);
  state.pqSendEpoch += 1;
  state.pqSince = 0;
  state.pqSelf = [ownKey, ...state.pqSelf].slice(0, KEPT_KEM_KEYS);
  state.pqUnacked = {
    epoch: state.pqSendEpoch,
    ct,
    pk: ownKey.pub,
    to: await kemPrekeyId(target),
  };
}

async function applyPqAdvance(state: RatchetState, advance: PqAdvance): Promise<void> {
  if (advance.epoch <= state.pqRecvEpoch) {
    state.pqPeerPub = advance.pk;
    return;
  }
  if (advance.epoch !== state.pqRecvEpoch + 1) {
    throw new RatchetDecryptError(
      `Post-quantum epoch ${advance.epoch} does not follow ${state.pqRecvEpoch}`,
      'RATCHET_PQ_EPOCH_GAP',
    );
  }
  const ownKey = state.pqSelf.find(({ id }) => id === advance.to);
  if (ownKey === undefined) {
    throw new RatchetDecryptError(
      'Post-quantum advance targets an unknown or expired key',
      'RATCHET_PQ_TARGET_UNKNOWN',
    );
  }
  const ciphertext = requireKemCiphertext(advance.ct, 'PQ advance ciphertext');
  requireKemPublicKey(advance.pk, 'PQ advance public key');
  const secret = await kemDecapsulate(ownKey, ciphertext);
  const oldRoot = receiveRoot(state, state.pqRecvEpoch);
  const root = await mixPqRoot(oldRoot, secret);
  state.pqRecvRoots[advance.epoch] = base64Encode(root);
  wipe(secret, oldRoot, root);
  dropOldReceiveRoots(state);
  state.pqRecvEpoch = advance.epoch;
  state.pqPeerPub = advance.pk;
}

function receiveRoot(state: RatchetState, epoch: number): Bytes {
  const root = state.pqRecvRoots[epoch];
  if (root === undefined) {
    throw new RatchetDecryptError(
      `No post-quantum root for peer epoch ${epoch}`,
      'RATCHET_PQ_EPOCH_UNKNOWN',
    );
  }
  return base64Decode(root);
}

/** A root stays while a skipped key may need it. Keys of epoch 0 hold nothing back. */
function dropOldReceiveRoots(state: RatchetState): void {
  const epochs = Object.keys(state.pqRecvRoots)
    .map(Number)
    .sort((a, b) => a - b);
  if (epochs.length <= KEPT_RECEIVE_ROOTS) return;
  const needed = Object.values(state.skipped)
    .map((value) => readSkippedKey(value).epoch)
    .filter((epoch) => epoch > 0);
  const oldestNeeded = Math.min(...needed);
  for (const epoch of epochs.slice(0, -KEPT_RECEIVE_ROOTS)) {
    if (epoch >= oldestNeeded) return;
    delete state.pqRecvRoots[epoch];
  }
}
