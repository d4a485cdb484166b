/*
 * Mounts small components in a BrowserRouter and calls `leave` from there, then compares the
 * address with where the person should be. The address is set by pushState before rendering, since
 * the router reads it as it mounts. An exit that is under way shows first in the flag of the
 * transition store and 180 ms later in the path, so the second test looks at both.
 */
import { BrowserRouter, Link } from 'react-router';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { useDmTransitionStore } from './dmTransitionStore';
import { useBackToChats } from './useBackToChats';

let leaveLate = () => {};

function Waiting() {
  const { leave } = useBackToChats();
  return (
    <Link to="/chat/2" onClick={() => (leaveLate = leave)}>
      Elsewhere
    </Link>
  );
}

test('who has gone elsewhere before the server answers stays there', async () => {
  history.pushState(null, '', '/chat/1');
  const screen = await render(<Waiting />, { wrapper: BrowserRouter });
  // Longer than the 180 ms of the exit: a navigation that had been planned would show in the path
  // by then.
  const wait = () => new Promise((resolve) => setTimeout(resolve, 300));
  await page.getByRole('link').click();
  // Kept from the render at /chat/1, while /chat/2 is shown by now: the two differ, so no timer
  // starts.
  leaveLate();
  await wait();
  expect(location.pathname).toBe('/chat/2');
  await page.getByRole('link').click();
  // The function kept by this second click belongs to /chat/2 itself; the unmount resets what
  // counts as shown, so it does not match either.
  await screen.unmount();
  leaveLate();
  await wait();
  expect(location.pathname).toBe('/chat/2');
});

function Screen({ hasUnsaved }: { hasUnsaved: boolean }) {
  const { leave } = useBackToChats();
  return (
    <>
      <button type="button" onClick={leave}>
        Back
      </button>
      <LeaveQuestion hasUnsaved={() => hasUnsaved} description="" />
    </>
  );
}

test('a screen that somebody stays in comes back from the edge', async () => {
  history.pushState(null, '', '/settings/training');
  const screen = await render(<Screen hasUnsaved />, { wrapper: BrowserRouter });
  const back = page.getByRole('button', { name: 'Back' });
  await back.click();
  expect(useDmTransitionStore.getState().isExiting).toBe(true);
  await page.getByRole('button', { name: 'Keep editing' }).click();
  // The question has held the address, which the hook notices right after its attempt to navigate.
  expect(useDmTransitionStore.getState().isExiting).toBe(false);
  expect(location.pathname).toBe('/settings/training');

  await screen.rerender(<Screen hasUnsaved={false} />);
  await back.click();
  await expect.poll(() => location.pathname).toBe('/chat');
});
