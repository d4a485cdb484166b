/*
 * Runs the forward dialog in a real browser page against a test server, from the click on a
 * conversation to the notice that follows. Every test fills the query cache with conversations
 * first, because the dialog is expected to list them from there. The tests cover order and origin
 * of forwarded messages, a refused request for missing keys, and a dialog closed while sending is
 * still under way. They share the two people, the cache and the list of notices, so a test that
 * compares notices exactly depends on what ran before it.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter, useLocation } from 'react-router';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { readScrollPlace, saveScrollPlace } from '@/conversation/list/scrollPlaces';
import { encodePrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { getDialogs } from '@/messaging/api/dialogs';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { useMessageStore } from '@/messaging/store/messageStore';
import { createTestChannel, createTestDialog } from '@/testing/conversations';
import { meetPeople, notices, part } from '@/testing/device';
import { testMessage } from '@/testing/messages';
import { holdRequests } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ForwardDialog } from './ForwardDialog';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  [ada, bea] = await meetPeople();
});
afterAll(part);

test('messages go on in their order, with the origin that was sealed with them', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  await createTestChannel([bea.userId, ada.userId], 'Only read');
  await createTestChannel([ada.userId], 'Own news');
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());

  // The sealed origin and the field beside it differ on purpose, id 5 against id 6, so the result
  // shows which of them was read.
  const forwardedFrom = { id: 5, senderUsername: 'the true author' };
  const second = testMessage({
    id: 9,
    e2eeEncrypted: true,
    _plaintext: encodePrivateTextPayload({ body: 'second', forwardedFrom }),
    forwardedFrom: { id: 6, senderUsername: 'whom the server names' },
  });
  // Handed over in the wrong order, 9 before 8: sorting by id has to put 'first' in front.
  const items = [
    { message: second, text: 'second' },
    { message: testMessage({ id: 8 }), text: 'first' },
  ];
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ForwardDialog open onClose={() => undefined} items={items} />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  // Waiting for a row that must appear comes first. Otherwise the next check could pass merely
  // because nothing had been drawn yet.
  await expect.element(page.getByRole('button', { name: 'Own news' })).toBeVisible();
  // Somebody who only reads a channel could not post it there.
  expect(page.getByRole('button', { name: 'Only read' }).elements()).toEqual([]);
  // What arrives meanwhile does not move the rows under the finger.
  const names = () =>
    page
      .getByRole('dialog')
      .getByRole('button')
      .elements()
      .map((row) => row.textContent);
  const before = names();
  // Turning the cached list round stands for news that changes the order of conversations while
  // the dialog is open.
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) => dialogs?.toReversed());
  expect(names()).toEqual(before);

  // A place has to be stored beforehand, or finding null at the end would not prove that
  // forwarding cleared it.
  saveScrollPlace(ada.userId, dialogId, { id: '3', offset: 20 });
  await page.getByRole('button', { name: bea.username }).click();
  await expect.poll(() => notices).toEqual([`Forwarded 2 messages to ${bea.username}: undefined`]);
  // The messages are read from the store and opened with displayResult, so the origin compared
  // below is the one inside the private payload.
  const sent = useMessageStore.getState().byDialog[dialogId]?.items.map((message) => {
    const { text, privatePayload } = displayResult(message, message._plaintext ?? '', 'ok');
    return [text, privatePayload?.forwardedFrom];
  });
  // Message 8 has no earlier origin, so it is named itself, with its own id and sender. Message 9
  // keeps the origin it already carried.
  expect(sent).toEqual([
    ['first', { id: 8, senderUsername: 'ada' }],
    ['second', forwardedFrom],
  ]);
  // They come last, and the conversation opens there.
  expect(readScrollPlace(ada.userId, dialogId)).toBeNull();
});

test('whom the list does not know yet has not failed to set up encryption', async () => {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const dialogs = (await getDialogs()).filter((dialog) => dialog.dialogId === dialogId);
  // Without this key sendTargetOf cannot answer from the list and has to ask for the details of
  // the conversation.
  for (const { participant } of dialogs) if (participant) participant.publicKey = null;
  queryClient.setQueryData(queryKeys.dialogs, dialogs);
  const path = `/api/chat/dialogs/${dialogId}`;
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <ForwardDialog
          open
          onClose={() => undefined}
          items={[{ message: testMessage({ id: 8 }), text: 'hello' }]}
        />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  // Only one request is refused. The first click therefore fails while looking for the keys, and
  // the second finds the server answering again.
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 400 } });
  // Earlier tests leave notices behind, and the comparison below expects exactly one.
  notices.length = 0;
  await page.getByRole('button', { name: bea.username }).click();
  await expect.poll(() => notices).toEqual([expect.stringContaining('Message not delivered')]);
  // The same row is pressed again, so a failure must leave the dialog open and usable.
  await page.getByRole('button', { name: bea.username }).click();
  await expect.poll(() => notices.at(-1)).toContain(`Forwarded to ${bea.username}`);
});

/**
 * Makes the current route readable on the page; an output element has the role status, by which
 * the last check finds it.
 */
const Place = () => <output>{useLocation().pathname}</output>;

test('whoever closes the dialog before a slow line has taken the message stays where they write', async () => {
  // Without a session yet, so that their keys are asked for.
  const cleo = await registerPerson();
  await actAs(ada);
  await createTestDialog(ada.userId, cleo.userId);
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  const items = [{ message: testMessage({ id: 8 }), text: 'slow' }];
  const show = (open: boolean) => (
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/chat/7']}>
        <Place />
        <ForwardDialog open={open} onClose={() => undefined} items={items} />
      </MemoryRouter>
    </QueryClientProvider>
  );
  const { rerender } = await render(show(true));
  // Held only after the first render, so that what stalls is the request for keys that the click
  // sets off.
  const release = holdRequests('/api/e2ee');
  await page.getByRole('button', { name: cleo.username }).click();
  await rerender(show(false));
  // The dialog must be gone before the requests are let through, or sending could finish while it
  // is still open.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  release();
  await expect.poll(() => notices.at(-1)).toContain(`Forwarded to ${cleo.username}`);
  // The message was delivered, yet the route is still the one from initialEntries: success after
  // closing does not navigate.
  await expect.element(page.getByRole('status')).toHaveTextContent('/chat/7');
});
