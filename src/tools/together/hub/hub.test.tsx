/*
 * Runs the hub in a real browser page against a test server, and checks that creating, approving,
 * answering and sharing hold up when replies get lost, payloads are altered or clocks are off.
 * Each test starts with two people and a direct conversation of theirs; actAs changes whose side
 * the page is on. The query client is shared and outlives an unmounted page, so a test that needs
 * a fresh read clears it. Replies are changed by serve for one path, and calling it with the path
 * alone ends that.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { useState } from 'react';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { TogetherItem } from '@/contract/together';
import { observationOf, observePeerIdentity } from '@/crypto/direct/peerPins';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { createDirect, createGroup } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { findBarriers } from '@/testing/findBarriers';
import { findCutOff } from '@/testing/findCutOff';
import { serve } from '@/testing/network';
import { actAs, type Person } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { memoryContent } from '@/tools/together/memories/memoryContent';
import { prepareTogetherBody } from '@/tools/together/sealing/prepareTogetherBody';
import { TogetherChatCard } from '@/tools/together/TogetherChatCard';
import { togetherApi } from '@/tools/together/togetherApi';
import type { TogetherPlace } from '@/tools/together/togetherPlace';
import { TogetherHub } from './TogetherHub';

let ada: Person;
let bea: Person;
let target: SendTarget;
const post = vi.fn(async () => true);

beforeEach(async () => {
  await page.viewport(390, 844);
  [ada, bea] = await meetPeople();
  target = await createDirect(ada, bea);
  await observePeerIdentity(ada.userId, bea.userId, observationOf(bea.publicIdentity));
  post.mockClear();
});
afterEach(async () => {
  vi.useRealTimers();
  await part();
});

/**
 * Holds place in state as the hub's caller would, so navigation works and closing sets it to null.
 */
function Hub({ conversation, start }: { conversation: SendTarget; start: TogetherPlace }) {
  const [place, setPlace] = useState<TogetherPlace | null>(start);
  return (
    <TogetherHub
      place={place}
      conversation={conversation}
      seed={null}
      onNavigate={setPlace}
      onClose={() => setPlace(null)}
      onPost={post}
      onShowMessage={() => undefined}
    />
  );
}

/**
 * The default is read at each call, so it is the target that beforeEach has just made.
 */
const show = (start: TogetherPlace, conversation = target) =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <main>
          <h1>Osmire</h1>
          <Hub conversation={conversation} start={start} />
        </main>
      </MemoryRouter>
    </QueryClientProvider>,
  );
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name });

/**
 * Makes the item through the API without the form. Its new operationId makes each call a separate
 * item.
 */
async function proposeMemory(text: string): Promise<TogetherItem> {
  const payloadInput = memoryContent('', text);
  const form = { kind: 'memory', category: 'links', sourceMessageId: null, payloadInput } as const;
  const operationId = crypto.randomUUID();
  return togetherApi.create(await prepareTogetherBody(ada.userId, form, target, operationId));
}

test('a lost answer makes no second item, and a changed form a new one', async () => {
  // Meant for the third press: the first two fail at the create request and never reach onPost.
  post.mockResolvedValueOnce(false);
  await show({ kind: 'memory', creating: true });
  await field('What should we remember?').fill('The red door');
  const fault = { path: '/api/together', method: 'POST', kind: 'lose-answer' } as const;
  await controlServer({ fault: { ...fault, times: 2 } });
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const propose = button('Approve and propose this memory');
  const items = async () => (await togetherApi.list(target.dialogId)).items;
  // The server takes the first request and its reply is lost. The second press has the same
  // fingerprint, so useCreation sends the kept body with its old operationId and the count stays
  // at 1.
  for (let press = 0; press < 2; press += 1) {
    await propose.click();
    await expect.element(page.getByRole('alert')).toBeVisible();
    // run ignores a press while another is going, so the next one waits for the button.
    await expect.element(propose).toBeEnabled();
  }
  network.mockRestore();
  expect(await items()).toHaveLength(1);
  // Another text gives another fingerprint, hence a new operationId and a second item. Its card
  // meets the queued false, which brings the unshared notice.
  await field('What should we remember?').fill('The blue door');
  await propose.click();
  await expect.element(page.getByText('The chat card could not be sent')).toBeVisible();
  expect(await items()).toHaveLength(2);
  await button('Share this card in chat').click();
  await expect.element(page.getByText('Shared in the chat.')).toBeVisible();
});

test('nobody approves a memory that they cannot read', async () => {
  const { id: itemId } = await proposeMemory('Under the stone');
  await actAs(bea);
  const path = `/api/together/${itemId}`;
  // An altered hmac makes the payload unreadable for Bea, and approval has to stay out of reach
  // with it.
  serve<TogetherItem>(path, (item) => ({ ...item, payload: { ...item.payload, hmac: 'AAAA' } }));
  const screen = await show({ kind: 'memory', itemId });
  await expect.element(page.getByText('Unlock your encryption identity')).toBeVisible();
  await expect.element(button('Approve shared memory')).toBeDisabled();
  await screen.unmount();
  // Without this the altered item could still come from the cache when the page is shown again.
  queryClient.clear();
  serve(path);

  await show({ kind: 'memory', itemId });
  await button('Approve shared memory').click();
  await expect.element(page.getByText('Approved by both people')).toBeVisible();
  await button('Request removal').click();
  await expect.element(page.getByText('Removal requested')).toBeVisible();
  await expect.element(button(/removal/)).not.toBeInTheDocument();
});

function askForAnswers() {
  // Both options cost 5 and have no day, so the budgets of 9 and 12.5 used below rule out neither.
  const option = (label: string) => ({ id: crypto.randomUUID(), label, cost: 5, at: null });
  return togetherApi.create({
    kind: 'agreement',
    dialogId: target.dialogId,
    operationId: crypto.randomUUID(),
    title: 'Where?',
    currency: 'USD',
    options: [option('Lake'), option('Opera')],
    memberIds: [ada.userId, bea.userId],
    expiresAt: new Date(Date.now() + 3_600_000).toISOString(),
  });
}

test('answers start from those given before, and end with the time for them', async () => {
  const { id: itemId } = await askForAnswers();
  const screen = await show({ kind: 'agreement', itemId });
  // A Persian zero: it has to be read as a number and kept, and not taken for an empty field. It
  // comes back as 0.
  await field('My maximum travel distance (km)').fill('۰');
  await field('My maximum budget').fill('12.5');
  await button('Submit my private answer').click();
  await expect.element(button('Update my private answer')).toBeVisible();
  await screen.unmount();

  const again = await show({ kind: 'agreement', itemId });
  await expect.element(field('My maximum travel distance (km)')).toHaveValue('0');
  await expect.element(field('My maximum budget')).toHaveValue('12.5');
  // This is no number, so the budget stored before, 12.5, must remain.
  await field('My maximum budget').fill('many');
  await button('Update my private answer').click();
  expect((await togetherApi.get(itemId)).myAnswer?.budget).toBe(12.5);
  await again.unmount();

  const path = `/api/together/${itemId}`;
  // An end long past closes the answering: withdrawing stays possible, changing does not.
  serve<TogetherItem>(path, (item) => ({ ...item, expiresAt: '2020-01-01T00:00:00Z' }));
  queryClient.clear();
  await show({ kind: 'agreement', itemId });
  await expect.element(button('Delete my private answer')).toBeVisible();
  await expect.element(button('Update my private answer')).not.toBeInTheDocument();
  serve(path);
});

test('the last private answer has not failed when the word of its arrival is lost', async () => {
  const { id: itemId } = await askForAnswers();
  const limits = { budget: 9, maxDistance: 9, from: '00:00', to: '23:59', offset: 0 };
  // Bea answers first, which leaves Ada's answer as the last one and the one that settles the
  // agreement.
  await actAs(bea);
  await togetherApi.respond(itemId, { ...limits, preferred: [], excluded: [], distances: {} });
  await actAs(ada);
  await show({ kind: 'agreement', itemId });
  await field('My maximum budget').fill('12.5');
  const path = `/api/together/${itemId}/response`;
  // The answer reaches the server and only the reply is lost, so the page has to find the match by
  // reading again and show no alert.
  await controlServer({ fault: { path, times: 1, kind: 'lose-answer' } });
  await button('Submit my private answer').click();
  await expect.element(page.getByText('These options work for everyone')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test.each([-3, 3])(
  'a clock that is off by %i days leaves everybody two days to answer',
  async (days) => {
    // Only Date is faked, so waiting still works. At -3 an end of two days by the device's own
    // clock would lie a day in the server's past, -3 + 2 = -1; at 3 it would be five days off.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + days * 86_400_000 });
    await show({ kind: 'agreement', creating: true });
    await field('What are we deciding?').fill('Where?');
    await field('Option 1').fill('Lake');
    await field('Option 2').fill('Opera');
    await button('Invite private answers').click();
    await button('Submit my private answer').click();
    await expect.element(button('Update my private answer')).toBeVisible();
  },
);

test('in a group only the agreement works', async () => {
  const group = await createGroup(ada, bea);
  await show({ kind: 'conditional', creating: true }, group);
  await expect.element(page.getByText('Made for two people')).toBeVisible();
  await page.getByRole('tab', { name: 'Blind agreement' }).click();
  await button('Create').click();
  await expect.element(button('Invite private answers')).toBeDisabled();
  // elements takes what is there at once, so it is polled until both boxes have appeared.
  await expect.poll(() => page.getByRole('checkbox').elements().length).toBe(2);
});

test('a card shows nothing of an item from another conversation', async () => {
  const { id: itemId } = await proposeMemory('Under the stone');
  const card = (dialogId: number) =>
    render(
      <QueryClientProvider client={queryClient}>
        <MemoryRouter>
          <TogetherChatCard itemId={itemId} dialogId={dialogId} />
        </MemoryRouter>
      </QueryClientProvider>,
    );
  await card(target.dialogId);
  await expect.element(button(/Under the stone/)).toBeVisible();
  // Both cards stay on the page, so a count of one button means that the second, with a dialogId
  // that does not fit, has added none.
  await card(target.dialogId + 1);
  expect(page.getByRole('button').elements()).toHaveLength(1);
});

test('people of all kinds can use every form', async () => {
  for (const kind of ['agreement', 'memory', 'conditional'] as const) {
    const screen = await show({ kind, creating: true });
    await expect.element(page.getByRole('dialog')).toBeVisible();
    if (kind === 'conditional') {
      await page.getByLabelText('Unlock when').selectOptions('At a place');
    }
    expect(await findBarriers()).toEqual([]);
    expect(findCutOff()).toEqual([]);
    await screen.unmount();
  }
});
