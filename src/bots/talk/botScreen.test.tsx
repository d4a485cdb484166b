/*
 * Drives the bot conversation in a real browser against a test server, from the first agreement to
 * clearing. Each test begins with a new account, opens the screen through show, or calls botsApi
 * directly to prepare what the screen will find, and then reads the history as a person would.
 * Faults, held requests and rewritten answers are set up just before the step they should hit,
 * because they act on requests that come later. The screen and poll share one queryClient, so a
 * refetch made by a test reaches what is shown.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { botKeys, botsApi } from '@/bots/botsApi';
import { createStep } from '@/bots/workflow/graph';
import type { BotProfile } from '@/contract/bots';
import type { WorkflowDefinition } from '@/contract/botWorkflow';
import { currentUserId } from '@/session/authStore';
import { holdRequests, requestLog, serve } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { BotChatView } from './BotChatView';

// Agreements and messages belong to an account, so a new one starts every test without any.
beforeEach(signInNewAccount);
// The queryClient is a module shared by all tests here; without clearing, answers cached for one
// account would outlive its test.
afterEach(async () => {
  queryClient.clear();
  await controlServer({ clear: true });
});

/**
 * The fixed height of 600 gives the history something to scroll in. The second route draws
 * nothing, so leaving the conversation ends on an empty page.
 */
const show = (handle: string) =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={[`/chat/bots/talk/${encodeURIComponent(handle)}`]}>
        <div style={{ display: 'flex', height: 600 }}>
          <Routes>
            <Route path="/chat/bots/talk/:botHandle" element={<BotChatView />} />
            <Route path="*" element={null} />
          </Routes>
        </div>
      </MemoryRouter>
    </QueryClientProvider>,
  );

/**
 * Without exact, a name also matches as a part of a longer one.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Locators search anew each time they are used, so these two hold across tests and after a second
 * show.
 */
const field = page.getByRole('textbox', { name: 'Message bot' });
const history = page.getByRole('log', { name: 'Bot conversation' });
/** What was said, a line each. */
const said = () =>
  history
    .getByRole('article')
    .elements()
    .map((row) => row.querySelector('.bubble p')?.firstChild?.textContent);

/**
 * Enter goes to whatever has the focus, which fill has just given to the field. Before anything is
 * agreed to, this opens the review and sends nothing yet.
 */
async function write(text: string): Promise<void> {
  await field.fill(text);
  await userEvent.keyboard('{Enter}');
}

/** Reads the newest page now, and not in five seconds. */
const poll = (handle: string) =>
  queryClient.refetchQueries({ queryKey: botKeys.conversation(currentUserId() ?? 0, handle) });

/**
 * One path serves reading and sending, so faults name GET or POST as well.
 */
const path = (handle: string) => `/api/bots/talk/${handle}/messages`;

test('the same answer counts twice, though the first one was never confirmed', async () => {
  await show('lead_bot');
  // Sends /start, which waits behind the review until it is agreed to.
  await button('Start bot').click();
  await expect.element(page.getByText('Version 1')).toBeVisible();
  await button('Agree and send').click();
  await expect.element(history.getByText('What is your name?')).toBeVisible();

  // The server takes the message, but its answer never reaches the screen. The bot's next question
  // proves that it arrived.
  await controlServer({
    fault: { path: path('lead_bot'), method: 'POST', times: 1, kind: 'lose-answer' },
  });
  await write('yes');
  await expect.element(history.getByText('What is your email?')).toBeVisible();
  // It has arrived: nothing failed, and nothing is left to send.
  await expect.element(field).toHaveValue('');
  expect(page.getByRole('alert').elements()).toEqual([]);

  // An equal text right after the unconfirmed one: matching messages by their words would swallow
  // it, and the count of two below would fail.
  await write('yes');
  await expect.element(history.getByText('Thank you yes! We have your details.')).toBeVisible();
  expect(said().filter((text) => text === 'yes')).toHaveLength(2);
});

test('a message that never left stays in the field, and arrives once', async () => {
  await show('welcome_bot');
  // As const keeps method and kind as literal types when the object is spread into the fault.
  const fault = { path: path('welcome_bot'), method: 'POST', times: 1, kind: 'refuse' } as const;
  await controlServer({ fault: { ...fault, status: 500 } });
  await write('Hello');
  await button('Agree and send').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(field).toHaveValue('Hello');
  // Sent without a second review, since the agreement outlives the failed attempt.
  await button('Send message').click();
  await expect.element(history.getByText('You said: Hello')).toBeVisible();
  // The whole history is compared, so a doubled message would show up as well as a lost one.
  expect(said()).toEqual(['Hello', 'You said: Hello']);
  expect(page.getByRole('alert').elements()).toEqual([]);
});

test('with a broken line the conversation stays, and one can go on writing', async () => {
  await show('welcome_bot');
  await write('One');
  await button('Agree and send').click();
  await expect.element(history.getByText('You said: One')).toBeVisible();
  // Refuses a single reading, the one poll makes next; sending is untouched.
  await controlServer({
    fault: { path: path('welcome_bot'), method: 'GET', times: 1, kind: 'refuse', status: 400 },
  });
  await poll('welcome_bot');
  await expect.element(page.getByText('This conversation may be out of date.')).toBeVisible();
  await expect.element(history.getByText('You said: One')).toBeVisible();
  // A message that gets through also brings the history up to date, and the warning has to go with
  // it.
  await write('Two');
  await expect.element(history.getByText('You said: Two')).toBeVisible();
  await expect
    .element(page.getByText('This conversation may be out of date.'))
    .not.toBeInTheDocument();
});

test('on coming back the field holds what was not sent, and nothing that was', async () => {
  const first = await show('welcome_bot');
  await field.fill('Half a sen');
  await first.unmount();
  const second = await show('welcome_bot');
  await expect.element(field).toHaveValue('Half a sen');
  await write('Whole');
  // Held before agreeing, so that the message is still on its way when the screen is taken down.
  const release = holdRequests(path('welcome_bot'));
  await button('Agree and send').click();
  await second.unmount();
  release();
  // Asks the server itself, as no screen is there to look at. Two messages are the one sent and
  // its answer.
  await expect.poll(async () => (await botsApi.messages('welcome_bot')).messages).toHaveLength(2);
  await show('welcome_bot');
  await expect.element(history.getByText('You said: Whole')).toBeVisible();
  await expect.element(field).toHaveValue('');
});

/** On every message the bot waits, and then answers. */
function waitingFlow(): WorkflowDefinition {
  // The delay keeps a run going long enough to look at the screen meanwhile.
  const steps = [createStep('trigger', 0), createStep('delay', 1), createStep('reply', 2)];
  // The map gives a plain string[]; the cast tells the compiler that there are three.
  const [trigger, delay, reply] = steps.map(({ id }) => id) as [string, string, string];
  return {
    v: 1,
    nodes: steps,
    edges: [
      { from: trigger, to: delay, branch: 'next' },
      { from: delay, to: reply, branch: 'next' },
    ],
  };
}

test('while a bot works the field keeps the focus, and a version that may do more is agreed to anew', async () => {
  const flow = waitingFlow();
  const bot = await botsApi.create('Helper', 'my_helper', flow, 'en');
  await botsApi.publish(bot.id, bot.draftVersion, 'public');
  await show('my_helper');
  await write('Hi');
  await button('Agree and send').click();
  await expect.element(history.getByText('Hi')).toBeVisible();
  await expect.element(button('Cancel run')).toBeVisible();
  // Read-only and not disabled, because a disabled field can't keep the focus.
  await expect.element(field).toHaveAttribute('readonly');
  await expect.element(field).toHaveFocus();
  await button('Cancel run').click();
  await expect.element(field).not.toHaveAttribute('readonly');

  // Takes over the id of the delay, so the edges of the flow still fit when the step is swapped
  // in.
  const search = { ...createStep('web', 3), id: flow.nodes[1]?.id as string };
  const nodes = flow.nodes.map((node) => (node.type === 'delay' ? search : node));
  const { name, description } = bot;
  const draft = { version: bot.draftVersion, definition: { ...flow, nodes }, name, description };
  // Saving gives a new draft version, and publishing below has to name that one and not the one
  // from creation.
  const { draftVersion } = await botsApi.save(bot.id, draft);
  await botsApi.grant(bot.id, { ...bot.grants, web: true });
  await botsApi.publish(bot.id, draftVersion, 'public');
  // The screen still goes by the first version, so the server turns the message down and the field
  // keeps it for another try.
  await write('food');
  await expect.element(page.getByRole('alert')).toHaveTextContent('current permissions');
  await expect.element(field).toHaveValue('food');
  await button('Send message').click();
  await expect.element(page.getByText('Version 2')).toBeVisible();
  // An answer from before the new version, long on its way.
  const profile = '/api/bots/talk/my_helper';
  // Rewrites the profile to the older version while the review shows the second. If the screen
  // believed it, a person would agree to version 1 and its shorter list.
  serve<{ bot: BotProfile }>(profile, (body) => ({ bot: { ...body.bot, publishedVersion: 1 } }));
  await queryClient.refetchQueries({ queryKey: botKeys.profile(currentUserId() ?? 0) });
  serve(profile);
  await expect.element(page.getByText('Version 2')).toBeVisible();
  await expect.element(page.getByText(/Search the internet/)).toBeVisible();
  // Neither the refused attempt nor the one now waiting may look as if it was said.
  expect(said()).not.toContain('food');
  await button('Agree and send').click();
  await expect.element(history.getByText('food').first()).toBeVisible();
});

test('older messages come in above, and what is being read stays in its place', async () => {
  // Each round waits for the one before, which keeps the numbers in order. 24 messages go out
  // before the clock moves by a minute and 16 after, both below the limit.
  for (let n = 1; n <= 40; n += 1) {
    // No bot answers more than 30 messages a minute.
    if (n === 25) await controlServer({ moveClock: 60_000 });
    const message = { text: `No. ${n}.`, consentVersion: 1, operationId: crypto.randomUUID() };
    await botsApi.send('welcome_bot', message);
  }
  await show('welcome_bot');
  await expect.element(history.getByText('You said: No. 40.')).toBeInViewport();
  // Has to be in the newest page already, since it is the row whose place is measured before and
  // after.
  const read = history.getByText('You said: No. 12.').element();
  (read.closest('.message-scroll') as HTMLElement).scrollTop = 40;
  await expect.element(button('Jump to latest messages')).toBeVisible();
  const { y } = read.getBoundingClientRect();
  // A plain DOM click, because a locator may scroll the button into view first and spoil the
  // position just measured.
  (button('Load earlier messages').element() as HTMLElement).click();
  // 40 messages with an answer each.
  await expect.poll(() => said().length).toBe(80);
  await expect.element(button('Load earlier messages')).not.toBeInTheDocument();
  await new Promise(requestAnimationFrame);
  expect(Math.abs(read.getBoundingClientRect().y - y)).toBeLessThan(2);

  // As a picture does that comes late.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  // This row stands above the one being read, so its 300 pixels would push that one down if the
  // scroll did not make up for them.
  const above = history.getByText('You said: No. 8.').element() as HTMLElement;
  above.style.paddingBlockEnd = '300px';
  // A frame callback runs before layout; the timer set in it comes after layout and the observers
  // of size, so the measure sees the corrected place.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  expect(Math.abs(read.getBoundingClientRect().y - y)).toBeLessThan(2);
  await button('Jump to latest messages').click();
  await expect.element(history.getByText('You said: No. 40.')).toBeInViewport();
});

test('what a bot says next moves nothing under a pointer that is about to press, and comes into view after it', async () => {
  const say = async (text: string) => {
    const operationId = crypto.randomUUID();
    await botsApi.send('welcome_bot', { text, consentVersion: 1, operationId });
    await poll('welcome_bot');
  };
  // Nothing is on screen yet, so poll finds no query to refetch and the message simply waits on
  // the server.
  await say('https://trail.example');
  await show('welcome_bot');
  // The address appears in the question and in the answer; the last link is the lower one.
  const link = history.getByRole('link').last();
  await expect.element(link).toBeVisible();
  await link.hover();
  const top = () => link.element().getBoundingClientRect().top;
  const before = top();
  await say('And the map');
  const news = history.getByText('You said: And the map');
  await expect.element(news).toBeInTheDocument();
  // With 0 digits the two may differ by less than half a pixel.
  expect(top()).toBeCloseTo(before, 0);
  // The pointer has not moved since the hover: the wait for it ends by itself, and then the link
  // is pushed up by more than 20 pixels.
  await expect.element(news).toBeInViewport({ ratio: 1 });
  expect(top()).toBeLessThan(before - 20);
});

test('an address that leads elsewhere belongs to no bot', async () => {
  // Remembers where the log stands, so that requests from signing in don't count.
  const before = requestLog.length;
  // encodeURIComponent leaves dots alone, so the address really ends in "..".
  await show('..');
  await expect.element(page.getByRole('alert')).toHaveTextContent('This bot is unavailable');
  await expect(botsApi.detail('../user/profile')).rejects.toMatchObject({
    serverCode: 'BOT_NOT_FOUND',
  });
  // Requests with "conversations" in them are left out; beyond those nothing may be asked, which
  // means the name is turned down before it becomes part of a path.
  const asked = requestLog.slice(before).filter((request) => !request.includes('conversations'));
  expect(asked).toEqual([]);
});

test('clearing takes everything away, and with it what was agreed to', async () => {
  await show('welcome_bot');
  await write('One');
  await button('Agree and send').click();
  await expect.element(history.getByText('You said: One')).toBeVisible();
  await button('Bot conversation options').click();
  await page.getByRole('menuitem', { name: 'Clear bot conversation' }).click();
  await button('Clear conversation').click();
  await expect.element(button('Start bot')).toBeVisible();
  // The same press as on a first visit asks for the review again, so the earlier agreement is
  // gone.
  await button('Start bot').click();
  await expect.element(button('Agree and send')).toBeVisible();
});
