/*
 * Renders the admin panel in the narrowest layout with doubled letters and checks in several
 * states that nothing is cut off. The real style sheet is loaded, as without it there would be no
 * layout to measure.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { toCurrentUser } from '@/contract/users';
import { useAuthStore } from '@/session/authStore';
import { findCutOff } from '@/testing/findCutOff';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { AdminPanel } from './AdminPanel';

test('long names and large letters find room on the narrowest phone', async () => {
  // Hard to lay out on purpose: a character that turns the direction of the text, a tag that must
  // stay plain text, and 80 wide letters without a space to break at.
  const displayName = `\u202e<b>${'W'.repeat(80)}`;
  enterFreshWorld();
  const owner = await registerTestAccount({ platformRole: 'owner' });
  await registerTestAccount({ username: 'm'.repeat(30), displayName });
  await registerTestAccount({ username: 'ali', platformRole: 'admin' });
  await controlServer({ actAs: owner.id });
  useAuthStore.getState().setAuthenticated(toCurrentUser(owner));
  const root = document.documentElement;
  const { innerWidth, innerHeight } = window;
  await page.viewport(320, 700);
  // Sizes given in rem double while the width stays at 320 pixels.
  root.style.fontSize = '200%';
  try {
    await render(
      <QueryClientProvider client={queryClient}>
        <div style={{ container: 'settings / inline-size' }}>
          <AdminPanel />
        </div>
      </QueryClientProvider>,
    );
    await page.getByRole('button', { name: /^\u202e<b>W/ }).click();
    // Opens the confirmation form too, so that it is measured along with the member's record.
    await page.getByRole('button', { name: 'Ban member' }).click();
    expect(findCutOff()).toEqual([]);
    for (const [tab, shown] of [
      ['Roles', 'View members for ali'],
      ['Osmire AI Pro', 'Osmire AI Pro access for ali'],
    ] as const) {
      await page.getByRole('tab', { name: tab }).click();
      // Waits for the loaded list; otherwise a spinner might be measured in its place.
      await expect.element(page.getByRole('switch', { name: shown })).toBeVisible();
      expect(findCutOff()).toEqual([]);
    }
  } finally {
    // In finally, because page and window outlive this test and a failure must not leave them
    // changed.
    root.style.fontSize = '';
    await page.viewport(innerWidth, innerHeight);
  }
});
