import { isApiError } from '@/api/errors';
import type { ChatMessage } from '@/contract/messages';
import { decryptGroupMessage } from '@/crypto/group/groupDecryption';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { ownKeys } from '@/crypto/identity/ownKeys';
import { GroupKeyError } from '@/crypto/protocol/group/groupKeyError';
import { readPlaintext } from '@/crypto/vault/plaintextStore';
import { isRecord } from '@/lib/isRecord';
import { onPageEvent } from '@/lib/pageEvents';
import { timeOf } from '@/lib/timeOf';
import { currentSession } from '@/session/session';
import { hasVaultKey } from './messageKeys';

type GroupFailure = 'awaiting-key' | 'identity-change' | 'unavailable' | 'failed';

export interface GroupText {
  text: string;
  state: 'ok' | 'locked' | GroupFailure;
}

interface RememberedFailure {
  wire: string;
  senderId: number;
  state: GroupFailure;
  /** Epoch milliseconds. */
  failedAt: number;
}

const REMEMBERED_FAILURES = 1200;
const RETRY_AFTER = 15_000;

/** By `<me>:<dialogId>:<messageId>`, oldest first, so that a missing key is not asked for with every row. */
const failures = new Map<string, RememberedFailure>();
// A failure that began under other keys says nothing about the present ones.
let epoch = 0;

const isFinal = ({ state }: RememberedFailure) => state === 'unavailable' || state === 'failed';

function forgetFailures(prefix: string): void {
  for (const [key, failure] of failures) {
    if (key.startsWith(prefix) && !isFinal(failure)) failures.delete(key);
  }
}

onPageEvent('osmire:e2ee-epoch-changed', () => {
  epoch += 1;
  failures.clear();
});

function tryAgain(): void {
  epoch += 1;
  forgetFailures('');
}
onPageEvent('osmire:group-sender-keys-changed', tryAgain);
globalThis.addEventListener('online', tryAgain);

/** Lets the messages of a conversation that wait for something be tried again at once. */
export function clearGroupDecryptFailures(me: number, dialogId: number): void {
  forgetFailures(`${me}:${dialogId}:`);
}

const failureKey = (message: ChatMessage, me: number) => `${me}:${message.dialogId}:${message.id}`;

/** Why the message could not be read a moment ago; null when it is time to try again. */
export function recentGroupFailure(message: ChatMessage, me: number): GroupFailure | null {
  const key = failureKey(message, me);
  const failure = failures.get(key);
  if (failure === undefined) return null;
  const { state, senderId, wire, failedAt } = failure;
  if (state === 'identity-change' && !pendingIdentityChanges.isPending(senderId)) {
    failures.delete(key);
    return null;
  }
  const isSameMessage = wire === message.content && senderId === message.senderId;
  const isRecent = state === 'unavailable' || Math.abs(Date.now() - failedAt) < RETRY_AFTER;
  return isSameMessage && isRecent ? state : null;
}

function rememberFailure(message: ChatMessage, me: number, state: GroupFailure): void {
  const key = failureKey(message, me);
  const { content: wire, senderId } = message;
  failures.delete(key);
  failures.set(key, { wire, senderId, state, failedAt: Date.now() });
  for (const oldest of failures.keys()) {
    if (failures.size <= REMEMBERED_FAILURES) break;
    failures.delete(oldest);
  }
}

function classifyFailure(error: unknown, senderId: number): GroupFailure {
  if (error instanceof GroupKeyError && error.code === 'GROUP_SENDER_KEY_MISSING') {
    return pendingIdentityChanges.isPending(senderId) ? 'identity-change' : 'awaiting-key';
  }
  if (isApiError(error) && error.isRetryable) return 'awaiting-key';
  return isRecord(error) && error.code === 'SENDER_KEY_REPLAY' ? 'unavailable' : 'failed';
}

async function readGroupMessage(message: ChatMessage, me: number): Promise<GroupText> {
  const { id, dialogId, senderId, content, revision, createdAt } = message;
  const startedIn = epoch;
  // Until the server has the message, opening it would use up the key that its stored copy needs.
  if (id <= 0) return { text: '', state: 'failed' };
  const known = await readPlaintext(me, id, content, revision, message).catch(() => undefined);
  if (known !== undefined) {
    failures.delete(failureKey(message, me));
    return { text: known, state: 'ok' };
  }
  const recent = recentGroupFailure(message, me);
  if (recent !== null) return { text: '', state: recent };
  const isOpen = await hasVaultKey(me);
  const identity = ownKeys(currentSession(me));
  if (!isOpen || identity === null) return { text: '', state: 'locked' };
  try {
    const { plaintext } = await decryptGroupMessage(identity, me, dialogId, senderId, content, {
      id,
      revision,
      writtenAt: timeOf(createdAt),
    });
    return { text: plaintext, state: 'ok' };
  } catch (error) {
    const state = classifyFailure(error, senderId);
    if (epoch === startedIn) rememberFailure(message, me, state);
    return { text: '', state };
  }
}

const running = new Map<string, Promise<GroupText>>();

/** Reads a message of a group. A failure is answered from memory for a while; never rejects. */
export function decryptGroupMessageCached(message: ChatMessage, me: number): Promise<GroupText> {
  const key = `${failureKey(message, me)}:${message.senderId}:${message.content}`;
  let reading = running.get(key);
  if (reading === undefined) {
    reading = readGroupMessage(message, me).finally(() => running.delete(key));
    running.set(key, reading);
  }
  return reading;
}
