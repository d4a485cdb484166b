/*
 * Tests the chat layout in a real browser, with the router working on the page's own address.
 * openList signs in, lets the test make its conversations, and only then draws the layout at
 * /chat, so that the first list already holds them. One test checks on a wide window that rows
 * keep their order under a pointer, the other on a narrow one that a press is answered at once.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { lazy } from 'react';
import { BrowserRouter, Route, Routes } from 'react-router';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { showInDialogList } from '@/messaging/dialogs/dialogNews';
import { createTestChannel, createTestDialog } from '@/testing/conversations';
import { testMessage } from '@/testing/messages';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ChatLayout } from './ChatLayout';

/**
 * Taken before a test puts /chat in its place, so that afterEach can give the page its own address
 * back.
 */
const address = location.href;
afterEach(() => {
  history.replaceState(null, '', address);
  document.documentElement.style.removeProperty('--safe-top');
});

/**
 * Its import never settles, so the conversation's route stays suspended for the whole test, and
 * what is seen after a press can only be the opening screen.
 */
const NeverThere = lazy(() => new Promise<never>(() => undefined));

/** Gives what `prepare` has made for the new account. */
async function openList<Made>(prepare: (userId: number) => Promise<Made>): Promise<Made> {
  const { id } = await signInNewAccount();
  const made = await prepare(id);
  // The list of the test before.
  queryClient.clear();
  await controlServer({ actAs: id });
  history.replaceState(null, '', '/chat');
  await render(
    <QueryClientProvider client={queryClient}>
      <BrowserRouter>
        <Routes>
          <Route element={<ChatLayout />}>
            <Route path="/chat" element={<p>Nothing is open</p>} />
            <Route path="/chat/:dialogId" element={<NeverThere />} />
          </Route>
        </Routes>
      </BrowserRouter>
    </QueryClientProvider>,
  );
  return made;
}

test('no message moves the rows while a pointer is on its way to one of them', async () => {
  await page.viewport(1280, 800);
  const petra = await registerTestAccount();
  const [sport] = await openList(async (me) => [
    await createTestChannel([petra.id, me], 'Sport'),
    await createTestChannel([petra.id, me], 'News'),
  ]);
  const names = () =>
    [...document.querySelectorAll('.inbox-rows .row-name')].map(({ textContent }) => textContent);
  // The channel that was made last stands first.
  const before = ['News', 'Sport'];
  await expect.poll(names).toEqual(before);

  await page.getByRole('link', { name: /News/ }).hover();
  // Far in the future, so the message is newer than both channels and would lift Sport to the top
  // at once if nothing held the rows.
  const createdAt = '2099-01-01T10:00:00.000Z';
  showInDialogList(testMessage({ id: 99, dialogId: sport, content: 'Two to one', createdAt }));
  await expect.element(page.getByText('Two to one')).toBeVisible();
  // The text has arrived while the order is still the old one. Only after this check may the test
  // wait for the rows to change places.
  expect(names()).toEqual(before);
  await expect.poll(names).toEqual(before.toReversed());
});

test('on a phone, a press is answered before the conversation can be drawn, and there is a way back', async () => {
  await page.viewport(390, 780);
  const notch = 40;
  document.documentElement.style.setProperty('--safe-top', `${notch}px`);
  const petra = await registerTestAccount({ displayName: 'Petra Holm' });
  const dialogId = await openList((me) => createTestDialog(petra.id, me));
  const head = page.getByRole('main').getByText('Petra Holm');
  const back = page.getByRole('button', { name: 'Back' });
  // Both ways back run on the same page: the button goes through leave, history.back() through the
  // popstate listener of the layout.
  for (const leave of [() => back.click(), () => history.back()]) {
    await page.getByRole('link', { name: /Petra Holm/ }).click();
    // Read without waiting: the address changes with the press, though the route cannot be drawn.
    expect(location.pathname).toBe(`/chat/${dialogId}`);
    await expect.element(head).toBeInViewport();
    expect(back.element().getBoundingClientRect().top).toBeGreaterThanOrEqual(notch);
    await leave();
    await expect.element(head).not.toBeInTheDocument();
  }
});
