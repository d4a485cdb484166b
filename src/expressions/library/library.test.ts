/*
 * Runs the import against real browser decoders and a real IndexedDB, with art fetched from the
 * app and pictures drawn on a canvas. The tests share one library and do not empty it between
 * them, so each looks only at the newest record, or at records with a pack or name of its own. The
 * last test also needs the database that the earlier ones have created.
 */
import { expect, test } from 'vitest';
import type { ExpressionKind } from '@/contract/expressions';
import { animation, packTgs } from '@/expressions/playback/testAnimations';
import { importExpressionFile, importExpressionFiles } from './importExpressions';
import { deleteExpressionPack } from './packs';
import { listSavedExpressions } from './savedExpressions';

const read = async (path: string) => (await fetch(path)).blob();
const moving = await read('/expressions/noto/1f618.webp');
const gif = await read('/expressions/gifs/1f60e.gif');

async function picture(width: number, height: number, type = 'image/png'): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.fillRect(0, 0, width, height);
  return canvas.convertToBlob({ type });
}

/** The blob with as many bytes behind it; decoders do not mind them. */
const padded = (blob: Blob, size: number) => [blob, new Uint8Array(size - blob.size)];

/**
 * Small enough to stay under every limit; where a test needs a larger file, it is padded.
 */
const png = await picture(10, 10);

// The sizes sit on either side of the limits: 3e6 bytes is below the 5,242,880 for moving art,
// while the still WebP of 6e6 bytes passes because only the limit of 12,582,912 applies to it. The
// name "a.PNG" shows that the case of the extension does not matter.
test.each<[what: string, parts: BlobPart[], name: string, type: string, kind: ExpressionKind]>([
  ['a still picture', [png], 'a.PNG', 'image/png', 'sticker'],
  ['a file without a type', [png], 'a.png', '', 'sticker'],
  ['a moving WebP of 3 MB', padded(moving, 3e6), 'a.webp', 'image/webp', 'sticker'],
  [
    'a still WebP of 6 MB',
    padded(await picture(9, 9, 'image/webp'), 6e6),
    'a.webp',
    'image/webp',
    'sticker',
  ],
  ['a vector animation', [await packTgs(animation())], 'a.tgs', 'application/x-tgsticker', 'gif'],
])('%s is taken', async (_, parts, name, type, kind) => {
  const saved = await importExpressionFile(new File(parts, name, { type }), kind);
  // The list is sorted by time of creation, newest first, so the file just imported stands at its
  // head.
  expect((await listSavedExpressions())[0]).toMatchObject({ id: saved.id, name: 'a', kind });
});

// The last column is a part of the expected message, and so tells which step refuses the file.
// "Choose a PNG" comes from the check of name and type, the sizes from the limits, and "damaged"
// stands for any decoding error without a text of its own. The message for the hostile animation
// comes from the reader of animations and is passed on as it is.
test.each<
  [what: string, parts: BlobPart[], name: string, type: string, kind: ExpressionKind, why: string]
>([
  ['another type than its name says', [png], 'a.png', 'image/jpeg', 'sticker', 'Choose a PNG'],
  ['a document', ['text'], 'a.pdf', 'application/pdf', 'sticker', 'Choose a PNG'],
  ['a moving WebP of 6 MB', padded(moving, 6e6), 'a.webp', 'image/webp', 'sticker', '5 MB'],
  ['a picture of 13 MB', padded(png, 13e6), 'a.png', 'image/png', 'sticker', '12 MB'],
  ['a still picture among the GIFs', [png], 'a.png', 'image/png', 'gif', 'Choose an animated'],
  ['an empty file', [], 'a.png', 'image/png', 'sticker', 'damaged'],
  ['a damaged GIF', ['GIF89a...'], 'a.gif', 'image/gif', 'gif', 'damaged'],
  ['a damaged video', ['no video'], 'a.mp4', 'video/mp4', 'gif', 'damaged'],
  ['a damaged animation', ['no gzip'], 'a.tgs', '', 'sticker', 'damaged'],
  [
    'a hostile animation',
    [await packTgs(animation({ assets: [{ p: ['https://example.com'] }] }))],
    'a.tgs',
    '',
    'sticker',
    'self-contained',
  ],
])('%s is refused', async (_, parts, name, type, kind, why) => {
  const file = new File(parts, name, { type });
  await expect(importExpressionFile(file, kind)).rejects.toThrow(why);
});

test('what is stored is as large as it is shown', async () => {
  // The longest side sets the scale: 640 / 2000 = 0.32 makes 640 by 160, and 320 / 2000 = 0.16
  // makes 320 by 80.
  const large = new File([await picture(2000, 500)], 'large.png', { type: 'image/png' });
  const sticker = await importExpressionFile(large, 'sticker');
  const emoji = await importExpressionFile(large, 'customEmoji');
  const sizes = await Promise.all([sticker, emoji].map(({ blob }) => createImageBitmap(blob)));
  expect(sizes.map(({ width, height }) => [width, height])).toEqual([
    [640, 160],
    [320, 80],
  ]);
  expect(sticker).toMatchObject({ mimeType: 'image/webp', animated: false });
});

test('files form a pack, which goes as a whole', async () => {
  const good = new File([gif], 'party.gif', { type: 'image/gif' });
  const bad = new File(['GIF89a'], 'bad.gif', { type: 'image/gif' });
  const first = await importExpressionFiles([good, bad], 'gif', ' Party ');
  // The bad file does not stop the good one, and the blanks around the pack name are gone.
  expect(first).toMatchObject({ added: [{ name: 'party', pack: 'Party' }], refused: 1 });
  expect(first.reason).toContain('damaged');
  await importExpressionFiles([good], 'gif', 'Party');
  await importExpressionFiles([good], 'gift', 'Party');
  // Both GIF imports went into the same pack and vanish together. The gift stays, because a pack
  // is told by its name and its kind.
  await deleteExpressionPack('Party', 'gif');
  const left = (await listSavedExpressions()).filter(({ pack }) => pack === 'Party');
  expect(left.map(({ kind }) => kind)).toEqual(['gift']);
});

test('130 files at once are too many', async () => {
  const files = Array.from({ length: 130 }, () => new File([png], 'a.png', { type: 'image/png' }));
  const { added, refused, reason } = await importExpressionFiles(files, 'sticker', 'Many');
  expect([added.length, refused, reason]).toEqual([120, 10, 'Choose at most 120 files at once.']);
});

test('art that an earlier version stored as a blob is still there', async () => {
  // Opens the same version and has no upgrade handler, so the store must exist already; on a fresh
  // database the transaction below would fail.
  const database = await new Promise<IDBDatabase>((resolve) => {
    const opening = indexedDB.open('osmire-expression-library', 1);
    opening.onsuccess = () => resolve(opening.result);
  });
  const items = database.transaction('items', 'readwrite').objectStore('items');
  const record = {
    name: 'Old',
    kind: 'sticker',
    mimeType: 'image/png',
    animated: false,
    createdAt: 1,
  };
  items.put({ ...record, id: 'old', blob: png });
  // A record without any art is skipped in the list instead of making the whole list fail.
  items.put({ ...record, id: 'empty' });
  // Closing lets the running transaction finish, and the read that follows waits for it, so
  // neither put is awaited.
  database.close();
  const saved = await listSavedExpressions();
  expect(saved.filter(({ name }) => name === 'Old').map(({ id }) => id)).toEqual(['old']);
});
