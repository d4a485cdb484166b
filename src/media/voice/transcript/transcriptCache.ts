import { isRecord } from '@/lib/isRecord';
import { safeStorage } from '@/lib/storage';
import { currentUserId } from '@/session/authStore';

const PREFIX = 'osmire.voice-transcript.v1:';
const MAX_STORED = 200;

/** By account, message and file; what is stored survives the page. */
const transcripts = new Map<string, string>();

interface StoredTranscript {
  text: string;
  /** Epoch milliseconds. */
  at: number;
  dialogId?: number;
}

function readStored(storageKey: string): StoredTranscript | null {
  try {
    const stored: unknown = JSON.parse(safeStorage.get(storageKey) ?? 'null');
    if (!isRecord(stored) || typeof stored.text !== 'string' || stored.text.trim() === '') {
      return null;
    }
    return {
      text: stored.text,
      at: typeof stored.at === 'number' ? stored.at : 0,
      ...(typeof stored.dialogId === 'number' && { dialogId: stored.dialogId }),
    };
  } catch {
    return null;
  }
}

function storedKeys(prefix: string): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(prefix));
  } catch {
    return [];
  }
}

function removeOldest(): void {
  const keys = storedKeys(PREFIX);
  if (keys.length <= MAX_STORED) return;
  const oldestFirst = keys
    .map((key) => ({ key, at: readStored(key)?.at ?? 0 }))
    .sort((a, b) => a.at - b.at);
  for (const { key } of oldestFirst.slice(0, keys.length - MAX_STORED)) safeStorage.remove(key);
}

/** The variant is the address of the voice message's file: a replaced file has words of its own. */
function cacheKey(messageId: number, variant: string): string | null {
  const userId = currentUserId();
  return userId === null || messageId <= 0 ? null : `${userId}:${messageId}:${variant}`;
}

export function getVoiceTranscript(messageId: number, variant = ''): string | undefined {
  const key = cacheKey(messageId, variant);
  if (key === null) return undefined;
  const known = transcripts.get(key) ?? readStored(PREFIX + key)?.text;
  if (known !== undefined) transcripts.set(key, known);
  return known;
}

/** `dialogId` lets the words go when their whole conversation does. */
export function setVoiceTranscript(
  messageId: number,
  text: string,
  variant = '',
  dialogId?: number,
): void {
  const key = cacheKey(messageId, variant);
  const trimmed = text.trim();
  if (key === null || trimmed === '') return;
  transcripts.set(key, trimmed);
  const stored: StoredTranscript = {
    text: trimmed,
    at: Date.now(),
    ...(dialogId !== undefined && { dialogId }),
  };
  safeStorage.set(PREFIX + key, JSON.stringify(stored));
  removeOldest();
}

export function clearVoiceTranscriptCache(userId: number): void {
  const account = `${userId}:`;
  for (const key of transcripts.keys()) if (key.startsWith(account)) transcripts.delete(key);
  for (const key of storedKeys(PREFIX + account)) safeStorage.remove(key);
}

/** Deleted messages take their words along. */
export function dropVoiceTranscripts(userId: number, messageIds: readonly number[]): void {
  const gone = messageIds.map((id) => `${userId}:${id}:`);
  const isGone = (key: string) => gone.some((start) => key.startsWith(start));
  for (const key of transcripts.keys()) if (isGone(key)) transcripts.delete(key);
  for (const key of storedKeys(PREFIX)) {
    if (isGone(key.slice(PREFIX.length))) safeStorage.remove(key);
  }
}

/** Of a cleared history nothing stays up to this message. */
export function dropDialogTranscripts(
  userId: number,
  dialogId: number,
  untilMessageId = Number.POSITIVE_INFINITY,
): void {
  const account = `${PREFIX}${userId}:`;
  const gone = storedKeys(account)
    .filter((key) => readStored(key)?.dialogId === dialogId)
    .map((key) => Number.parseInt(key.slice(account.length), 10))
    .filter((messageId) => messageId <= untilMessageId);
  dropVoiceTranscripts(userId, gone);
}

const NAME = String.raw`(spk[_-]?\d+|speaker[_.#\-\t ]*\d+)`;
// Transcribers that write bold labels put the colon on either side of the closing mark.
const speakerLabel = new RegExp(
  String.raw`^(?:\*\*${NAME}:\*\*|(?:\*\*)?${NAME}(?:\*\*)?[\t ]*:)`,
  'gim',
);

/** The number that a label already gives its speaker; 0 for those that count from zero. */
function speakerNumber(name: string): number {
  return /^speaker/i.test(name) ? Number(/\d+$/.exec(name)?.[0]) : 0;
}

/** Transcribers name speakers each in their own way; here everybody is called "Speaker 1:" and so on. */
export function normalizeSpeakerLabels(transcript: string): string {
  const labels = [...transcript.matchAll(speakerLabel)];
  const taken = new Set(labels.map(([, bold, plain]) => speakerNumber(bold ?? plain ?? '')));
  const given = new Map<string, number>();

  function numberFor(name: string): number {
    const own = speakerNumber(name);
    if (own > 0) return own;
    const key = name.toLowerCase().replace(/[\s_#-]/g, '');
    let number = given.get(key);
    if (number === undefined) {
      number = 1;
      while (taken.has(number)) number += 1;
      taken.add(number);
      given.set(key, number);
    }
    return number;
  }

  return transcript.replace(
    speakerLabel,
    (_, bold?: string, plain?: string) => `Speaker ${numberFor(bold ?? plain ?? '')}:`,
  );
}
