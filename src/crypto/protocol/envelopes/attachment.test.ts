/*
 * Seals a small file and passes its payload string through parsing and decryption as a receiver
 * would. One group of tests follows intact payloads to the file, caption and metadata; the others
 * change one thing at a time and expect a particular message, which shows the check that refused
 * it. The expected messages therefore also record where in the path each kind of damage is caught.
 */
import { expect, test } from 'vitest';
import { base64Encode, randomBytes, utf8Encode } from '@/lib/bytes';
import {
  attachmentCaption,
  attachmentMetadata,
  decryptAttachment,
  encryptAttachment,
  type MediaDescriptor,
  parseAttachmentKeyPayload,
} from './attachment';

const file = utf8Encode('not really a picture');
/**
 * The size has to be the true length, here 20 bytes, because decryption compares the two.
 */
const picture: MediaDescriptor = {
  mime: 'image/vnd.example-1.0',
  name: 'Strand, 3. August.heic',
  size: file.length,
  media: { w: 40, h: 30 },
  replyToMessageId: 9,
};

test('an attachment opens with the payload of its message, and with no other', async () => {
  const { ciphertext, payload } = await encryptAttachment(file, 'At the sea', picture);
  const parsed = parseAttachmentKeyPayload(payload);
  expect(Object.keys(JSON.parse(payload))).toEqual(['v', 'k', 'iv', 'cap', 'meta']);
  expect(await decryptAttachment(ciphertext, parsed)).toEqual(file);
  expect([attachmentCaption(parsed), attachmentMetadata(parsed)]).toEqual(['At the sea', picture]);

  // Each change passes the parser and fails later. Version 1 drops the additional data, so the tag
  // no longer fits; a random key has the right length but cannot open the file; size 3 gets past
  // the cipher and fails against the 20 bytes found.
  const refusals = [
    [{ v: 1 }, 'Attachment failed authentication'],
    [{ k: base64Encode(randomBytes(32)) }, 'Attachment failed authentication'],
    [{ meta: { ...picture, size: 3 } }, 'Attachment length does not match authenticated metadata'],
  ] as const;
  for (const [change, message] of refusals) {
    const changed = parseAttachmentKeyPayload(JSON.stringify({ ...parsed, ...change }));
    await expect(decryptAttachment(ciphertext, changed)).rejects.toThrow(message);
  }
});

test('no file name is read backwards', async () => {
  const nameOf = async (name: string) => {
    const { payload } = await encryptAttachment(file, null, { ...picture, name });
    return attachmentMetadata(parseAttachmentKeyPayload(payload))?.name;
  };
  // The payload carries the name as given, and the overrides go when the metadata is read. A name
  // made of nothing else becomes "file", while the left-to-right mark U+200E is no override and
  // stays.
  expect(await nameOf('photo\u202Egpj.exe')).toBe('photogpj.exe');
  expect(await nameOf('\u202E')).toBe('file');
  expect(await nameOf('عکس‌ها\u200E.png')).toBe('عکس‌ها\u200E.png');
});

test('without a descriptor the payload holds the key alone', async () => {
  const { ciphertext, payload } = await encryptAttachment(file, '');
  // In version 1 the parser does not look at "meta", so even a number there is no error; it is
  // dropped along with the unknown "x".
  const parsed = parseAttachmentKeyPayload(
    JSON.stringify({ ...JSON.parse(payload), meta: 1, x: 2 }),
  );
  expect(Object.keys(parsed)).toEqual(['v', 'k', 'iv']);
  expect([attachmentCaption(parsed), attachmentMetadata(parsed)]).toEqual(['', null]);
  expect(await decryptAttachment(ciphertext, parsed)).toEqual(file);
});

// A string replaces the whole payload, and an object is laid over the fields of a valid one.
// Several rows sit one step past a limit: 5001, 256 and 209,715,201.
test.each([
  ['no JSON', 'Attachment key payload is malformed'],
  [{ v: 3 }, 'Attachment key payload is malformed'],
  [{ iv: 5 }, 'Attachment key payload is malformed'],
  [{ k: '*' }, 'Attachment key payload is not valid base64'],
  [{ k: 'AAAA' }, 'Attachment key has the wrong length'],
  [{ iv: 'AAAA' }, 'Attachment IV has the wrong length'],
  [{ cap: 'x'.repeat(5001) }, 'Attachment caption is malformed'],
  [{ meta: [] }, 'Attachment metadata is malformed'],
  [{ meta: { ...picture, mime: 'text/plain; charset=utf-8' } }, 'Attachment MIME type'],
  [{ meta: { ...picture, name: 'x'.repeat(256) } }, 'Attachment name is malformed'],
  [{ meta: { ...picture, name: 'two\nlines' } }, 'Attachment name is malformed'],
  [{ meta: { ...picture, name: 'delete\x7f' } }, 'Attachment name is malformed'],
  [{ meta: { ...picture, size: 209_715_201 } }, 'Attachment size is malformed'],
  [{ meta: { ...picture, media: [] } }, 'Attachment render metadata is malformed'],
  [{ meta: { ...picture, replyToMessageId: 0 } }, 'Attachment reply identifier is malformed'],
])('a payload with %j is refused', async (change, message) => {
  // The starting name has exactly 255 characters, the longest allowed, so the row with 256 proves
  // where the border lies.
  const { payload } = await encryptAttachment(file, null, { ...picture, name: 'x'.repeat(255) });
  const text =
    typeof change === 'string' ? change : JSON.stringify({ ...JSON.parse(payload), ...change });
  expect(() => parseAttachmentKeyPayload(text)).toThrow(message);
});

test('a file beyond 200 MiB is refused', async () => {
  // One byte more than 200 × 1,048,576.
  const bytes = new Uint8Array(209_715_201);
  await expect(encryptAttachment(bytes)).rejects.toThrow('Attachment is too large');
});
