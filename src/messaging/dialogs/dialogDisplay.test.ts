/*
 * Checks by table how a conversation is named and pictured, and which line the list shows for its
 * last message.
 */
import { expect, test } from 'vitest';
import type { DialogLastMessage, DialogSummary } from '@/contract/dialogs';
import { dialogPreviewText, getDialogDisplayInfo } from './dialogDisplay';

/**
 * Has both a display name and a saved contact name, to show that the saved one wins.
 */
const ada = {
  id: 3,
  username: 'ada',
  displayName: 'Ada',
  contactName: 'My Ada',
  avatarUrl: 'ada.png',
  publicKey: 'key',
} as DialogSummary['participant'];
/**
 * Names no type, so a case without one counts as direct. The picture 'room.png' must not appear
 * for a peer or for Saved Messages.
 */
const base = { savedMessages: false, participant: null, title: null, avatarUrl: 'room.png' };

test.each([
  [{ participant: ada }, { name: 'My Ada', avatarUrl: 'ada.png', isGroup: false, peerId: 3 }],
  [
    { savedMessages: true, participant: ada },
    { name: 'Osmire Assistant', avatarUrl: null, isGroup: false, peerPublicKey: 'key' },
  ],
  [
    { type: 'group' as const, title: 'Team' },
    { name: 'Team', avatarUrl: 'room.png', isGroup: true },
  ],
  [
    { type: 'channel' as const, title: '' },
    { name: 'Channel', isGroup: true, peerId: null },
  ],
  [{ type: 'group' as const }, { name: 'Group', isGroup: true }],
])('%o is shown as %o', (dialog, shown) => {
  // Compares only the fields that a case lists.
  expect(getDialogDisplayInfo({ ...base, ...dialog })).toMatchObject(shown);
});

test.each([
  // The line runs as its words do, whatever the language of the note.
  [{ type: 'text', content: 'hello' }, '\u200eNot end-to-end · hello'],
  [{ type: 'text', content: '**سلام** Ali' }, '\u200fNot end-to-end · سلام Ali'],
  // Without a letter, nothing speaks against the direction of the note.
  [{ type: 'text', content: '👍 10' }, 'Not end-to-end · 👍 10'],
  [{ type: 'text', content: 'cipher', e2eeEncrypted: true }, 'Encrypted message'],
  [{ type: 'image', content: 'cipher', e2eeEncrypted: true }, '📷 Photo'],
  [{ type: 'call', content: '' }, '📞 Call'],
  [null, 'No messages yet'],
])('a last message %o reads %s in the list', (lastMessage, preview) => {
  // Without a type the conversation is taken as direct, which is why a call reads as 'Call' here.
  const dialog = { savedMessages: false, lastMessage: lastMessage as DialogLastMessage | null };
  expect(dialogPreviewText(dialog)).toBe(preview);
});
