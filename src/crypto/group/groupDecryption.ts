import { utf8Decode } from '@/lib/bytes';
import type { OwnIdentity } from '../direct/handshake';
import { listSenderKeyDistributions } from '../keyServer';
import { readPlaintext } from '../vault/plaintextStore';
import { GroupKeyError } from './groupKeyError';
import { saveGroupReceiverKey, withGroupLock } from './groupStateStore';
import { type GroupEnvelope, isGroupEnvelope, senderKeyDecrypt } from './senderKey';
import {
  fetchCooldowns,
  getReceiverSenderKey,
  processSenderKeyDistributions,
  requestSenderKeyResendOnce,
} from './senderKeyReceipt';

function parseEnvelope(wire: string): GroupEnvelope {
  try {
    const value: unknown = JSON.parse(wire);
    if (isGroupEnvelope(value)) return value;
  } catch {
    // No JSON, no envelope.
  }
  throw new GroupKeyError('Malformed group envelope', 'GROUP_BAD_ENVELOPE');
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
  const key = await withGroupLock(userId, dialogId, async () => {
    await processSenderKeyDistributions(keys, userId, dialogId, query, distributions);
    return getReceiverSenderKey(userId, dialogId, senderId, distributionId);
  });
  if (key === null) {
    await requestSenderKeyResendOnce(userId, dialogId, senderId, distributionId);
  }
}

/** With a message id, the text is stored for this revision of the message and read from there again. */
export async function decryptGroupMessage(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  senderId: number,
  wire: string,
  messageId?: number | null,
  revision = 1,
): Promise<{ plaintext: string }> {
  const envelope = parseEnvelope(wire);

  const attempt = () =>
    withGroupLock(userId, dialogId, async () => {
      const stored = messageId && (await readPlaintext(userId, messageId, wire, revision));
      if (typeof stored === 'string') return stored;
      const key = await getReceiverSenderKey(userId, dialogId, senderId, envelope.d);
      if (key === null) return undefined;
      const opened = await senderKeyDecrypt(key, envelope);
      const plaintext = utf8Decode(opened.plaintext);
      const message = messageId
        ? { id: messageId, text: plaintext, content: wire, revision }
        : undefined;
      await saveGroupReceiverKey(userId, dialogId, senderId, opened.key, message);
      return plaintext;
    });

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
