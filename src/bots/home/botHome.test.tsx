/*
 * Runs the home, the redirect and the editor of bots in a real browser against a controllable test
 * server. Each test starts with a new world, a new account and an empty query cache, makes its
 * bots through `botsApi`, and opens a path in a router that lives in memory. `Place` hands the
 * router's location and `navigate` to the tests, and faults set beforehand make single requests
 * fail.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import {
  MemoryRouter,
  type NavigateFunction,
  Route,
  Routes,
  useLocation,
  useNavigate,
  useParams,
} from 'react-router';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { botsApi } from '@/bots/botsApi';
import { botTemplates } from '@/bots/workflow/templates';
import type { WorkflowDefinition } from '@/contract/botWorkflow';
import { findBarriers } from '@/testing/findBarriers';
import { signInNewAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { BotWorkspace } from './BotWorkspace';
import { BotWorkspaceRedirect } from './BotWorkspaceRedirect';

/**
 * The flow of the first template serves as the definition of every bot made here. The cast is for
 * the type checker, to which the first entry may be undefined.
 */
const flow = botTemplates(false)[0]?.flow as WorkflowDefinition;
let location: ReturnType<typeof useLocation>;
let navigate: NavigateFunction;

// The world comes before the account, which is made in it. The query client is shared by the whole
// module, so answers from an earlier test have to be cleared.
beforeEach(async () => {
  enterFreshWorld();
  await signInNewAccount();
  queryClient.clear();
});

/**
 * Draws nothing; it copies the router's values into the variables above at each render, so they
 * are set once `open` has rendered.
 */
function Place() {
  location = useLocation();
  navigate = useNavigate();
  return null;
}

/**
 * Parameters of a route are strings, while `BotWorkspace` takes a number.
 */
function Assistant() {
  return <BotWorkspace dialogId={Number(useParams().dialogId)} />;
}

/**
 * Starts at the second of two entries, so that there is a `/chat` to go back to. The last route
 * draws nothing for it.
 */
const open = (path: string) =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/chat', path]} initialIndex={1}>
        <Place />
        <main className="flex h-dvh flex-col">
          <Routes>
            <Route path="/chat/bots/:botId?" element={<BotWorkspaceRedirect />} />
            <Route path="/chat/:dialogId" element={<Assistant />} />
            <Route path="*" element={null} />
          </Routes>
        </main>
      </MemoryRouter>
    </QueryClientProvider>,
  );

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Refuses one matching request; the next one gets through, which is what a test of "Retry" needs.
 */
const refuse = (path: string, method: string, status: number) =>
  controlServer({ fault: { path, method, kind: 'refuse', status, times: 1 } });

test('an idea becomes a bot, and waits in the builder of its editor', async () => {
  await botsApi.create('First', 'first_bot', flow, 'en');
  await open('/chat/7?tab=bots');
  await expect.element(page.getByText('@first_bot')).toBeVisible();
  expect(await findBarriers()).toEqual([]);
  const idea = 'Ask for a name and put it on my board';
  await page.getByRole('textbox', { name: 'Describe your bot idea' }).fill(idea);
  await button('Build with AI').click();
  const handle = page.getByRole('textbox', { name: 'Bot username' });
  // The field lowers this to `first_bot`, the username of the bot made above, so the server
  // refuses it.
  await handle.fill('FIRST_bot');
  await button('Continue to AI builder').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('already taken');
  await handle.fill('Second_Bot');
  // Tried again because its answer was lost, the bot itself would have taken its username.
  const fault = { path: '/api/bots', method: 'POST', times: 1, kind: 'lose-answer' } as const;
  // Set just before the second submit, so that it hits this creation and not the refused one
  // before it.
  await controlServer({ fault });
  await button('Continue to AI builder').click();
  await expect.poll(() => location.search).toContain('bot=');
  // The page does not show the id, so it is looked up by the handle, which was lowered from
  // `Second_Bot`.
  const created = (await botsApi.list()).find((bot) => bot.handle === 'second_bot');
  expect(location.search).toBe(`?tab=bots&bot=${created?.id}`);
  const builder = page.getByRole('dialog', { name: 'Build with AI' });
  await expect.element(builder.getByRole('textbox')).toHaveValue(idea);
  await builder.getByRole('button', { name: 'Close' }).click();
  // Closing the builder gives the focus back to the button of the editor that opens it.
  await expect.element(button('Build with AI')).toHaveFocus();
});

test('bots are found by their handle as people write it, and others by the server', async () => {
  await botsApi.create('کتاب‌ها', 'book_club', flow, 'en');
  await botsApi.create('Second', 'second_bot', flow, 'en');
  await open('/chat/7?tab=bots');
  const cards = page.getByRole('tabpanel').getByRole('link');
  await expect.element(cards.nth(1)).toBeVisible();
  const search = page.getByRole('textbox', { name: 'Search bots' });
  // The first has the sign and capitals. The second is typed with the Arabic kaf and without the
  // zero-width non-joiner, while the name has the Persian kaf and the joiner's gap.
  for (const typed of ['@BOOK', 'كتابها']) {
    await search.fill(typed);
    // Both bots match before the filter has run, so the test waits for a single card before it
    // reads its text.
    await expect
      .poll(() => cards.elements().map((card) => card.getAttribute('href')))
      .toHaveLength(1);
    await expect.element(cards).toHaveTextContent('@book_club');
  }
  // No own bot has this handle. The text stays in the field when the tab changes, and the
  // directory then finds the bot by it.
  await search.fill('welcome_bot_fa');
  await expect.element(page.getByText('No bots found')).toBeVisible();
  await page.getByRole('tab', { name: 'Discover bots' }).click();
  await expect.element(cards).toHaveAttribute('href', '/chat/bots/talk/welcome_bot_fa');
});

test('the short address of a bot leads into Saved Messages, also at the second try', async () => {
  const { id } = await botsApi.create('First', 'first_bot', flow, 'en');
  await refuse('/api/chat/dialogs/saved', 'POST', 400);
  await open(`/chat/bots/${id}`);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not open');
  await button('Retry').click();
  await expect.poll(() => location.search).toBe(`?tab=bots&bot=${id}`);
  expect(location.pathname).toMatch(/^\/chat\/\d+$/);
  // Going back once must reach `/chat`, which shows that the redirect replaced the short address
  // and did not add an entry.
  navigate(-1);
  await expect.poll(() => location.pathname).toBe('/chat');
});

test('an editor begins with what the server has now; a bot that is gone is not opened', async () => {
  const { id, draftVersion } = await botsApi.create('First', 'first_bot', flow, 'en');
  const path = `/chat/7?tab=bots&bot=${id}`;
  const first = await open(path);
  await expect.element(page.getByText('First')).toBeVisible();
  // Closed before the save, so the cached bot still has the old name when the editor is opened
  // again.
  await first.unmount();
  await botsApi.save(id, {
    version: draftVersion,
    definition: flow,
    name: 'Renamed',
    description: '',
  });
  const second = await open(path);
  await expect.element(page.getByText('Renamed')).toBeVisible();
  await second.unmount();
  // A refusal with 400 does not mean that the bot is gone, so the editor opens with the cached
  // copy.
  await refuse(`/api/bots/${id}`, 'GET', 400);
  const third = await open(path);
  await expect.element(page.getByText('Renamed')).toBeVisible();
  await botsApi.remove(id);
  // The bot now answers as missing, but an editor that is already open keeps its draft.
  await queryClient.refetchQueries();
  // Whoever is at work on it can still export their draft.
  await expect.element(page.getByText('Renamed')).toBeVisible();
  await third.unmount();
  // Opened anew, the same missing bot shows the message, even though an older copy may still be
  // cached.
  await open(path);
  await expect.element(page.getByRole('alert')).toHaveTextContent('This bot is unavailable');
  expect(page.getByText('Renamed').elements()).toEqual([]);
});
