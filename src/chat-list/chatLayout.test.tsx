import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { lazy } from 'react';
import { BrowserRouter, Route, Routes } from 'react-router';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { createTestDialog } from '@/testing/conversations';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ChatLayout } from './ChatLayout';

const address = location.href;
afterEach(() => {
  history.replaceState(null, '', address);
  document.documentElement.style.removeProperty('--safe-top');
});

const NeverThere = lazy(() => new Promise<never>(() => undefined));

test('on a phone, a press is answered before the conversation can be drawn, and there is a way back', async () => {
  await page.viewport(390, 780);
  const notch = 40;
  document.documentElement.style.setProperty('--safe-top', `${notch}px`);
  const petra = await registerTestAccount({ displayName: 'Petra Holm' });
  const { id } = await signInNewAccount();
  const dialogId = await createTestDialog(petra.id, id);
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
  const head = page.getByRole('main').getByText('Petra Holm');
  const back = page.getByRole('button', { name: 'Back' });
  for (const leave of [() => back.click(), () => history.back()]) {
    await page.getByRole('link', { name: /Petra Holm/ }).click();
    expect(location.pathname).toBe(`/chat/${dialogId}`);
    await expect.element(head).toBeInViewport();
    expect(back.element().getBoundingClientRect().top).toBeGreaterThanOrEqual(notch);
    await leave();
    await expect.element(head).not.toBeInTheDocument();
  }
});
