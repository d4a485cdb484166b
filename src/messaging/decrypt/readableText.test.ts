/*
 * Checks what people and AI get to read of a message, as opposed to the raw decrypted text, which
 * can also carry reply data, tokens and file keys. Most cases hand the text over in `_plaintext`,
 * and one takes it from the cache, because `readableText` decrypts nothing itself. The AI cases
 * run the same message through `readableForAi` and the advisor's reader, which must agree. Hidden
 * messages live in a shared store, so the last test clears it before going on.
 */
import { expect, test } from 'vitest';
import type { ChatMessage } from '@/contract/messages';
import { encryptAttachment } from '@/crypto/protocol/envelopes/attachment';
import {
  encodePrivateControlPayload,
  encodePrivateTextPayload,
} from '@/crypto/protocol/privatePayload';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { testMessage } from '@/testing/messages';
import { signInNewAccount } from '@/testing/people';
import { readMessageForAdvisor } from './advisorReader';
import { rememberPlaintext } from './plaintextCache';
import { readableForAi, readableText } from './readableText';

const sealed = (fields: Partial<ChatMessage>) =>
  readableText(testMessage({ content: 'cipher', e2eeEncrypted: true, ...fields }));

test('people read the body of a message, never what travels with it', async () => {
  const body = encodePrivateTextPayload({ body: 'hello', replyToMessageId: 3, payload: '{"a":1}' });
  const token = encodePrivateControlPayload({ kind: 'delivery-token', token: 'A'.repeat(44) });
  expect(sealed({ _plaintext: body })).toBe('hello');
  expect(sealed({ _plaintext: token })).toBe('');
  // Marked as a private payload but without a body, so nothing is shown; the unmarked text on the
  // next line is shown as it stands.
  expect(sealed({ _plaintext: 'OMP1:{}' })).toBe('');
  expect(sealed({ _plaintext: 'from an older version' })).toBe('from an older version');
  expect(sealed({ _plaintext: 'x'.repeat(1_000_000) })).toHaveLength(20_000);
  expect(sealed({})).toBe('');
  expect(sealed({ _plaintext: body, isDeleted: true })).toBe('');
  // The prefix means something only in encrypted messages; in a plain one it is just what somebody
  // typed.
  expect(readableText(testMessage({ content: 'OMP1: is a funny word' }))).toBe(
    'OMP1: is a funny word',
  );
  // Without `_plaintext`, the text has to be found through the cache.
  const cached = testMessage({ id: 12, content: 'cipher', e2eeEncrypted: true });
  rememberPlaintext(cached, body);
  expect(readableText(cached)).toBe('hello');
});

test('an attachment reads as its caption and file name', async () => {
  const file = { mime: 'image/png', name: 'cat.png', size: 2 };
  const { payload } = await encryptAttachment(new Uint8Array(2), 'my cat', file);
  const { payload: bare } = await encryptAttachment(new Uint8Array(2));
  const type = 'image';
  expect(sealed({ type, _plaintext: payload })).toBe('my cat\ncat.png');
  expect(sealed({ type, _plaintext: bare })).toBe('');
  // No payload can be parsed here, so the caption and file name on the message itself stand in, as
  // before sealing or reading.
  expect(sealed({ type, _captionPlain: 'my cat', fileName: 'cat.png', content: '' })).toBe(
    'my cat\ncat.png',
  );
  expect(readableText(testMessage({ type, content: '', fileName: 'cat.png' }))).toBe('cat.png');
  // `nameForPeople` leaves such a name out, so the caption stands alone without an empty second
  // line.
  const fileName = 'photo_1798860799668-edited.jpg';
  expect(readableText(testMessage({ type, content: 'my cat', fileName }))).toBe('my cat');
});

test('AI reads what its person sees, without pressing a spoiler', async () => {
  const me = (await signInNewAccount()).id;
  const told = async (message: ChatMessage) => [
    readableForAi(message),
    await readMessageForAdvisor(message, me),
  ];
  const said = testMessage({ id: 7, content: 'It was ||the butler||' });
  expect(await told(said)).toEqual(['It was [Spoiler]', 'It was [Spoiler]']);
  // Hiding goes by id, so 7 must be the id of the message above.
  useHiddenMessagesStore.getState().hide(7);
  expect(await told(said)).toEqual(['', '']);
  useHiddenMessagesStore.getState().clear();

  // The key of a file travels with such words.
  const file = { mime: 'image/png', name: 'b || c.png', size: 2 };
  // Caption and name each hold one pair of bars. Covering spoilers in the raw payload could take
  // them for the two ends of one spoiler and cut out what lies between, so the payload must come
  // back unchanged.
  const { payload } = await encryptAttachment(new Uint8Array(2), '||a', file);
  const photo = testMessage({ type: 'image', content: payload });
  expect(await readMessageForAdvisor(photo, me)).toBe(payload);
});
