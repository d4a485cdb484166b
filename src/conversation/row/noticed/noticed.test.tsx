/*
 * Runs the suggestions under a message in a browser against a test server, from detection through
 * the reviews to what is stored. Each test starts with two new people, a dialog between them,
 * empty caches and AI enabled for that dialog. Tests then bring about failures through
 * controlServer, answer the analysis through serve, and count questions to AI in requestLog.
 */
import '@/appearance/styles.css';
import { onlineManager, QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ADVISOR_RECORD } from '@/ai/privacy/listedNames';
import { apiGet } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import type { ActionAnalysis } from '@/contract/ai';
import type { BoardOperation } from '@/contract/boards';
import type { ReminderRecord } from '@/contract/reminders';
import { setAppSecret } from '@/crypto/vault/appSecrets';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { findBarriers } from '@/testing/findBarriers';
import { findCutOff } from '@/testing/findCutOff';
import { requestLog, serve } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { boardsApi } from '@/tools/boards/boardsApi';
import { addMessageCard, type SourceMessage, UnusableDestinationError } from './board/boardCard';
import { NoticedActions } from './NoticedActions';
import { detectMessageAction } from './reminder/detectMessageAction';

const ANALYSIS = '/api/advisor/analyze-action';
const questions = () => requestLog.filter((request) => request.endsWith(ANALYSIS)).length;

let ada: Person;
let dialogId = 0;

beforeEach(async () => {
  const bea = await registerPerson({ displayName: 'سارا احمدی' });
  ada = await registerPerson();
  await actAs(ada);
  dialogId = await createTestDialog(ada.userId, bea.userId);
  queryClient.clear();
  localStorage.clear();
  useAiSettingsStore.getState().enableForDialog(dialogId);
  // Emptied last, so that the requests of the setup are not counted by the tests.
  requestLog.length = 0;
});
afterEach(async () => {
  // The online manager is shared by these tests, so one that fails while offline must not leave
  // the next one offline.
  onlineManager.setOnline(true);
  serve(ANALYSIS);
  await controlServer({ clear: true });
});

/**
 * The message is really stored to get its id, since the board chip shows nothing for an id of 0.
 * It is dated now, which keeps “tomorrow” ahead.
 */
async function messageOf(text: string): Promise<SourceMessage> {
  const [messageId = 0] = await addTestMessages(dialogId, ada.userId, [text]);
  return { dialogId, messageId, text, sender: 'Mina', createdAt: new Date().toISOString() };
}

/**
 * The least height of a row matters to the test of what rests on the screen: only a few of its
 * twelve rows fit into a height of 500.
 */
const show = (messages: readonly SourceMessage[]) =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <main>
          <h1>Osmire</h1>
          {messages.map((message) => (
            <div key={message.messageId} style={{ minBlockSize: 200 }}>
              <NoticedActions {...message} onSharedMemory={() => {}} />
            </div>
          ))}
        </main>
      </MemoryRouter>
    </QueryClientProvider>,
  );
/**
 * Without exact, “Review” would also match “Create reminder Review”.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const stored = async () =>
  (await apiGet<{ reminders: ReminderRecord[] }>('/api/reminders')).reminders;

test('the device is asked first, and AI learns no names', async () => {
  const options = { dialogId, createdAt: new Date().toISOString(), e2eeConsent: true };
  expect(await detectMessageAction('Call me tomorrow', options)).not.toBe(null);
  // Adds a listed name, so the text below holds one of these beside a Latin name, a Persian name
  // and a time in Persian digits.
  await setAppSecret(ada.userId, ADVISOR_RECORD, JSON.stringify({ entities: 'Nordlicht' }));
  const unsure =
    'The Nordlicht tickets for Mina Omidi and سارا are still missing, ۱۷:۳۰ is too late';
  expect(await detectMessageAction(unsure, { ...options, e2eeConsent: false })).toBe(null);
  // Covers both calls so far: the first was answered on the device, the second had no consent.
  expect(questions()).toBe(0);

  let asked = '';
  const { fetch } = window;
  // The wrapper reads the body that really leaves the page and then passes the request on, so the
  // answer from serve still applies.
  window.fetch = (input, init) => {
    if (String(input).endsWith(ANALYSIS)) asked = JSON.parse(String(init?.body)).text;
    return fetch(input, init);
  };
  const due = new Date();
  due.setDate(due.getDate() + 2);
  due.setHours(9, 0, 0, 0);
  // The answer gives back the text it was asked about as its title. The result must nevertheless
  // carry the title as the message was written, without the replacements.
  serve<ActionAnalysis>(ANALYSIS, () => ({
    hasAction: true,
    title: asked,
    dueAt: due.toISOString(),
    confidence: 0.9,
    needsTimeConfirmation: true,
  }));
  const found = await detectMessageAction(unsure, options);
  window.fetch = fetch;
  expect(asked).not.toMatch(/Nordlicht|Mina|سارا|17:|۱۷/);
  // The day comes from the answer, two days ahead, but the time from the message: 17:30 replaces
  // 9:00, and with a time named there is nothing left to confirm.
  due.setHours(17, 30);
  expect(found).toMatchObject({
    title: unsure,
    dueAt: due.toISOString(),
    confidence: 0.9,
    needsTimeConfirmation: false,
  });
  // The very same object comes back and the count stays at 1, so the result was kept and not asked
  // for again.
  expect(await detectMessageAction(unsure, options)).toBe(found);
  expect(questions()).toBe(1);
});

test('a question that was left is asked again, one that failed is not', async () => {
  const options = { dialogId, createdAt: new Date().toISOString(), e2eeConsent: true };
  const leaving = new AbortController();
  const asked = detectMessageAction('The tickets', { ...options, signal: leaving.signal });
  // Leaving gives null just as a failure does, but it must not be remembered as one, or the next
  // call would ask nothing.
  leaving.abort();
  expect(await asked).toBe(null);
  // Only one request is refused. A further question would therefore get through and raise the
  // count, so an unchanged count shows that the failure was remembered.
  const fault = { path: ANALYSIS, kind: 'refuse', status: 500, times: 1 } as const;
  await controlServer({ fault });
  expect(await detectMessageAction('The tickets', options)).toBe(null);
  const before = questions();
  // The exact number is left open, since the question that was left may or may not have reached
  // the log.
  expect(before).toBeGreaterThan(0);
  expect(await detectMessageAction('The tickets', options)).toBe(null);
  expect(questions()).toBe(before);
});

test('only what rests on the screen is sent to AI', async () => {
  const texts = Array.from({ length: 12 }, (_, number) => `The tickets are missing, ${number}`);
  const messages = await Promise.all(texts.map(messageOf));
  await page.viewport(600, 500);
  const screen = await show(messages);
  // Half a second after rendering nothing may have been asked yet, as a row has to rest on the
  // screen first.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(questions()).toBe(0);
  await expect.poll(questions, { timeout: 5000 }).toBe(3);
  // The further wait would reveal questions for rows below the screen, which could still follow
  // the three expected.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(questions()).toBe(3);
  await screen.unmount();
});

test('without consent there is no reminder, while a board may still get a card', async () => {
  // Only the reminder depends on this consent. The board chip works on the device and goes by the
  // general settings.
  useAiSettingsStore.getState().revokeE2eeConsent(dialogId);
  await show([await messageOf('Call me tomorrow at 5 pm')]);
  await expect.element(page.getByText('Suggested Deadline')).toBeVisible();
  expect(page.getByText('Suggested reminder').elements()).toHaveLength(0);
  await button('Dismiss suggestion').click();
  // “ok” is shorter than the eight characters a board action needs, so neither this message nor
  // the dismissed one may show a suggestion.
  await show([await messageOf('ok')]);
  expect(page.getByText('Suggested Deadline').elements()).toHaveLength(0);
});

test('a suggestion is saved once, though its answer was lost, and at the time chosen last', async () => {
  await show([await messageOf('Call me tomorrow at 5 pm')]);
  await button('Create reminder Review').click();
  const fault = { path: '/api/reminders', method: 'POST', kind: 'lose-answer', times: 1 } as const;
  // The server stores the reminder but its answer is lost, so the review reports a failure
  // although a record exists.
  await controlServer({ fault });
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await button('Save reminder').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Could not save reminder. Try again.');
  network.mockRestore();
  const [first] = await stored();
  // Changes the time and the title before saving again, to see which of them reaches the record
  // stored by the first attempt.
  await button('Tomorrow 9 AM').click();
  await page.getByRole('textbox', { name: 'Reminder title' }).fill('Ring');
  await button('Save reminder').click();
  await expect.element(page.getByText('Reminder set')).toBeVisible();
  // The title stays the one that was saved, and is shown so.
  await expect.poll(() => page.getByTitle('Call me tomorrow at 5 pm').elements().length).toBe(2);
  await expect.poll(async () => (await stored())[0]?.due_at).not.toBe(first?.due_at);
  // No other record may exist: the second save moved the first reminder to 9:00 instead of adding
  // another.
  const [moved, ...others] = await stored();
  expect(others).toEqual([]);
  expect(new Date(moved?.due_at ?? '').getHours()).toBe(9);

  await button('Mark completed').click();
  await expect.element(page.getByText('Completed')).toBeVisible();
});

test('without a network, a suggestion says that reminders cannot be read, and goes on with it', async () => {
  const message = await messageOf('Call me tomorrow at 5 pm');
  const path = `/api/reminders/sources/${dialogId}`;
  await controlServer({ fault: { path, kind: 'lose-answer', times: 1 } });
  onlineManager.setOnline(false);
  await show([message]);
  await expect.element(page.getByText('Reminders unavailable')).toBeVisible();
  // The fault spoils one answer at most, so the same screen has to recover once the network is
  // back, without being rendered again.
  onlineManager.setOnline(true);
  await expect.element(button('Create reminder Review')).toBeEnabled();
});

test('of the suggestions one line stands there, and what was saved beside it', async () => {
  // One sentence that calls for all three suggestions: a promise for the shared memory, and a task
  // with a time for the reminder and the card.
  await show([await messageOf('I promise: I will send the form tomorrow at 5 pm')]);
  const [reminder, card, memory] = [
    'Suggested reminder',
    'Suggested Deadline',
    'Add to shared memory?',
  ].map((text) => page.getByText(text)) as [Locator, Locator, Locator];
  // Visibility is asked for, not mere presence, because a suggestion may stand in the document
  // while it is hidden. The results keep the order reminder, card, memory.
  const visible = () =>
    [reminder, card, memory].map((line) => line.elements().some((one) => one.checkVisibility()));
  await expect.element(reminder).toBeVisible();
  expect(visible()).toEqual([true, false, false]);
  await button('More suggestions').click();
  expect(visible()).toEqual([true, true, true]);
  await button('More suggestions').click();

  await button('Create reminder Review').click();
  await button('Save reminder').click();
  await expect.element(page.getByText('Reminder set')).toBeVisible();
  // The saved reminder no longer takes the place of a suggestion, so the card moves up and the
  // memory stays hidden.
  await expect.poll(visible).toEqual([false, true, false]);
  await button('Dismiss suggestion').click();
  expect(visible()).toEqual([false, false, true]);
  // With a single suggestion left there is nothing more to unfold.
  expect(page.getByRole('button', { name: 'More suggestions' }).elements()).toEqual([]);
});

test('a card and its review have the message itself, and titles its own words', async () => {
  const text = '> Which one?\nI will send [the form](https://gov.example/form) tomorrow';
  // It is the only board of a new person, so the card can be added below without choosing one.
  const { board } = await boardsApi.create('Move', 'teal', 'simple');
  const quoteFirst = await messageOf(text);
  const screen = await show([quoteFirst]);
  await expect.element(page.getByTitle('I will send the form tomorrow')).toBeVisible();
  // The message opens with a quote, which rules out a card but not a reminder.
  expect(page.getByText('Suggested Deadline').elements()).toEqual([]);
  await button('Create reminder Review').click();
  await expect.element(page.getByRole('blockquote')).toHaveTextContent('https://gov.example/form');
  await screen.unmount();

  useAiSettingsStore.getState().revokeE2eeConsent(dialogId);
  // Takes the second line alone, so that the text no longer begins with a quote and a card is
  // suggested.
  const message = await messageOf(text.split('\n')[1] ?? '');
  const shown = await show([message]);
  await button('Review').click();
  await expect.element(page.getByRole('blockquote')).toHaveTextContent('https://gov.example/form');
  await button('Add card to board').click();
  await expect.element(page.getByText('Saved to board')).toBeVisible();
  const [card] = (await boardsApi.get(board.id)).board.cards;
  expect(card?.title).toBe('send the form tomorrow');
  expect(card?.description).toContain('[the form](https://gov.example/form)');
  await shown.unmount();
  // The ids stay the same but the new text calls for no card. The chip remains because the sent
  // mark is stored by ids, not by text.
  await show([{ ...message, text: 'It is done' }]);
  await expect.element(page.getByText('Saved to board')).toBeVisible();
});

test('people of all kinds can use the suggestions and their reviews', async () => {
  await page.viewport(390, 844);
  const screen = await show([await messageOf('Call me tomorrow at 5 pm')]);
  await button('Create reminder Review').click();
  await expect.element(button('Save reminder')).toBeVisible();
  expect(await findBarriers()).toEqual([]);
  await button('Save reminder').click();
  // With the reminder saved, the card is the suggestion in view, so its own Review can be pressed.
  await button('Review').click();
  await expect.element(button('Add card to board')).toBeVisible();
  expect(await findBarriers()).toEqual([]);
  await button('Cancel').click();
  expect(findCutOff()).toEqual([]);
  await screen.unmount();
});

test('two devices that add a message at once make one card', async () => {
  const message = await messageOf('Please send the contract tomorrow at 10');
  const { board } = await boardsApi.create('Hike', 'teal', 'simple');
  const destination = { boardId: board.id, listId: board.lists[0]?.id ?? '' };
  const card = { kind: 'deadline', title: 'Send it', dueDate: '2030-01-01' } as const;
  const add = () => addMessageCard(ada.userId, destination, card, message);
  // When both calls read the same version, one update is refused with 409; its second attempt
  // finds the card and adds nothing. The call after them finds it at once.
  await Promise.all([add(), add()]);
  await add();
  const { cards, version } = (await boardsApi.get(board.id)).board;
  // The array has to match in length too, so a second card would fail here.
  expect(cards).toMatchObject([{ title: 'Send it', dueDate: '2030-01-01', labels: ['orange'] }]);

  const archive: BoardOperation = { type: 'archiveBoard', archived: true };
  await boardsApi.update(board.id, version, archive);
  // The card is already on the board, yet the call fails, because addOnce checks the destination
  // before it looks for the card.
  await expect(add()).rejects.toThrow(UnusableDestinationError);
});

// Put into a path as they are, several of these would lead to another address. They are answered
// like a missing board, before anything is sent.
test.for(['a/b', '..', '', 'a?b', 'a%2fb', 'a b'])(
  'no request is made for a board “%s”',
  async (id) => {
    await expect(boardsApi.get(id)).rejects.toMatchObject({
      status: 404,
      serverCode: 'BOARD_NOT_FOUND',
    });
    expect(requestLog).toEqual([]);
  },
);
