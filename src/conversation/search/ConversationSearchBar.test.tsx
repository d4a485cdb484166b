/*
 * Runs the search bar against a test server, with sealed conversations whose words must be found
 * on the device and a channel where the server searches. The message store is filled first, as an
 * open conversation would have done, and then the bar is rendered and its field filled. Much
 * depends on two wordings: "No results so far" while something could not be searched, and "No
 * results" once everything has been.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sendPageEvent } from '@/lib/pageEvents';
import { getMessage, getMessages } from '@/messaging/api/messages';
import { decryptMessageText } from '@/messaging/decrypt/messageText';
import { editTextMessage } from '@/messaging/send/editText';
import { dialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import {
  addTestMessages,
  createGroup,
  createTestChannel,
  createTestDialog,
} from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { writeMessage } from '@/testing/encryptedMessages';
import { write } from '@/testing/groupMembers';
import { requestLog } from '@/testing/network';
import { actAs, type Person } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ConversationSearchBar } from './ConversationSearchBar';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  [ada, bea] = await meetPeople();
});
afterAll(part);

test('words that this device has never read are found, and read only once', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  // 59 messages with the wanted one written first, so it is not among the three loaded below and
  // the search has to read back through the history.
  const words = ['The lantern is in the shed', ...Array.from({ length: 58 }, (_, n) => `Bag ${n}`)];
  const sealed = [];
  for (const text of words) sealed.push(await writeMessage(bea, ada, text));
  await addTestMessages(dialogId, bea.userId, sealed);
  await actAs(ada);
  useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId, { limit: 3 }));

  const asked = vi.spyOn(globalThis, 'fetch');
  // Counts requests for pages of messages only; the spy still lets every request through.
  const pagesAsked = () =>
    asked.mock.calls.filter(([url]) => String(url).includes('/messages?')).length;
  const search = async (text: string) => {
    const bar = await render(
      <ConversationSearchBar dialogId={dialogId} isEncrypted onClose={() => undefined} />,
    );
    await page.getByRole('searchbox').fill(text);
    return bar;
  };

  // Nobody says that there is nothing before all has been read.
  const path = `/api/chat/dialogs/${dialogId}/messages`;
  await controlServer({ fault: { path, times: 99, kind: 'refuse', status: 503 } });
  const first = await search('lantern');
  await expect.element(page.getByText('No results so far')).toBeVisible();
  // One more request fails on the way, while the connection stays.
  const fault = { path, skip: 1, times: 1, kind: 'refuse', status: 503 } as const;
  // The old fault goes and a new one comes in the same call: the first request passes, the second
  // is refused, and those after it pass again.
  await controlServer({ clear: true, fault });
  // The bar takes this event as the sign to try again. The second refusal has no such event after
  // it, so the search must get over it alone.
  sendPageEvent('osmire:connected');
  await expect.element(page.getByText('1 / 1')).toBeVisible();
  await expect.element(page.getByRole('status', { name: 'Loading' })).not.toBeInTheDocument();
  // The pages read for the search must not end up in the conversation's own list, which still
  // holds its three messages.
  expect(dialogEntry(dialogId).items).toHaveLength(3);
  await page.getByRole('searchbox').fill('rope');
  // Without `exact`, "No results so far" would match too, and the test would pass before all has
  // been read.
  await expect.element(page.getByText('No results', { exact: true })).toBeVisible();
  await first.unmount();

  // Forgets the calls so far but keeps spying. The new bar must find the words without asking for
  // a single page, so what was read outlasts the first bar.
  asked.mockClear();
  await search('lantern');
  await expect.element(page.getByText('1 / 1')).toBeVisible();
  await expect.element(page.getByRole('status', { name: 'Loading' })).not.toBeInTheDocument();
  expect(pagesAsked()).toBe(0);
});

test('the first search finds the words that a message was edited to', async () => {
  const target = await createGroup(bea, ada);
  const { dialogId } = target;
  const content = await write(bea, dialogId, 'The tent is red');
  const [id = 0] = await addTestMessages(dialogId, bea.userId, [{ content, e2eeProtocol: 'OGS1' }]);
  await actAs(ada);
  // Ada's device reads the first wording before the edit, so a search that relied on what it
  // already knows would still find "red" and miss "blue".
  await decryptMessageText(await getMessage(id), ada.userId);
  await actAs(bea);
  await editTextMessage({ ...target, message: await getMessage(id), text: 'The tent is blue' });
  await actAs(ada);
  useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
  await render(<ConversationSearchBar dialogId={dialogId} isEncrypted onClose={() => undefined} />);
  await page.getByRole('searchbox').fill('blue');
  await expect.element(page.getByText('1 / 1')).toBeVisible();
});

test('in a channel, a search that fails has not found nothing', async () => {
  const dialogId = await createTestChannel([ada.userId]);
  await addTestMessages(dialogId, ada.userId, ['The lantern is in the shed']);
  // Here the server does the searching, so its refusal has to show as an unfinished search and not
  // as an empty result.
  await controlServer({ fault: { path: '/api/search', times: 99, kind: 'refuse', status: 400 } });
  await render(
    <ConversationSearchBar dialogId={dialogId} isEncrypted={false} onClose={() => undefined} />,
  );
  await page.getByRole('searchbox').fill('lantern');
  await expect.element(page.getByText('No results so far')).toBeVisible();
  await controlServer({ clear: true });
  sendPageEvent('osmire:connected');
  await expect.element(page.getByText('1 / 1')).toBeVisible();
});

// `isEncrypted` is false although the message is sealed, which is how a wrong word from the server
// would reach the bar.
test('nobody hears what is searched in a private conversation that the server calls a channel', async () => {
  const dialogId = await createTestDialog(bea.userId, ada.userId);
  const message = await writeMessage(bea, ada, 'The lantern is in the shed');
  await addTestMessages(dialogId, bea.userId, [message]);
  await actAs(ada);
  useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
  // Only requests made from the search on are of interest.
  requestLog.length = 0;
  await render(
    <ConversationSearchBar dialogId={dialogId} isEncrypted={false} onClose={() => undefined} />,
  );
  await page.getByRole('searchbox').fill('clinic');
  // Waiting for this text gives the bar time to act on the word before the log is checked; an
  // empty log right after typing would prove nothing.
  await expect.element(page.getByText('No results so far')).toBeVisible();
  expect(requestLog.filter((request) => request.includes('/api/search'))).toEqual([]);
});
