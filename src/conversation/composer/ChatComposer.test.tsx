import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { ChatMessage } from '@/contract/messages';
import type { CurrentUser } from '@/contract/users';
import { deleteMessageRest, editMessageRest, getMessages } from '@/messaging/api/messages';
import { dropCachedTexts } from '@/messaging/decrypt/plaintextCache';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { bindDraftAccount } from '@/messaging/drafts/composerDrafts';
import { loadLeavingTexts } from '@/messaging/drafts/draftRecords';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { sendTextMessage } from '@/messaging/send/sendText';
import { useConnectionStatusStore } from '@/messaging/store/connectionStatusStore';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { createChannel, createDirect, createGroup } from '@/testing/conversations';
import { meetPeople, notices, part } from '@/testing/device';
import { testMessage } from '@/testing/messages';
import { holdRequests } from '@/testing/network';
import { openOtherTab } from '@/testing/otherTab';
import type { Person } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ChatComposer } from './ChatComposer';

let ada: Person;
let bea: Person;

beforeEach(async () => {
  [ada, bea] = await meetPeople();
  useChatUiStore.setState(useChatUiStore.getInitialState());
});
afterEach(part);

const field = page.getByRole('textbox', { name: 'Message', exact: true });
const editField = page.getByRole('textbox', { name: 'Edit message' });
const draftOf = ({ dialogId }: SendTarget) => useChatUiStore.getState().getDraft(dialogId);
const itemsOf = ({ dialogId }: SendTarget) => useMessageStore.getState().byDialog[dialogId]?.items;

const show = (target: SendTarget) =>
  render(
    <QueryClientProvider client={queryClient}>
      <ChatComposer {...target} />
    </QueryClientProvider>,
  );

const refuseKeys = () =>
  controlServer({
    fault: { path: '/api/e2ee/prekeys/bundle', kind: 'refuse', status: 400, times: 50 },
  });

test('Enter sends no half a name while the members of a group are on their way', async () => {
  const target = await createGroup(ada, bea);
  const release = holdRequests(`/api/chat/groups/${target.dialogId}/members`);
  useChatPrefsStore.getState().setEnterSends(true);
  await show(target);
  const name = bea.username.slice(0, -1);
  await userEvent.type(field, `@${name}{Enter}`);
  await expect.element(field).toHaveValue(`@${name}`);
  release();
  await expect.element(page.getByRole('option', { name: new RegExp(bea.username) })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue(`@${bea.username} `);
  useChatPrefsStore.getState().setEnterSends(false);
});

test('a text that is too long loses nothing; nothing more goes in', async () => {
  const target = await createChannel(ada, bea);
  useChatUiStore.getState().setDraft(target.dialogId, 'a'.repeat(5001));
  await show(target);
  await userEvent.type(field, 'b');
  await expect.element(field).toHaveValue('a'.repeat(5001));
  await userEvent.keyboard('{Backspace}');
  await expect.element(field).toHaveValue('a'.repeat(5000));
  await userEvent.keyboard('{Control>}ab{/Control}');
  expect(notices.at(-1)).toContain('Message is too long to add formatting');
});

test('texts that cannot be sent come back in order, and the answered message with a single one', async () => {
  const target = await createDirect(ada, bea);
  await show(target);
  await refuseKeys();
  const answered = testMessage({ id: 5, dialogId: target.dialogId });
  useChatUiStore.getState().setReplyTarget(answered);
  await userEvent.type(field, 'one');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(field).toHaveValue('one');
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(useChatUiStore.getState().replyTarget).toBe(answered);

  const release = holdRequests('/api/e2ee/prekeys/bundle');
  for (const next of ['two', 'three']) {
    await userEvent.keyboard('{Control>}{Enter}{/Control}');
    await expect.element(field).toHaveValue('');
    await userEvent.keyboard(next);
  }
  release();
  await expect.element(field).toHaveValue('one\ntwo\nthree');
  expect(draftOf(target)).toBe('one\ntwo\nthree');
});

test('an answer quotes no words that have been deleted meanwhile', async () => {
  const target = await createChannel(ada, bea);
  const { dialogId } = target;
  const answered = testMessage({ id: 5, dialogId, content: 'The **old** plan' });
  useChatUiStore.getState().setReplyTarget(answered);
  await show(target);
  await expect.element(page.getByText('The old plan')).toBeVisible();
  const entry = { hasMore: false, nextBeforeId: null, loaded: true, syncedAt: Date.now() };
  const items = [{ ...answered, isDeleted: true }];
  useMessageStore.getState().hydrateCache({ [dialogId]: { ...entry, items } });
  await expect.element(page.getByText('Deleted message')).toBeVisible();
});

test('what comes back while a message is edited waits in the draft', async () => {
  const target = await createDirect(ada, bea);
  const { dialogId } = target;
  await show(target);
  await refuseKeys();
  await userEvent.type(field, 'not sent');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  useChatUiStore.getState().setEditTarget(testMessage({ id: 5, dialogId, content: 'old words' }));
  await expect.element(editField).toHaveValue('old words');
  await expect.element(page.getByRole('alert')).toBeVisible();
  await userEvent.type(editField, '!');
  await expect.element(editField).toHaveValue('old words!');
  expect(draftOf(target)).toBe('not sent');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(field).toHaveValue('not sent');
});

test('an edit is saved once, and belongs to its own conversation', async () => {
  const target = await createChannel(ada, bea);
  await sendTextMessage({ ...target, text: 'first words' });
  await expect.poll(() => itemsOf(target)?.[0]?.id).toBeGreaterThan(0);
  const { unmount } = await show(target);
  await userEvent.click(field);
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(editField).toHaveValue('first words');
  await userEvent.keyboard(', better{Control>}{Enter}{Enter}{/Control}');
  await expect.element(field).toHaveValue('');
  const { messages } = await getMessages(target.dialogId);
  expect(messages.map(({ content, revision }) => [content, revision])).toEqual([
    ['first words, better', 2],
  ]);
  expect(notices).toEqual([]);

  await userEvent.keyboard('{ArrowUp}');
  await userEvent.keyboard(' still');
  await unmount();
  const other = await show(await createChannel(ada, bea));
  await expect.element(field).toHaveValue('');
  await other.unmount();
  await show(target);
  await expect.element(editField).toHaveValue('first words, better still');
});

test('who writes on while an edit is being saved has begun the next message', async () => {
  const target = await createChannel(ada, bea);
  await sendTextMessage({ ...target, text: 'first words' });
  await expect.poll(() => itemsOf(target)?.[0]?.id).toBeGreaterThan(0);
  await show(target);
  await userEvent.click(field);
  const release = holdRequests('/api/chat/messages/');
  await userEvent.keyboard('{ArrowUp}!{Control>}{Enter}{/Control}ne');
  const { editTarget, setEditTarget } = useChatUiStore.getState();
  setEditTarget(editTarget && { ...editTarget });
  release();
  await expect.element(field).toHaveValue('ne');
  await userEvent.keyboard('xt');
  await expect.element(field).toHaveValue('next');
  expect((await getMessages(target.dialogId)).messages[0]?.content).toBe('first words!');
});

test('an edit that is refused stays in the field, with what was written meanwhile', async () => {
  const target = await createChannel(ada, bea);
  await sendTextMessage({ ...target, text: 'first words' });
  await expect.poll(() => itemsOf(target)?.[0]?.id).toBeGreaterThan(0);
  const [message] = itemsOf(target) as [ChatMessage];
  await show(target);
  await userEvent.click(field);
  const path = `/api/chat/messages/${message.id}`;
  await controlServer({ fault: { path, kind: 'refuse', status: 500, times: 9 } });
  const release = holdRequests(path);
  await userEvent.keyboard('{ArrowUp}!{Control>}{Enter}{/Control}!');
  release();
  await expect.poll(() => notices.join()).toContain('Edit failed');
  await expect.element(editField).toHaveValue('first words!!');
});

test('a message whose text has left the memory is edited in its own words', async () => {
  const target = await createDirect(ada, bea);
  await sendTextMessage({ ...target, text: 'first words' });
  await expect.poll(() => itemsOf(target)?.[0]?.id).toBeGreaterThan(0);
  const [{ _plaintext, ...message }] = itemsOf(target) as [ChatMessage];
  dropCachedTexts([message]);
  await show(target);
  useChatUiStore.getState().setEditTarget(message);
  await expect.element(editField).toHaveValue('first words');
});

async function writeArticle(words: string) {
  await page.getByRole('button', { name: 'Attach' }).click();
  await page.getByRole('button', { name: 'Article' }).click();
  await page.getByRole('button', { name: 'Markdown' }).click();
  await userEvent.fill(page.getByRole('dialog').getByRole('textbox'), words);
}

test('an article that was not published comes back to the field when its conversation is left', async () => {
  const target = await createChannel(ada, bea);
  const { unmount } = await show(target);
  await writeArticle('# Published');
  await page.getByRole('button', { name: 'Publish' }).click();
  await expect.poll(() => notices.at(-1)).toContain('Article published to chat');
  await unmount();
  expect(draftOf(target)).toBe('');
  const { unmount: leave } = await show(target);
  await writeArticle('# Half');
  await leave();
  expect(draftOf(target)).toBe('# Half');
});

test.each([
  ['is sent, and does not come back', ''],
  ['comes back when it cannot be sent', '# Slow'],
])('an article whose conversation is left while it is published %s', async (_, draft) => {
  const target = await createDirect(ada, bea);
  if (draft) await refuseKeys();
  const { unmount } = await show(target);
  const release = holdRequests('/api/e2ee/prekeys/bundle');
  await writeArticle('# Slow');
  await page.getByRole('button', { name: 'Publish' }).click();
  await expect.poll(() => itemsOf(target)).toHaveLength(1);
  await unmount();
  expect(draftOf(target)).toBe('');
  release();
  await expect.poll(() => itemsOf(target)?.map((item) => item.id > 0)).toEqual(draft ? [] : [true]);
  await expect.poll(() => draftOf(target)).toBe(draft);
});

test('an article that is published without a connection waits in its conversation, as a text does', async () => {
  const target = await createDirect(ada, bea);
  useChatUiStore.getState().setDraft(target.dialogId, 'begun');
  await show(target);
  await writeArticle('# Tunnel');
  const release = holdRequests('/api/e2ee/prekeys/bundle');
  useConnectionStatusStore.getState().setStatus('offline');
  await page.getByRole('button', { name: 'Publish' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(itemsOf(target)).toHaveLength(1);
  release();
  await expect.poll(() => itemsOf(target)?.map((item) => item.id > 0)).toEqual([true]);
  expect(draftOf(target)).toBe('begun');
});

test('an edit waits for whoever answers or edits another message in between, and takes no new words', async () => {
  const target = await createChannel(ada, bea);
  for (const text of ['one', 'two']) await sendTextMessage({ ...target, text });
  await expect.poll(() => itemsOf(target)?.every(({ id }) => id > 0)).toBe(true);
  const { dialogId } = target;
  useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
  const [one, two] = itemsOf(target) as [ChatMessage, ChatMessage];
  const { setEditTarget, setReplyTarget } = useChatUiStore.getState();
  await show(target);
  setEditTarget(one);
  await userEvent.type(editField, ', better');
  setReplyTarget(two);
  await userEvent.type(field, 'an answer');
  await userEvent.keyboard('{Control>}{Enter}{/Control}and more');
  await expect.element(field).toHaveValue('and more');
  setEditTarget(two);
  await userEvent.type(editField, '!');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(field).toHaveValue('and more');
  setEditTarget(one);
  await expect.element(editField).toHaveValue('one, better');
  setReplyTarget(two);
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(editField).toHaveValue('one, better');
});

test('an edit of what was changed on another device is saved when somebody insists, and waits when it was deleted', async () => {
  const target = await createChannel(ada, bea);
  await sendTextMessage({ ...target, text: 'first words' });
  await expect.poll(() => itemsOf(target)?.[0]?.id).toBeGreaterThan(0);
  const { id = 0 } = itemsOf(target)?.[0] ?? {};
  await show(target);
  await userEvent.click(field);
  await userEvent.keyboard('{ArrowUp}, mine');
  await editMessageRest(id, { content: 'theirs', expectedRevision: 1 });
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.poll(() => notices.at(-1)).toContain('It was changed on another device');
  await expect.element(editField).toHaveValue('first words, mine');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(field).toHaveValue('');
  expect((await getMessages(target.dialogId)).messages[0]?.content).toBe('first words, mine');

  await userEvent.keyboard('{ArrowUp}, again');
  await controlServer({
    fault: { path: `/api/chat/messages/${id}`, method: 'PATCH', kind: 'lose-answer', times: 1 },
  });
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(field).toHaveValue('');
  expect(notices).toHaveLength(1);

  await userEvent.keyboard('{ArrowUp}, at last');
  await deleteMessageRest(id);
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(field).toHaveValue('first words, mine, again, at last');
});

test('the next edit of a message outlasts the answer to the one before', async () => {
  const target = await createChannel(ada, bea);
  await sendTextMessage({ ...target, text: 'first words' });
  await expect.poll(() => itemsOf(target)?.[0]?.id).toBeGreaterThan(0);
  const [message] = itemsOf(target) ?? [];
  await show(target);
  await userEvent.click(field);
  await userEvent.keyboard('{ArrowUp}, mine');
  const release = holdRequests(`/api/chat/messages/${message?.id}`);
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  const saved = { content: 'first words, mine', _plaintext: undefined, revision: 2 };
  useMessageStore
    .getState()
    .upsertIncoming(target.dialogId, { ...message, ...saved } as ChatMessage);
  await expect.element(field).toHaveValue('');
  await userEvent.keyboard('{ArrowUp}, again');
  release();
  await expect.element(page.getByRole('button', { name: 'Save edit' })).toBeEnabled();
  await expect.element(editField).toHaveValue('first words, mine, again');
});

test('undoing leads to no text of an earlier message', async () => {
  const target = await createChannel(ada, bea);
  await show(target);
  await userEvent.type(field, 'sent');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(field).toHaveValue('');
  const seen = new Set<string>();
  const press = async (keys: string) => {
    await userEvent.keyboard(keys);
    seen.add((field.element() as HTMLTextAreaElement).value);
  };
  for (let times = 0; times < 3; times += 1) await press('{Control>}z{/Control}');
  for (let times = 0; times < 3; times += 1) await press('{Control>}{Shift>}z{/Shift}{/Control}');
  await press('next');
  await press('{Control>}a{/Control}{Delete}');
  for (let times = 0; times < 5; times += 1) await press('{Control>}z{/Control}');
  expect([...seen].filter((text) => !'next'.startsWith(text))).toEqual([]);
});

test.each([
  ['goes on', () => undefined, 'first words, bett', 'a draft'],
  [
    'leaves its words in the field when the message was changed elsewhere',
    (id: number) => editMessageRest(id, { content: 'others', expectedRevision: 1 }),
    '',
    'first words, bett\na draft',
  ],
  [
    'is over when its words had been saved',
    (id: number) => editMessageRest(id, { content: 'first words, bett', expectedRevision: 1 }),
    '',
    'a draft',
  ],
])('an edit whose page was closed %s', async (_, meanwhile, inEdit, inDraft) => {
  const target = await createChannel(ada, bea);
  await sendTextMessage({ ...target, text: 'first words' });
  await expect.poll(() => itemsOf(target)?.[0]?.id).toBeGreaterThan(0);
  const [message] = itemsOf(target) as [ChatMessage];
  const tab = openOtherTab();
  const device = await tab.load<typeof import('@/testing/device')>('/src/testing/device.ts');
  const edits = await tab.load<typeof import('@/messaging/drafts/unsavedEdits')>(
    '/src/messaging/drafts/unsavedEdits.ts',
  );
  await tab.load('/src/app/features.ts');
  device.signIn({ id: ada.userId, username: ada.username } as CurrentUser);
  edits.keepUnsavedWords(message, 'first words, bett');
  await new Promise((resolve) => setTimeout(resolve, 600));
  tab.close();
  await meanwhile(message.id);
  bindDraftAccount(ada.userId, () => undefined);
  const { dialogId } = target;
  useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
  useChatUiStore.getState().setDraft(dialogId, 'a draft');
  await show(target);
  if (inEdit !== '') {
    await expect.element(editField).toHaveValue(inEdit);
    await page.getByRole('button', { name: 'Cancel' }).click();
  }
  await expect.element(field).toHaveValue(inDraft);
  await expect.poll(() => loadLeavingTexts(ada.userId)).toEqual([]);
});

test('the arrow leads to the last own words that are still there', async () => {
  const target = await createChannel(ada, bea);
  const { dialogId } = target;
  const own = { dialogId, senderId: ada.userId };
  const payload = '{"v":1,"kind":"chat_board","boardId":"00000000-0000-4000-8000-000000000000"}';
  const items = [
    testMessage({ ...own, id: 11, content: 'these' }),
    testMessage({ ...own, id: 12, content: 'hidden' }),
    testMessage({ ...own, id: 13, isDeleted: true }),
    testMessage({ ...own, id: 14, content: 'Board: Plans', payload }),
    testMessage({ ...own, id: 15, type: 'image', content: 'a caption' }),
    testMessage({ ...own, id: -16, content: 'on its way' }),
    testMessage({ dialogId, id: 17, senderId: bea.userId, content: 'hers' }),
  ];
  useHiddenMessagesStore.getState().hide(12);
  useMessageStore.getState().hydrateCache({
    [dialogId]: { items, hasMore: false, nextBeforeId: null, loaded: true, syncedAt: Date.now() },
  });
  await show(target);
  await userEvent.click(field);
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(editField).toHaveValue('these');
});

test('a text to the assistant stays in the field as long as there is none', async () => {
  const target = await createChannel(ada, bea);
  await show(target);
  await userEvent.type(field, '@osmire what did I miss?');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.poll(() => notices.at(-1)).toContain('The assistant is not available yet');
  await expect.element(field).toHaveValue('@osmire what did I miss?');
  expect((await getMessages(target.dialogId)).messages).toEqual([]);
});

test('cells of a spreadsheet are pasted as text, and files are not taken for their names', async () => {
  await show(await createChannel(ada, bea));
  const paste = (types: readonly string[]) => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['x'], 'picture.png', { type: 'image/png' }));
    for (const type of types) clipboardData.setData(type, '1\t2');
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    return field.element().dispatchEvent(event) ? 'text' : 'files';
  };
  expect(paste(['text/plain', 'text/html'])).toBe('text');
  expect(paste(['text/plain'])).toBe('files');
  expect(paste([])).toBe('files');
});

test('after a file was sent the next words go into the field, unless that would open a keyboard', async () => {
  const target = await createDirect(ada, bea);
  await show(target);
  const attach = page.getByRole('button', { name: 'Attach' });
  const preview = page.getByRole('dialog', { name: 'Preview before sending' });
  const open = async () => {
    (attach.element() as HTMLElement).focus();
    useChatUiStore.getState().setPendingMediaFiles([new File(['x'], 'plan.txt')]);
    await expect.element(preview).toHaveFocus();
  };
  const send = () => preview.getByRole('button', { name: 'Send 1' }).click();

  await open();
  await userEvent.keyboard('{Escape}');
  await expect.element(attach).toHaveFocus();

  await open();
  await send();
  await expect.element(field).toHaveFocus();

  const search = document.body.appendChild(document.createElement('input'));
  const path = `/api/chat/dialogs/${target.dialogId}/upload`;
  await controlServer({ fault: { path, times: 1, kind: 'delay', ms: 500 } });
  await open();
  await send();
  search.focus();
  await expect.element(preview).not.toBeInTheDocument();
  expect(document.activeElement).toBe(search);
  search.remove();

  const matchMedia = vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: false } as never);
  await open();
  await send();
  await expect.element(attach).toHaveFocus();
  matchMedia.mockRestore();
});
