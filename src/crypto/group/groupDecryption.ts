import {
  classifySenderIdentity,
  getPeerIdentityPin,
  type PeerIdentityPin,
} from '@/crypto/direct/peerPins';
import { listSenderKeyDistributions } from '@/crypto/keyServer';
import { StaleEpochError } from '@/crypto/protocol/direct/errors';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { GroupKeyError } from '@/crypto/protocol/group/groupKeyError';
import {
  type GroupEnvelope,
  isGroupEnvelope,
  type ReceiverSenderKey,
  senderKeyDecrypt,
  usedGroupKey,
} from '@/crypto/protocol/group/senderKey';
import { noteOpenedText } from '@/crypto/replay';
import { type MessageWire, readPlaintext } from '@/crypto/vault/plaintextStore';
import { utf8Decode } from '@/lib/bytes';
import {
  loadReceiverKey,
  openReceiverKey,
  saveReceiverKeys,
  withGroupLock,
  withKeyExchange,
} from './groupStateStore';
import type { OpenReceiverKey } from './receiverKeyStore';
import { fetchCooldowns, processSenderKeyDistributions } from './senderKeyReceipt';
import { requestSenderKeyResendOnce } from './senderKeyRequests';

function parseEnvelope(wire: string): GroupEnvelope {
  try {
    const value: unknown = JSON.parse(wire);
    if (isGroupEnvelope(value)) return value;
  } catch {
    // No JSON, no envelope.
  }
  throw new GroupKeyError('Malformed group envelope', 'GROUP_BAD_ENVELOPE');
}

/** Messages that are opened together: sealing and writing a key costs more than a message. */
const BATCH = 50;

/** Where the text is stored, and when the server says that it was written. */
export interface GroupMessagePlace {
  id: number;
  revision?: number;
  writtenAt?: number;
}

interface WaitingMessage {
  senderId: number;
  writtenAt: number;
  envelope: GroupEnvelope;
  /** Where the text is stored, if it is. */
  message: MessageWire | null;
  settle(text: string | undefined): void;
  fail(error: unknown): void;
}

/** Whoever has stolen a device could go on speaking with its keys for as long as the group has them. */
function isRetired(
  writtenAt: number,
  { sealedBy, sealerReplacedAt = writtenAt }: ReceiverSenderKey,
  pin: PeerIdentityPin | undefined,
): boolean {
  return (
    writtenAt > sealerReplacedAt || classifySenderIdentity(pin, sealedBy, writtenAt) === 'retired'
  );
}

const waitingMessages = new Map<string, WaitingMessage[]>();

async function openBatch(
  userId: number,
  dialogId: number,
  batch: readonly WaitingMessage[],
): Promise<void> {
  const stored = await Promise.all(
    batch.map(async ({ message }) => {
      if (message === null) return undefined;
      const { id, content, revision } = message;
      return readPlaintext(userId, id, content, revision, message).catch(() => undefined);
    }),
  );
  const keys = new Map<string, OpenReceiverKey>();
  const pins = new Map<number, ReturnType<typeof getPeerIdentityPin>>();
  const pinOf = (senderId: number) => {
    const pin = pins.get(senderId) ?? getPeerIdentityPin(userId, senderId);
    pins.set(senderId, pin);
    return pin;
  };
  const decrypt = async ({ senderId, envelope, writtenAt }: WaitingMessage) => {
    const name = `${senderId}:${envelope.d}`;
    const place = { userId, dialogId, senderId, distributionId: envelope.d };
    const open = await openReceiverKey(place, envelope.i, keys.get(name));
    if (open === null) return undefined;
    if (isRetired(writtenAt, open.key, await pinOf(senderId))) throw new StaleEpochError(senderId);
    const { key, plaintext } = await senderKeyDecrypt(open.key, envelope);
    keys.set(name, { ...open, key });
    return utf8Decode(plaintext);
  };
  const texts = new Map<WaitingMessage, string>();
  for (const [i, waiting] of batch.entries()) {
    if (stored[i] !== undefined) {
      waiting.settle(stored[i]);
      continue;
    }
    // Asked for twice at once, it still opens only once.
    const twin = [...texts].find(([{ message }]) => isSameMessage(message, waiting.message));
    try {
      const text = twin?.[1] ?? (await decrypt(waiting));
      if (text === undefined) waiting.settle(undefined);
      else texts.set(waiting, text);
    } catch (error) {
      waiting.fail(error);
    }
  }
  // The server can have a key handed out again, from its beginning: then it opens a second time.
  const check = async (waiting: WaitingMessage) => {
    const { senderId, envelope, message } = waiting;
    if (message === null) return;
    const { id: messageId, revision } = message;
    const origin = { userId, dialogId, messageId, senderId, revision };
    if (await noteOpenedText(origin, envelope.c)) return;
    texts.delete(waiting);
    waiting.fail(usedGroupKey());
  };
  await Promise.all([...texts.keys()].map(check));
  if (texts.size === 0) return;
  const messages = [...texts].flatMap(([{ message }, text]) =>
    message ? { ...message, text } : [],
  );
  try {
    await saveReceiverKeys(userId, dialogId, [...keys.values()], messages);
    for (const [{ settle }, text] of texts) settle(text);
  } catch (error) {
    for (const { fail } of texts.keys()) fail(error);
  }
}

function isSameMessage(a: MessageWire | null, b: MessageWire | null): boolean {
  return a !== null && a.id === b?.id && a.content === b.content && a.senderId === b.senderId;
}

/** The text, or undefined when this device lacks the key. */
function openMessage(
  userId: number,
  dialogId: number,
  message: Omit<WaitingMessage, 'settle' | 'fail'>,
): Promise<string | undefined> {
  const group = `${userId}:${dialogId}`;
  const waiting = waitingMessages.get(group) ?? [];
  waitingMessages.set(group, waiting);
  return new Promise((settle, fail) => {
    waiting.push({ ...message, settle, fail });
    // Whoever gets the lock first opens the messages of the others too, who then find nothing left to do.
    withGroupLock(userId, dialogId, () =>
      openBatch(userId, dialogId, waiting.splice(0, BATCH)),
    ).catch(fail);
  });
}

const fetches = new Map<string, Promise<void>>();

/** Looks for a missing key on the server and, where it is not either, asks its sender. */
async function fetchSenderKey(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  senderId: number,
  distributionId: string,
): Promise<void> {
  const query = { includeCollected: true, distributionId };
  const { distributions } = await listSenderKeyDistributions(dialogId, query);
  const key = await withKeyExchange(userId, dialogId, async () => {
    await processSenderKeyDistributions(keys, userId, dialogId, distributions);
    return loadReceiverKey({ userId, dialogId, senderId, distributionId });
  });
  if (key === null) {
    await requestSenderKeyResendOnce(userId, dialogId, senderId, distributionId);
  }
}

/** With its place, the text is stored for this revision of the message and read from there again. */
export async function decryptGroupMessage(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  senderId: number,
  wire: string,
  place?: GroupMessagePlace,
): Promise<{ plaintext: string }> {
  const envelope = parseEnvelope(wire);

  const { id, revision = 1, writtenAt = 0 } = place ?? {};
  const message = id ? { id, content: wire, revision, dialogId, senderId } : null;
  const attempt = () => openMessage(userId, dialogId, { senderId, envelope, writtenAt, message });

  let plaintext = await attempt();
  if (plaintext === undefined) {
    const name = `${userId}:${dialogId}:${senderId}:${envelope.d}:${keys.publicKeyB64}`;
    let fetch = fetches.get(name);
    if (fetch === undefined) {
      if (fetchCooldowns.isResting(name)) throw missingKey();
      fetch = fetchSenderKey(keys, userId, dialogId, senderId, envelope.d).finally(() => {
        fetches.delete(name);
        fetchCooldowns.start(name);
      });
      fetches.set(name, fetch);
    }
    await fetch;
    plaintext = await attempt();
  }
  if (plaintext === undefined) throw missingKey();
  return { plaintext };
}

function missingKey(): GroupKeyError {
  return new GroupKeyError('No sender key for this member yet', 'GROUP_SENDER_KEY_MISSING');
}
