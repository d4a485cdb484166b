/*
 * Turns files that people choose into stored expressions. A file passes the check of its name and
 * type, then the limits on size, then a trial decoding or a resize, and only after that it is
 * named and saved. Refusals travel as errors with an English message, which is translated when it
 * becomes the reason of an outcome for several files.
 */
import type { ExpressionKind } from '@/contract/expressions';
import type { SavedExpression } from '@/expressions/catalogue/expressionItem';
import { AnimationRefusedError, readTgsAnimation } from '@/expressions/playback/lottieAnimation';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isAnimatedWebp } from '@/lib/animatedWebp';
import { decodeFirstFrame } from './decodeFirstFrame';
import { ImportRefusedError } from './ImportRefusedError';
import { resizeToWebp } from './resizeToWebp';
import { saveExpression } from './savedExpressions';

const MAX_IMAGE_BYTES = 12_582_912;
const MAX_ANIMATED_BYTES = 5_242_880;
const MAX_FILES = 120;
const MAX_NAME_LENGTH = 48;
export const MAX_PACK_NAME_LENGTH = 40;

const types: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  webm: 'video/webm',
  mp4: 'video/mp4',
  tgs: 'application/gzip',
};
const tgsTypes = ['application/gzip', 'application/octet-stream', 'application/x-tgsticker'];

/**
 * Cuts at the last dot: "a.b.png" gives "a.b", and ".png" gives an empty name, for which the
 * import puts a default.
 */
export const fileNameWithoutExtension = (name: string) => name.replace(/\.[^.]*$/, '');

function typeOf({ name, type }: File): { extension: string; type: string } {
  const extension = /\.([^.]*)$/.exec(name)?.[1]?.toLowerCase() ?? '';
  // Own keys only: a file called "a.constructor" would otherwise find a member that every object
  // inherits.
  const expected = Object.hasOwn(types, extension) ? types[extension] : undefined;
  const isDeclared =
    type === '' || type === expected || (extension === 'tgs' && tgsTypes.includes(type));
  if (expected === undefined || !isDeclared) {
    throw new ImportRefusedError(text('Choose a PNG, JPG, GIF, WebP, WebM, MP4 or TGS file.'));
  }
  return { extension, type: expected };
}

/** The art as it is stored: what moves keeps its bytes, a still picture is made as small as it is shown. */
async function readArt(
  file: File,
  kind: ExpressionKind,
): Promise<{ art: Blob; animated: boolean }> {
  const { extension, type } = typeOf(file);
  if (file.size > MAX_IMAGE_BYTES) {
    throw new ImportRefusedError(text('Images must be 12 MB or smaller.'));
  }
  // The bytes are read only for a WebP, the one extension here that can be still or moving; the
  // size check above keeps that read within 12 MB.
  const animated =
    ['gif', 'webm', 'mp4', 'tgs'].includes(extension) ||
    (extension === 'webp' && isAnimatedWebp(new Uint8Array(await file.arrayBuffer())));
  if (!animated) {
    if (kind === 'gif') {
      throw new ImportRefusedError(text('Choose an animated GIF, WebP or video.'));
    }
    return { art: await resizeToWebp(file, kind === 'customEmoji' ? 320 : 640), animated };
  }
  if (file.size > MAX_ANIMATED_BYTES) {
    throw new ImportRefusedError(text('Animated files must be 5 MB or smaller.'));
  }
  // Takes the type that belongs to the extension, since the file may declare none.
  // decodeFirstFrame relies on it to tell videos from pictures.
  const art = new Blob([file], { type });
  // Its name alone says nothing: a damaged file would stay an empty tile for good.
  await (extension === 'tgs' ? readTgsAnimation(art) : decodeFirstFrame(art));
  return { art, animated };
}

export async function importExpressionFile(
  file: File,
  kind: ExpressionKind,
  pack = '',
): Promise<SavedExpression> {
  // Whatever goes wrong while reading the art becomes a refusal. Saving stays outside this catch,
  // so a failure of the library keeps its own error and the caller can tell the two apart.
  const { art, animated } = await readArt(file, kind).catch((error: unknown) => {
    if (error instanceof ImportRefusedError) throw error;
    throw new ImportRefusedError(
      error instanceof AnimationRefusedError
        ? error.message
        : text('The file is damaged, or this browser cannot show it.'),
    );
  });
  const packName = pack.trim().slice(0, MAX_PACK_NAME_LENGTH);
  const saved: SavedExpression = {
    id: crypto.randomUUID(),
    name:
      fileNameWithoutExtension(file.name).slice(0, MAX_NAME_LENGTH) ||
      translate('Custom expression'),
    kind,
    mimeType: art.type || file.type || 'image/png',
    animated,
    createdAt: Date.now(),
    ...(packName ? { pack: packName } : {}),
    blob: art,
  };
  await saveExpression(saved);
  return saved;
}

interface ImportOutcome {
  added: SavedExpression[];
  refused: number;
  /** Why the first refused file was refused, translated. */
  reason?: string;
}

export async function importExpressionFiles(
  files: readonly File[],
  kind: ExpressionKind,
  pack = '',
): Promise<ImportOutcome> {
  const added: SavedExpression[] = [];
  let reason: string | undefined;
  // One file after another, so a single file is read and decoded at a time and the first reason
  // belongs to the first failure.
  for (const file of files.slice(0, MAX_FILES)) {
    try {
      added.push(await importExpressionFile(file, kind, pack));
    } catch (error) {
      const isRefused = error instanceof ImportRefusedError;
      // A library that takes nothing at all is no matter of the files.
      if (!isRefused && added.length === 0) throw error;
      reason ??= translate(isRefused ? error.message : 'Expression library request failed');
    }
  }
  if (files.length > MAX_FILES)
    reason ??= translate('Choose at most {0} files at once.', [MAX_FILES]);
  // Files beyond the limit count as refused: of 130 good files 120 are added, which leaves 10.
  return { added, refused: files.length - added.length, ...(reason ? { reason } : {}) };
}
