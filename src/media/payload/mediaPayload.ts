import { type ExpressionTag, isExpressionKind } from '@/contract/expressions';
import type { ChatMessage, MessageType } from '@/contract/messages';
import { isRecord } from '@/lib/isRecord';

/** How a file is drawn before it is there. Its sender's app wrote it: nothing of it may break a screen. */
export interface MediaPayload {
  /** Pixels. */
  w?: number;
  h?: number;
  /** Seconds. */
  dur?: number;
  /** The bars of a voice message, each from 0 to 100. */
  wf?: readonly number[];
  /** Veiled until the reader taps it. */
  spoiler?: true;
  /** The message is a sticker, gift, GIF or custom emoji. */
  exp?: ExpressionTag;
  /** The sealed caption of media from before there were protocols with sessions. */
  cap?: SealedCaption;
}

export interface SealedCaption {
  c: string;
  iv: string;
  h?: string;
  pq?: string;
}

/** No app draws more bars, and millions of them would freeze the list. */
const MAX_BARS = 256;
/** Seconds: a clock has no room for more. */
const MAX_DURATION = 359_999;
/** Higher than this, in widths, a picture is cropped. */
const MAX_HEIGHT = 2.5;

const isLength = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0;

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined);

const readBar = (value: unknown) => (isLength(value) ? Math.min(100, value) : 0);

function readCaption(value: unknown): SealedCaption | undefined {
  if (!isRecord(value)) return undefined;
  const [c, iv, h, pq] = [value.c, value.iv, value.h, value.pq].map(textOf);
  return c && iv ? { c, iv, ...(h && { h }), ...(pq && { pq }) } : undefined;
}

/** The parts that can be used. */
export function readMediaPayload(value: Record<string, unknown>): MediaPayload {
  const { w, h, dur, wf, spoiler, exp } = value;
  const payload: MediaPayload = {};
  if (isLength(w) && isLength(h) && w > 0 && h > 0) Object.assign(payload, { w, h });
  if (isLength(dur)) payload.dur = Math.min(dur, MAX_DURATION);
  if (Array.isArray(wf)) payload.wf = wf.slice(0, MAX_BARS).map(readBar);
  if (spoiler === true) payload.spoiler = true;
  if (isRecord(exp) && typeof exp.k === 'string') {
    const name = textOf(exp.n);
    // Its sender may be ahead of this version.
    const k = isExpressionKind(exp.k) ? exp.k : 'sticker';
    payload.exp = { k, ...(name && { n: name }), ...(exp.a === true && { a: true }) };
  }
  const cap = readCaption(value.cap);
  if (cap !== undefined) payload.cap = cap;
  return payload;
}

/** What stands in clear beside a message. */
export function parseMediaPayload({ payload }: Pick<ChatMessage, 'payload'>): MediaPayload | null {
  if (!payload) return null;
  let value: unknown;
  try {
    value = JSON.parse(payload);
  } catch {
    return null;
  }
  if (!isRecord(value)) return null;
  const isExpression = isRecord(value.exp) && isExpressionKind(value.exp.k);
  return readMediaPayload(isExpression ? value : { ...value, exp: undefined });
}

/** Width by height of the frame in which a picture is shown. */
export function frameRatio(payload: MediaPayload | null, fallback: number): number {
  const { w, h } = payload ?? {};
  return w && h ? Math.max(w / h, 1 / MAX_HEIGHT) : fallback;
}

export function messageTypeForMime(mimeType: string): MessageType {
  const [family = ''] = mimeType.split('/', 1);
  return family === 'image' || family === 'video' || family === 'audio' ? family : 'file';
}

export const isAudioMessageType = (type: MessageType) => type === 'voice' || type === 'audio';
