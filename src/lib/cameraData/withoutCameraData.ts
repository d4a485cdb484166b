import { cleanPng, cleanWebp } from './chunks';
import { cleanGif } from './gif';
import { cleanHeic } from './heic';
import { cleanJpeg } from './jpeg';
import { text } from './pieces';
import { cleanTiff } from './tiff';

function findCleaner(bytes: Uint8Array, type: string) {
  const start = text(bytes, 0);
  if (start.startsWith('\xff\xd8')) return cleanJpeg;
  if (start === '\x89PNG') return cleanPng;
  if (start === 'GIF8') return cleanGif;
  if (start === 'RIFF' && text(bytes, 8) === 'WEBP') return cleanWebp;
  if (text(bytes, 4) === 'ftyp') return cleanHeic;
  // Raw photos begin like this too, and cannot be drawn without what their camera says.
  const isTiff = start === 'II*\0' || start === 'MM\0*';
  return isTiff && type === 'image/tiff' ? cleanTiff : null;
}

/**
 * A photo without what cameras and programs write into it: the place, their own number, names. The picture itself stays
 * untouched. It is the same file when there is nothing of it, and null when nobody can tell.
 */
export function withoutCameraData(
  bytes: Uint8Array<ArrayBuffer>,
  type: string,
): Uint8Array<ArrayBuffer> | null {
  try {
    return findCleaner(bytes, type)?.(bytes) ?? null;
  } catch {
    // Damaged so that it leads nowhere.
    return null;
  }
}
