import { normalizeMimeType } from '@/messaging/uploads/uploadRegistry';

const UNKNOWN = 'application/octet-stream';

const typesByEnding: Readonly<Record<string, string>> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
  gif: 'image/gif',
  heic: 'image/heic',
  heif: 'image/heif',
  avif: 'image/avif',
  mp4: 'video/mp4',
  m4v: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  mkv: 'video/x-matroska',
  mp3: 'audio/mpeg',
  m4a: 'audio/mp4',
  ogg: 'audio/ogg',
};

/** What a picked file is. Some systems name no type, or one that says nothing. */
export function guessFileMime(file: Blob & { name?: string }): string {
  const type = normalizeMimeType(file.type);
  if (type !== UNKNOWN) return type;
  const ending = file.name?.split('.').slice(1).pop()?.toLowerCase() ?? '';
  // Every object has a "constructor", and any file may be called so.
  const known = Object.hasOwn(typesByEnding, ending) ? typesByEnding[ending] : undefined;
  return known ?? UNKNOWN;
}

export type FileKind = 'image' | 'video' | 'file';

export function kindOfFile(file: File): FileKind {
  const [family] = guessFileMime(file).split('/');
  return family === 'image' || family === 'video' ? family : 'file';
}
