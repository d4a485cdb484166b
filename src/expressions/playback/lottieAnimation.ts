/*
 * Unpacks a gzipped animation and decides whether the player may have it. The packed size is
 * checked first, then the unpacked bytes as they arrive, then the header, the number and depth of
 * values, references to files and at last the amount of drawing. The order matters, since the
 * recursive count of layers relies on a nesting that has already been bounded. A broken limit
 * throws AnimationRefusedError, while bad gzip or JSON fails with the platform's own error.
 */
import { text } from '@/i18n/text';
import { isRecord } from '@/lib/isRecord';
import { countDrawnLayers } from './countDrawnLayers';

const MAX_FILE_BYTES = 524_288;
const MAX_JSON_BYTES = 2_097_152;
const MAX_SIDE = 1024;
const MAX_FRAME_RATE = 120;
const MAX_FRAMES = 1200;
const MAX_SECONDS = 10;
const MAX_VALUES = 60_000;
const MAX_DEPTH = 48;
const MAX_DRAWN_LAYERS = 2000;

/** The animation may not be played. The message is a text for people, in English. */
export class AnimationRefusedError extends Error {
  override name = 'AnimationRefusedError';
}

interface LottieAnimation {
  w: number;
  h: number;
  fr: number;
  ip: number;
  op: number;
  layers: unknown[];
  [key: string]: unknown;
}

/**
 * Nothing is converted, so the string '100' fails just as NaN and Infinity do.
 */
const isNumber = (value: unknown): value is number => Number.isFinite(value);
const isFilled = (value: unknown) => value !== undefined && value !== null && value !== '';

const refuse = (message: string): never => {
  throw new AnimationRefusedError(message);
};
const refuseOutsideFiles = () =>
  refuse(text('Only self-contained vector animations are supported'));

/** `p` and `u` name files of an asset, `x` holds an expression. */
function walk(root: unknown): void {
  let values = 0;
  const visit = (value: unknown, depth: number): void => {
    values += 1;
    // Checked before going deeper: the root has depth 0, and a value at depth 49 ends the walk, so
    // deep nesting cannot exhaust the stack.
    if (values > MAX_VALUES || depth > MAX_DEPTH) refuse(text('Animation is too complex'));
    if (value === null || typeof value !== 'object') return;
    for (const [key, inner] of Object.entries(value)) {
      // A position is also called `p`, but it holds an object or a list; only a text that is not
      // empty counts as a reference.
      const isReference = !Array.isArray(value) && (key === 'p' || key === 'u' || key === 'x');
      if (isReference && typeof inner === 'string' && inner !== '') refuseOutsideFiles();
      visit(inner, depth + 1);
    }
  };
  visit(root, 0);
}

/** What makes the player load something, or put in values that were not checked. */
function requireSelfContained(animation: Record<string, unknown>): void {
  const { assets, fonts, slots } = animation;
  const fontList = isRecord(fonts) && Array.isArray(fonts.list) ? fonts.list : [];
  const loadsFonts = fontList.some((font) => isRecord(font) && isFilled(font.fPath));
  const isComposition = (asset: unknown) =>
    isRecord(asset) && Array.isArray(asset.layers) && !isFilled(asset.p) && !isFilled(asset.u);
  const hasFiles =
    isFilled(assets) && !(Array.isArray(assets) && assets.every((asset) => isComposition(asset)));
  if (loadsFonts || hasFiles || isFilled(slots)) refuseOutsideFiles();
}

/** The document itself, when the player can show it without reaching out and without freezing the page. */
export function validateLottieAnimation(animation: unknown): LottieAnimation {
  if (!isRecord(animation) || Array.isArray(animation)) return refuse(text('Invalid animation'));
  const { w, h, fr, ip, op, layers } = animation;
  // The return is needed for the types: after a bare call of refuse, TypeScript would not narrow
  // these values to numbers.
  if (!(isNumber(w) && isNumber(h) && isNumber(fr) && isNumber(ip) && isNumber(op))) {
    return refuse(text('Invalid animation dimensions'));
  }
  const frames = op - ip;
  // Frames and seconds are limited separately: at 60 frames a second, ten seconds already end at
  // 600 frames, well below 1200.
  const isWithinLimits =
    Math.min(w, h, fr) >= 1 &&
    Math.max(w, h) <= MAX_SIDE &&
    fr <= MAX_FRAME_RATE &&
    frames > 0 &&
    frames <= MAX_FRAMES &&
    frames / fr <= MAX_SECONDS &&
    Array.isArray(layers);
  if (!isWithinLimits) refuse(text('Animation exceeds supported limits'));
  walk(animation);
  requireSelfContained(animation);
  // The negated comparison refuses NaN as well, which an empty text gives when a letter weighs
  // infinitely much: 0 × Infinity.
  if (!(countDrawnLayers(animation) <= MAX_DRAWN_LAYERS)) refuse(text('Animation is too complex'));
  return animation as LottieAnimation;
}

async function unpack(file: Blob): Promise<string> {
  const reader = file.stream().pipeThrough(new DecompressionStream('gzip')).getReader();
  const decoder = new TextDecoder();
  let total = 0;
  let json = '';
  try {
    for (;;) {
      const { done, value } = await reader.read();
      // The last call flushes what the decoder still holds of an incomplete character.
      if (done) return json + decoder.decode();
      total += value.length;
      // Refusing here leaves the loop, and the finally block cancels the stream, so the rest is
      // not unpacked.
      if (total > MAX_JSON_BYTES) refuse(text('Animation is too large'));
      // A character may be split between two chunks; stream mode keeps its first bytes for the
      // next call.
      json += decoder.decode(value, { stream: true });
    }
  } finally {
    // Cancelling a stream that has ended or failed does nothing.
    reader.cancel().catch(() => undefined);
  }
}

export async function readTgsAnimation(file: Blob): Promise<LottieAnimation> {
  if (file.size > MAX_FILE_BYTES) refuse(text('TGS files must be 512 KB or smaller'));
  return validateLottieAnimation(JSON.parse(await unpack(file)));
}
