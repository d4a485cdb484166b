import type { ChatMessage, MessageType } from '@/contract/messages';
import { base64Encode } from '@/lib/bytes';
import { isAudioMessageType } from '@/media/payload/mediaPayload';
import { normalizeMimeType } from '@/messaging/uploads/uploadRegistry';
import { isLightDrawing } from './isLightDrawing';

const UNKNOWN = 'application/octet-stream';
const SVG = 'image/svg+xml';
const SNIFFED_BYTES = 32;

function startsWith(bytes: Uint8Array, start: string | readonly number[], at = 0): boolean {
  const codes = typeof start === 'string' ? [...start].map((c) => c.charCodeAt(0)) : start;
  return codes.every((code, i) => bytes[at + i] === code);
}

/** Photos in the container of films. */
const photoBrands: Readonly<Record<string, string>> = {
  avif: 'image/avif',
  avis: 'image/avif',
  heic: 'image/heic',
  heix: 'image/heic',
  mif1: 'image/heif',
};

/** What the first bytes of a file say it is. */
function sniffMediaMime(bytes: Uint8Array, type: MessageType): string | null {
  const family = isAudioMessageType(type) ? 'audio' : 'video';
  const [first = 0, second = 0] = bytes;
  if (startsWith(bytes, [0x1a, 0x45, 0xdf, 0xa3])) return `${family}/webm`;
  if (startsWith(bytes, 'OggS')) return `${family}/ogg`;
  if (startsWith(bytes, 'fLaC')) return 'audio/flac';
  if (startsWith(bytes, 'RIFF') && startsWith(bytes, 'WAVE', 8)) return 'audio/wav';
  if (startsWith(bytes, 'RIFF') && startsWith(bytes, 'WEBP', 8)) return 'image/webp';
  if (startsWith(bytes, 'ftyp', 4)) {
    const brand = String.fromCharCode(...bytes.subarray(8, 12));
    return photoBrands[brand] ?? `${family}/mp4`;
  }
  if (startsWith(bytes, 'ID3')) return 'audio/mpeg';
  // With FF FE begin texts in UTF-16.
  if (first === 0xff && second !== 0xfe) {
    if ((second & 0xf6) === 0xf0) return 'audio/aac';
    if ((second & 0xe0) === 0xe0) return 'audio/mpeg';
  }
  if (startsWith(bytes, [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])) return 'image/png';
  if (startsWith(bytes, [0xff, 0xd8, 0xff])) return 'image/jpeg';
  if (startsWith(bytes, 'GIF87a') || startsWith(bytes, 'GIF89a')) return 'image/gif';
  return null;
}

const typesByEnding: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  svg: SVG,
  mp4: 'video/mp4',
  webm: 'video/webm',
  mov: 'video/quicktime',
  m4a: 'audio/mp4',
  aac: 'audio/aac',
  mp3: 'audio/mpeg',
  ogg: 'audio/ogg',
  opus: 'audio/ogg',
  wav: 'audio/wav',
};

const typesByMessage: Partial<Record<MessageType, string>> = {
  image: 'image/png',
  video: 'video/mp4',
  video_message: 'video/mp4',
  voice: 'audio/webm',
  audio: 'audio/mpeg',
};

export function mimeForMessageFile(
  { type, fileName }: Pick<ChatMessage, 'type' | 'fileName'>,
  knownType: string | null,
): string {
  if (knownType) return knownType;
  const ending = fileName?.slice(fileName.lastIndexOf('.') + 1).toLowerCase() ?? '';
  if (ending === 'webm' && type === 'voice') return 'audio/webm';
  // Every object has a "constructor", and any file may be called so.
  const named = Object.hasOwn(typesByEnding, ending) ? typesByEnding[ending] : undefined;
  return named ?? typesByMessage[type] ?? UNKNOWN;
}

export function resolveMediaMime(
  bytes: Uint8Array,
  type: MessageType,
  fallback: string | null,
): string {
  const sniffed = sniffMediaMime(bytes, type);
  if (sniffed !== null) return sniffed;
  if (fallback && fallback !== UNKNOWN) return fallback;
  if (isAudioMessageType(type)) return 'audio/webm';
  return type === 'video' || type === 'video_message' ? 'video/webm' : UNKNOWN;
}

/** The same bytes under the type that they have. */
export async function retypeMediaBlob(
  blob: Blob,
  type: MessageType,
  fallback: string | null,
): Promise<Blob> {
  const start = new Uint8Array(await blob.slice(0, SNIFFED_BYTES).arrayBuffer());
  const isTyped = blob.type !== '' && blob.type !== UNKNOWN;
  const mimeType = resolveMediaMime(start, type, isTyped ? blob.type : fallback);
  return mimeType === blob.type ? blob : new Blob([blob], { type: mimeType });
}

/** Opened in a tab of its own, a document under an address of this page could do whatever this page can. */
function isHarmless(mimeType: string): boolean {
  if (['application/pdf', 'application/gzip', 'text/plain'].includes(mimeType)) return true;
  return /^(image|video|audio)\/[\w.-]+$/.test(mimeType);
}

/** An address under which elements can show the file, and which runs nothing wherever it is opened. */
export async function createMediaUrl(file: Blob, type: MessageType): Promise<string> {
  const mimeType = normalizeMimeType(file.type);
  if (mimeType === SVG && type === 'image' && (await isLightDrawing(file))) {
    // A data address has an origin of its own.
    return `data:${SVG};base64,${base64Encode(new Uint8Array(await file.arrayBuffer()))}`;
  }
  const isKept = isHarmless(mimeType);
  return URL.createObjectURL(isKept ? file : new Blob([file], { type: UNKNOWN }));
}
