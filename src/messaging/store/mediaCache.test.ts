/*
 * Runs the media cache against the browser's Cache Storage: what is stored, what can be opened
 * again, and what each way of deleting takes. The tests share one cache and do not empty it, so
 * each writes the entries it asks about. `isStored` looks only for the key and opens nothing,
 * because a failed read would itself remove the entry.
 */
import { expect, test } from 'vitest';
import {
  deleteCachedMedia,
  mediaCacheKey,
  purgeDialogMediaCache,
  purgeStaleMediaCaches,
  readEncryptedMediaCache,
  writeEncryptedMediaCache,
} from './mediaCache';

const CACHE = 'osmire-media-v4-encrypted';
const reference = { userId: 4, dialogId: 12, messageId: 7, source: '/uploads/a.jpg' };
const picture = new Blob(['a picture']);

async function isStored(entry: typeof reference): Promise<boolean> {
  const key = mediaCacheKey(entry);
  return key !== null && (await (await caches.open(CACHE)).match(key)) !== undefined;
}

test('opened media are stored sealed, and come back as they were', async () => {
  await writeEncryptedMediaCache(reference, picture);
  const key = mediaCacheKey(reference);
  const stored = await (await caches.open(CACHE)).match(key as Request);
  expect(await stored?.text()).not.toContain('a picture');
  const opened = await readEncryptedMediaCache(reference, 'image/jpeg');
  expect([await opened?.text(), opened?.type]).toEqual(['a picture', 'image/jpeg']);
});

test('an entry that was put in the place of another does not open, and is removed', async () => {
  // A key holds just the last 96 characters of the source, so `one…` and `two…` share an address.
  // The sealed context holds the whole source, so the entry of one does not open for the other.
  const tail = 'x'.repeat(96);
  const first = { ...reference, source: `one${tail}` };
  const second = { ...reference, source: `two${tail}` };
  await writeEncryptedMediaCache(first, picture);
  expect(mediaCacheKey(second)?.url).toBe(mediaCacheKey(first)?.url);
  expect(await readEncryptedMediaCache(second)).toBeNull();
  // The failed read deletes by the shared key, which takes the entry written for `first`.
  expect(await isStored(first)).toBe(false);
});

/** Says to be of a size that would take the test seconds to seal. */
function blobOfSize(size: number): Blob {
  // An own property hides the `size` getter of `Blob`, while the content stays one byte.
  return Object.defineProperty(new Blob(['a']), 'size', { value: size });
}

test('messages that only this device knows, and very large files, are not kept', async () => {
  const unsent = { ...reference, messageId: -5 };
  const large = { ...reference, messageId: 8 };
  const largest = { ...reference, messageId: 9 };
  expect(mediaCacheKey(unsent)).toBeNull();
  // The limit itself is still allowed: 33,554,432 is kept, one byte more is not.
  await writeEncryptedMediaCache(large, blobOfSize(33_554_433));
  await writeEncryptedMediaCache(largest, blobOfSize(33_554_432));
  expect([await isStored(large), await isStored(largest)]).toEqual([false, true]);
});

test('a deleted message takes its file along, a cleared history those up to its end', async () => {
  const entries = [7, 8, 70].map((messageId) => ({ ...reference, messageId }));
  for (const entry of entries) await writeEncryptedMediaCache(entry, picture);
  await deleteCachedMedia(41, [7]);
  await deleteCachedMedia(4, [7]);
  // Ids are compared as whole numbers, so deleting 7 leaves 70 alone.
  expect(await Promise.all(entries.map(isStored))).toEqual([false, true, true]);
  await purgeDialogMediaCache(4, 12, 8);
  expect(await Promise.all(entries.map(isStored))).toEqual([false, false, true]);
});

test('a purge takes one conversation of one account', async () => {
  // 120 and 41 begin with the digits of 12 and 4. The slash after each number in the address keeps
  // them apart.
  const others = [
    { ...reference, dialogId: 120 },
    { ...reference, userId: 41 },
  ];
  for (const entry of [reference, ...others]) await writeEncryptedMediaCache(entry, picture);
  await purgeDialogMediaCache(4, 12);
  expect(await Promise.all([reference, ...others].map(isStored))).toEqual([false, true, true]);
});

test('the newest 180 files are kept, and no cache of an earlier version', async () => {
  await caches.open('osmire-media-v3');
  const entries = Array.from({ length: 181 }, (_, i) => ({ ...reference, messageId: 1000 + i }));
  for (const entry of entries) await writeEncryptedMediaCache(entry, picture);
  const kept = await Promise.all(entries.map(isStored));
  // A write leaves the last 180 keys. The 181st pushes out message 1000, so the first one left is
  // at index 1.
  expect(kept.indexOf(true)).toBe(1);
  await purgeStaleMediaCaches();
  expect(await caches.has('osmire-media-v3')).toBe(false);
  expect(await caches.has(CACHE)).toBe(true);
});
