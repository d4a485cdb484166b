/*
 * Checks which message texts gatherUnreadTexts hands over for a summary, and in what form. The
 * helpers build one dialog with id 7 and a message store entry under the same id, so a test states
 * only its messages and the dialog fields that differ. Most cases look at the texts, which come
 * latest first, and others at the signature and at isServerReadable.
 */
import { expect, test } from 'vitest';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { encodePrivateControlPayload } from '@/crypto/protocol/privatePayload';
import { emptyDialogEntry } from '@/messaging/store/messageStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { testMessage } from '@/testing/messages';
import { gatherUnreadTexts, hashText } from './unreadTexts';

const me = 9;
const dialog = (fields: Partial<DialogSummary> = {}) =>
  ({
    dialogId: 7,
    type: 'channel',
    unreadCount: 3,
    createdAt: 'then',
    lastMessage: null,
    ...fields,
  }) as DialogSummary;
/**
 * The key 7 has to match the dialogId above, as the messages are looked up by dialog.
 */
const gather = (items: ChatMessage[], fields?: Partial<DialogSummary>) =>
  gatherUnreadTexts([dialog(fields)], { 7: { ...emptyDialogEntry, items } }, me);
const textsOf = (items: ChatMessage[], fields?: Partial<DialogSummary>) =>
  gather(items, fields).e2eePlaintexts.map(({ text }) => text);

// Fixed results pin the formula down: a changed hash would fail here even if it were consistent
// with itself.
test.each([
  ['abc', '193485963'],
  ['', '5381'],
])('the hash of %j is the same everywhere', (text, hash) => {
  expect(hashText(text)).toBe(hash);
});

// Three are unread, counted from the end: 8 is hidden, -7 is still being sent, 5 is deleted and 4
// is one's own, so none of them takes a place. That leaves 6, 3 and 2, and 1 is too old. “Thanks!”
// comes out as an empty text but still uses up its place.
test('as many messages of others are read as are unread, the latest first', () => {
  const items = [
    testMessage({ id: 1, content: 'read long ago' }),
    testMessage({ id: 2, content: '**two**, and ||who did it||' }),
    testMessage({ id: 3, type: 'image', content: '' }),
    testMessage({ id: 4, senderId: me, content: 'my own' }),
    testMessage({ id: 5, isDeleted: true }),
    testMessage({ id: 6, content: 'Thanks!' }),
    testMessage({ id: -7, content: 'on its way' }),
    testMessage({ id: 8, content: 'deleted for myself' }),
  ];
  useHiddenMessagesStore.getState().hide(8);
  expect(textsOf(items)).toEqual(['', '[photo]', 'two, and [Spoiler]']);
  // The store is shared, so the hidden id would otherwise carry over into later tests.
  useHiddenMessagesStore.getState().clear();
});

test('a number leaves as a whole, to come back in the summary, or not at all', () => {
  const words = 'Call +49 151 2345678';
  const [cut = '', whole] = textsOf([
    testMessage({ id: 1, content: words }),
    testMessage({ id: 2, content: `${'x '.repeat(992)}${words}` }),
  ]);
  expect(whole).toBe(words);
  expect(cut).toMatch(/x Call \[NUMBER\]$/);
});

test('what this device has not decrypted is not sent, and a reaction is no message', () => {
  const sealed = { e2eeEncrypted: true, e2eeProtocol: 'OMR1' } as const;
  const reaction = encodePrivateControlPayload({
    kind: 'reaction',
    targetMessageId: 2,
    emoji: '👍',
    active: true,
    at: 5,
  });
  const items = [
    testMessage({ id: 1, content: 'older' }),
    testMessage({ id: 2, ...sealed, _plaintext: 'Open the door' }),
    testMessage({ id: 3, ...sealed, content: 'sealed' }),
    testMessage({ id: 4, ...sealed, _plaintext: reaction }),
  ];
  // Two are unread. If the reaction counted as a message, 4 and 3 would use up both places and
  // “Open the door” would be lost. Message 3 has no _plaintext and gives no text.
  const fields = { type: 'direct', unreadCount: 2 } as const;
  expect(textsOf(items, fields)).toEqual(['Open the door']);
  expect(gather(items, fields).isServerReadable).toBe(false);
});

test('a text that becomes known asks for another summary, and nothing else does', () => {
  const sealed = testMessage({ id: 2, e2eeEncrypted: true, content: 'x' });
  const { signature } = gather([sealed]);
  // A copy with equal fields must give the same signature, so it cannot depend on object identity.
  expect(gather([{ ...sealed }]).signature).toBe(signature);
  expect(gather([{ ...sealed, _plaintext: 'Hello there' }]).signature).not.toBe(signature);
});
