/*
 * Tests the settings page as people use it, in a browser and with accounts made for each test that
 * draws it; the choice of a section from an address is tested as a plain function. The page stands
 * in a router that keeps its history in memory, so addresses, redirects and going back can be
 * followed without leaving the test. The store of Simple Mode and the query client are shared by
 * the tests, which is why the mode is reset after each.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter, Route, Routes, useLocation, useNavigate } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { sendPageEvent } from '@/lib/pageEvents';
import { getPreferences } from '@/preferences/preferencesApi';
import { useAuthStore } from '@/session/authStore';
import { signInNewAccount } from '@/testing/people';
import { LazyScreen } from '@/ui/controls/ScreenOnDemand';
import { AiIcon } from '@/ui/icons';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { SettingsPage } from './SettingsPage';
import { sectionFor } from './sections';

// One test switches Simple Mode on, and the next would otherwise start with the other menu.
afterEach(() => useEasyModeStore.getState().setEnabled(false));

/**
 * The order matters: `sectionFor` falls back to the first entry in Simple Mode and to the second
 * outside it, here `simple` and `profile`.
 */
const everybody = ['simple', 'profile', 'ai', 'account'].map((key) => ({ key }));
const staff = [...everybody, { key: 'admin' }];

// Each row has the address, the sections somebody may see, and the key expected without and with
// Simple Mode. `ai-privacy` is a former name and leads to `ai` in both; `admin` is found in the
// list of staff, while everybody else gets the fallback, as with an unknown name or none.
test.each([
  ['ai-privacy', everybody, 'ai', 'ai'],
  ['admin', everybody, 'profile', 'simple'],
  ['admin', staff, 'admin', 'admin'],
  ['nonsense', everybody, 'profile', 'simple'],
  [undefined, everybody, 'profile', 'simple'],
])('/settings/%s', (tab, visible, shown, shownInSimpleMode) => {
  expect(sectionFor(tab, visible, false)?.key).toBe(shown);
  expect(sectionFor(tab, visible, true)?.key).toBe(shownInSimpleMode);
});

/**
 * Stands beside the routes, so it stays when they change. It shows the path without the query and
 * goes one step back in the history.
 */
function Outside() {
  const navigate = useNavigate();
  return (
    <>
      <output>{useLocation().pathname}</output>
      <button type="button" onClick={() => navigate(-1)}>
        Browser’s back
      </button>
    </>
  );
}

test('who comes back from Google sees in Security how it went', async () => {
  await signInNewAccount();
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/settings?google_error=GOOGLE_ALREADY_LINKED']}>
        <Outside />
        <ToastStack />
        <Routes>
          <Route path="/settings/:tab?" element={<SettingsPage />} />
        </Routes>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  // The address names no section, so the page first redirects to Security and takes the query
  // along; the message shows that the query arrived there.
  await expect.element(page.getByText('That Google account is already in use')).toBeVisible();
  await expect.element(page.getByText('Passkeys', { exact: true })).toBeVisible();
  await expect.element(page.getByText('/settings/security', { exact: true })).toBeVisible();
});

test('sections keep what was typed, and back leaves them all at once', async () => {
  await signInNewAccount();
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/chat', '/settings']}>
        <Outside />
        <Routes>
          <Route path="/settings/:tab?" element={<SettingsPage />} />
          <Route path="/chat" element="The list" />
        </Routes>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  // The history starts at its last entry, `/settings`, with `/chat` one step behind it.
  const menu = page.getByRole('navigation', { name: 'Settings menu' });
  const name = page.getByRole('textbox', { name: 'Display name' });
  await expect
    .element(menu.getByRole('button', { name: 'Profile' }))
    .toHaveAttribute('aria-current', 'page');
  await name.fill('Half a na');
  await menu.getByRole('button', { name: 'Privacy' }).click();
  await expect.element(page.getByRole('combobox', { name: 'Last seen' })).toBeVisible();
  // The field is still mounted, in a section that is now `hidden`. A search by role passes over
  // hidden elements, so it finds none; the typed text is there again once Profile is shown.
  await expect.element(name).not.toBeInTheDocument();
  await menu.getByRole('button', { name: 'Profile' }).click();
  await expect.element(name).toHaveValue('Half a na');
  await menu.getByRole('button', { name: 'Privacy' }).click();
  await page.getByRole('button', { name: 'Back to chats' }).click();
  // Leaving is asked about because of the half-typed name. Staying leads from Privacy back to the
  // section with that field and puts the focus into it.
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await expect.element(name).toHaveValue('Half a na');
  await expect.element(name).toHaveFocus();
  // The same where the field is in sight already.
  await page.getByRole('button', { name: 'Back to chats' }).click();
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await expect.element(name).toHaveFocus();

  await menu.getByRole('button', { name: 'Simple Mode' }).click();
  await page.getByRole('switch', { name: 'Use Simple Mode' }).click();
  const tiles = page.getByRole('navigation', { name: 'All settings' });
  // The tile has the plainer label, while the title above the opened section keeps the usual one.
  await tiles.getByRole('button', { name: 'Speed' }).click();
  await expect.element(page.getByRole('heading', { name: 'Performance' })).toBeVisible();
  await page.getByRole('button', { name: 'All settings' }).click();
  await expect.element(tiles).toBeVisible();

  // A single step reaches the list although many sections were opened, since opening one replaces
  // the entry in the history.
  await page.getByRole('button', { name: 'Browser’s back' }).click();
  await expect.element(page.getByText('The list')).toBeVisible();
});

test('sections of staff that could not be loaded come with the connection', async () => {
  const user = await signInNewAccount();
  // Sections of staff are asked for only when the role in the store is owner or admin.
  useAuthStore.getState().setAuthenticated({ ...user, platformRole: 'admin' });
  const screen = new LazyScreen(async () => () => 'Everybody’s reports');
  const sections = [{ key: 'admin', after: 'ai', label: 'Reports', Icon: AiIcon, screen }];
  // The first call fails as without network, and later ones succeed. After the failure the page
  // goes on with the usual sections, which the visible Profile shows.
  const load = vi.fn(async () => sections).mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/settings/profile']}>
        <Routes>
          <Route path="/settings/:tab?" element={<SettingsPage loadStaffSections={load} />} />
        </Routes>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await expect.element(page.getByRole('textbox', { name: 'Display name' })).toBeVisible();
  // Says that the connection is back, upon which the loader is called again and the new button
  // appears.
  sendPageEvent('osmire:connected');
  await page.getByRole('button', { name: 'Reports' }).click();
  await expect.element(page.getByText('Everybody’s reports')).toBeVisible();
});

test('a change that is made as soon as the settings show reaches the account', async () => {
  await signInNewAccount();
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/settings/notifications']}>
        <Routes>
          <Route path="/settings/:tab?" element={<SettingsPage />} />
        </Routes>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await page.getByRole('button', { name: '8 hours' }).click();
  // Asks the server and not the store, which would have the change at once. Until the end has
  // arrived there the comparison fails and is tried again, for up to five seconds.
  await expect
    .poll(async () => (await getPreferences()).notifications?.dndUntil, { timeout: 5000 })
    .toBeGreaterThan(Date.now());
});
