/*
 * Runs the dataset builder in a browser against test conversations and watches what it sends. A
 * wrapper around fetch records the requests for examples and gives a test the chance to act just
 * before one leaves. The tests cover stopping and continuing, what is kept out of the requests,
 * and a change of account during preparation.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { DistillRequest } from '@/contract/training';
import { type CurrentUser, toCurrentUser } from '@/contract/users';
import { useAuthStore } from '@/session/authStore';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import { part, signIn } from '@/testing/device';
import { holdRequests, serve } from '@/testing/network';
import { registerTestAccount } from '@/testing/people';
import { AllChatsDatasetBuilder } from './AllChatsDatasetBuilder';
import { getTrainingCapabilities } from './trainingApi';

let owner: CurrentUser;
/** What was sent to be made into examples. */
let sent: DistillRequest[];
/**
 * Counts the calls of onCreated, not the examples.
 */
let created: number;
/** Called before a request leaves. */
let beforeSending: () => unknown;

const button = (name: string) => page.getByRole('button', { name, exact: true });
const status = () => page.getByRole('status');
const prepare = () => button('Prepare all chats locally');
const create = () => button('Create examples from all reviewed chats');
const consent = () => page.getByRole('checkbox');

/** A channel for each list of posts. */
async function post(...channels: string[][]): Promise<number[]> {
  const dialogIds: number[] = [];
  for (const posts of channels) {
    const dialogId = await createTestChannel([owner.id]);
    await addTestMessages(dialogId, owner.id, posts);
    dialogIds.push(dialogId);
  }
  return dialogIds;
}

/**
 * The channels have to exist before this, as the tests post first and then render.
 */
async function show(): Promise<void> {
  const capabilities = await getTrainingCapabilities();
  await render(
    <AllChatsDatasetBuilder
      capabilities={capabilities}
      onCreated={() => {
        created += 1;
      }}
    />,
  );
}

beforeEach(async () => {
  // A new account for each test, so that no conversations of an earlier one are counted.
  owner = toCurrentUser(await registerTestAccount({ platformRole: 'owner' }));
  signIn(owner);
  sent = [];
  created = 0;
  beforeSending = () => undefined;
  // Taken before the spy is set; calling window.fetch inside the mock would call the mock again.
  const { fetch } = window;
  vi.spyOn(window, 'fetch').mockImplementation(async (input, init) => {
    if (String(input) === '/api/training/distill') {
      await beforeSending();
      // A request that was stopped while beforeSending ran is not recorded, though it is still
      // handed to the real fetch.
      if (!init?.signal?.aborted) sent.push(JSON.parse(String(init?.body)));
    }
    return fetch(input, init);
  });
});
afterEach(async () => {
  vi.restoreAllMocks();
  await part();
});

// Five posts become six sections, so a post is split; the repeated sentence alone has 4560
// characters. Three conversations make four batches, so one of them needs two.
test('creation stops where it is asked to, and goes on from there', async () => {
  await post(
    ['Ada waters the plants every Monday morning', 'Thanks!'],
    [
      'The card 4111 1111 1111 1111 pays for the plants',
      'The garden needs water every evening. '.repeat(120),
    ],
    ['I will be there at five'],
  );
  await show();
  await page.getByRole('textbox', { name: 'Names or project details to hide' }).fill('Ada');
  await prepare().click();
  await expect.element(status()).toHaveTextContent(/^6 text sections prepared .* fully read\.$/);
  await expect.element(page.getByText('6 text sections · 4 batches')).toBeVisible();
  expect(page.getByText('Greeting or short text; excluded').elements()).toHaveLength(1);

  await consent().click();
  // Presses Stop when one request is recorded and the second is about to leave. That one is
  // aborted and not counted, which leaves 3 of the 4 batches.
  beforeSending = () => sent.length === 1 && button('Stop').click();
  await create().click();
  await expect
    .element(status())
    .toHaveTextContent('1 examples created; 3 batches remain. Training was stopped.');
  beforeSending = () => undefined;
  await button('Continue 3 remaining batches').click();
  // This counts the continued run alone: 1 example before the stop, 2 after it and 1 batch that
  // was too small make up the 4 batches.
  await expect.element(status()).toHaveTextContent('2 examples created; 0 already existed.');
  await expect.element(status()).toHaveTextContent('1 batches held too little to learn from.');
  await expect.element(create()).toBeDisabled();
  // One call for the stopped run and one for the continued run, though there are three examples.
  expect(created).toBe(2);
  // Four requests for four batches: none was recorded twice after the stop.
  expect(sent).toHaveLength(4);

  const texts = sent.flatMap(({ sources }) => sources.map(({ text }) => text));
  // The name to hide, the card number and the excluded greeting must not leave the device.
  expect(texts.join()).not.toMatch(/Ada|4111|Thanks/);
  expect(new Set(sent.map(({ dialogId }) => dialogId)).size).toBe(3);

  await prepare().click();
  await consent().click();
  await create().click();
  // A new key gives other tags, and so another example of the first conversation.
  await expect.element(status()).toHaveTextContent('1 examples created; 2 already existed.');
});

// The first history claims to have more but gives no id to go on from, so it cannot be read to its
// end and is reported as such.
test('a profile that is saved ends nothing, and another account ends everything', async () => {
  const [first = 0, second = 0] = await post(['The plants are watered on Monday'], ['Short']);
  serve(`/api/chat/dialogs/${first}/messages`, (history: object) => ({
    ...history,
    hasMore: true,
    nextBeforeId: null,
  }));
  await show();
  // Holds the second conversation back until release(), so that the change to the user falls in
  // the middle of the preparation.
  let release = holdRequests(`/api/chat/dialogs/${second}/messages`);
  await prepare().click();
  await expect.element(status()).toHaveTextContent(/Prepared \d of 2|Reading/);
  // The same account with another display name: the preparation has to finish.
  useAuthStore.getState().setUser({ ...owner, displayName: 'Ada' });
  release();
  await expect.element(status()).toHaveTextContent(/1 conversations could not .* This preview is/);

  release = holdRequests(`/api/chat/dialogs/${second}/messages`);
  await prepare().click();
  // A different account: the status is cleared, and a new attempt to prepare shows nothing either.
  signIn(toCurrentUser(await registerTestAccount()));
  release();
  await expect.element(status()).toHaveTextContent('');
  await prepare().click();
  await expect.element(status()).toHaveTextContent('');
  serve(`/api/chat/dialogs/${first}/messages`);
});
