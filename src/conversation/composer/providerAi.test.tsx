import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { AdminPermission } from '@/contract/admin';
import type { ChatMessage } from '@/contract/messages';
import { toCurrentUser } from '@/contract/users';
import { useMessageSelectionStore } from '@/conversation/row/messageSelectionStore';
import { setAppSecret } from '@/crypto/vault/appSecrets';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { useMessageStore } from '@/messaging/store/messageStore';
import { createDirect } from '@/testing/conversations';
import { connect, notices, part, signIn } from '@/testing/device';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { actAs, equip, type Person, registerPerson, registerTestAccount } from '@/testing/people';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { ChatComposer } from './ChatComposer';

vi.mock('@/lib/buildSettings', async (original) => {
  const settings = await original<typeof import('@/lib/buildSettings')>();
  return { ...settings, aiBuildFlags: { ...settings.aiBuildFlags, legacyDirectProviderAi: true } };
});

const PROVIDER = 'https://ai.example.org';

let ada: Person;
let bea: Person;
let target: SendTarget;
let asked: string[][];
let answer: () => Promise<string>;

/** Ada is staff, and has set up a provider. */
async function meet(permission: AdminPermission, settings: object = {}): Promise<void> {
  const account = await registerTestAccount({
    platformRole: 'admin',
    staffPermissions: [permission],
  });
  ada = { username: account.username, ...(await equip(account.id)) };
  bea = await registerPerson();
  target = await createDirect(ada, bea);
  await actAs(ada);
  signIn(toCurrentUser(account));
  await connect();
  localStorage.setItem(
    `osmire.ai.config.${ada.userId}`,
    JSON.stringify({ baseUrl: PROVIDER, protocol: 'openai', ...settings }),
  );
  await setAppSecret(ada.userId, 'osmire-ai.api-key', 'secret');
}

beforeEach(() => {
  useChatUiStore.setState(useChatUiStore.getInitialState());
  notices.length = 0;
  setNoticeDisplay(({ title }) => notices.push(title));
  asked = [];
  answer = async () => 'At nine.';
  const { fetch } = window;
  vi.spyOn(window, 'fetch').mockImplementation(async (input, init) => {
    if (!String(input).startsWith(PROVIDER)) return fetch(input, init);
    const { messages } = JSON.parse(String(init?.body)) as { messages: { content: string }[] };
    asked.push(messages.slice(1).map(({ content }) => content));
    return Response.json({ choices: [{ message: { content: await answer() } }] });
  });
});
afterEach(async () => {
  vi.restoreAllMocks();
  await part();
});

const field = page.getByRole('textbox', { name: 'Message', exact: true });
const items = () => useMessageStore.getState().byDialog[target.dialogId]?.items ?? [];

const show = (messages: ChatMessage[]) => {
  const nothingMore = { hasMore: false, nextBeforeId: null };
  useMessageStore.getState().setInitial(target.dialogId, { messages, ...nothingMore });
  return render(
    <QueryClientProvider client={queryClient}>
      <ChatComposer {...target} allowAiAutoAnswer />
    </QueryClientProvider>,
  );
};

async function fromBea(text: string): Promise<ChatMessage> {
  const message = await deliver(target.dialogId, bea, ada, await writeMessage(bea, ada, text));
  await actAs(ada);
  return message;
}

const arrive = (message: ChatMessage) =>
  useMessageStore.getState().upsertIncoming(target.dialogId, message);

test('a prompt is answered from the chosen messages alone, and is never sent to the other person', async () => {
  await meet('ai.use');
  const read = {
    ...(await fromBea('Shall we meet at nine?')),
    _plaintext: 'Shall we meet at nine?',
  };
  const unread = await fromBea('never opened');
  await show([read, unread]);
  const { start, toggle } = useMessageSelectionStore.getState();
  start(unread.id);
  toggle(read.id);
  let finish = () => {};
  answer = () =>
    new Promise((resolve) => {
      finish = () => resolve('At nine.');
    });
  await userEvent.type(field, '@ai when?{Control>}{Enter}{/Control}');
  await expect.element(field).toBeDisabled();
  await expect.poll(() => asked).toEqual([['Shall we meet at nine?', 'when?']]);
  finish();
  await expect.element(field).toHaveValue('At nine.');
  expect(document.activeElement).toBe(field.element());
  expect(useMessageSelectionStore.getState().active).toBe(false);
  expect(useChatUiStore.getState().getDraft(target.dialogId)).toBe('At nine.');
  expect(items()).toHaveLength(2);
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(field).toHaveValue('@ai when?');
});

test('after a failure the prompt is still there, and one can go on writing', async () => {
  await meet('ai.use');
  answer = async () => ' ';
  await show([]);
  await userEvent.type(field, '@ai when?{Control>}{Enter}{/Control}');
  await expect.poll(() => notices).toEqual(['The AI provider returned an empty response.']);
  await userEvent.keyboard(' Today?');
  await expect.element(field).toHaveValue('@ai when? Today?');
});

test('without the permission nobody is asked, and the text stays', async () => {
  await meet('members.view');
  await show([]);
  await userEvent.type(field, '@ai when?{Control>}{Enter}{/Control}');
  await expect.poll(() => notices).toContain('Osmire AI access is not enabled');
  await expect.element(field).toHaveValue('@ai when?');
  expect(asked).toEqual([]);
});

test('what arrives is answered in the message field, where nobody is writing', async () => {
  await meet('ai.use', { autoAnswer: true });
  const before = await fromBea('from before');
  const [first, second] = [await fromBea('Shall we meet?'), await fromBea('Hello?')];
  await show([before]);
  // Its code arrives late.
  await vi.dynamicImportSettled();
  arrive(first);
  await expect.element(field).toHaveValue('At nine.');
  expect(asked).toEqual([['Shall we meet?', expect.stringContaining('Draft a concise')]]);
  arrive(second);
  await expect.poll(() => asked).toHaveLength(2);
  expect(notices.filter((title) => title === 'Osmire AI drafted a reply')).toHaveLength(1);
  expect(items()).toHaveLength(3);
});

test('an answer is sent by itself where the person wants that, but not after they have left', async () => {
  await meet('ai.use', { autoAnswer: true, autoSend: true });
  const first = await fromBea('Shall we meet?');
  const { unmount } = await show([]);
  await vi.dynamicImportSettled();
  arrive(first);
  await expect.poll(() => notices).toContain('Osmire AI sent an automatic reply');
  expect(items().map(({ senderId }) => senderId)).toEqual([bea.userId, ada.userId]);
  let finish = () => {};
  answer = () =>
    new Promise((resolve) => {
      finish = () => resolve('Hello!');
    });
  arrive({ ...first, id: first.id + 1000, operationId: 'another', _plaintext: 'Hello?' });
  await expect.poll(() => asked).toHaveLength(2);
  await unmount();
  finish();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(items().filter(({ senderId }) => senderId === ada.userId)).toHaveLength(1);
});
