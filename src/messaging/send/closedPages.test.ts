/*
 * Opens and closes eight pages of one account at random moments while they send numbered texts to
 * a direct dialog, a group and a channel. Whatever a page reported as queued is noted per
 * conversation. A last page then empties the outbox, and the other person reads each conversation
 * to check for loss, doubles and order.
 */
import { expect, test } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { getMessages } from '@/messaging/api/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { createChannel, createDirect, createGroup } from '@/testing/conversations';
import { disconnect, meetPeople } from '@/testing/device';
import { openOtherTab } from '@/testing/otherTab';
import { actAs } from '@/testing/people';
import { chooseSeed, seededRandom } from '@/testing/random';
import { controlServer } from '@/testing/world';
import type { SendTarget } from './sealOutgoing';

/**
 * Stands in the test's name, so the random choices of a failed run can be repeated; the timing of
 * the network still varies.
 */
const seed = chooseSeed();
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Signing in comes before the key state is resolved, and both before the page is handed out, so a
 * test can send at once.
 */
async function openApp(user: CurrentUser) {
  const tab = openOtherTab();
  const [device, { resolveKeyState }, { sendTextMessage }] = await Promise.all([
    tab.load<typeof import('@/testing/device')>('/src/testing/device.ts'),
    tab.load<typeof import('@/crypto/identity/keyService')>('/src/crypto/identity/keyService.ts'),
    tab.load<typeof import('./sendText')>('/src/messaging/send/sendText.ts'),
  ]);
  device.signIn(user);
  await resolveKeyState(user.id);
  return { ...device, sendTextMessage, close: tab.close };
}

test(`what the outbox has stored arrives once and in its order, whenever pages close (VITE_SEED=${seed})`, {
  timeout: 180_000,
}, async () => {
  const random = seededRandom(seed);
  const [ada, bea] = await meetPeople();
  disconnect();
  const targets = [
    await createDirect(ada, bea),
    await createGroup(ada, bea),
    await createChannel(ada, bea),
  ];
  const user = { id: ada.userId, username: ada.username } as CurrentUser;
  const stored = targets.map((): string[] => []);

  const pages = 8;
  let written = 0;
  for (let page = 0; page < pages; page += 1) {
    const app = await openApp(user);
    // Not awaited, so that sends also start before the connection stands.
    void app.connect();
    const sends: Promise<void>[] = [];
    for (let i = 0; i < 6; i += 1) {
      const which = Math.floor(random() * targets.length);
      const target = targets[which] as SendTarget;
      written += 1;
      const text = String(written);
      // Only a send that resolved to true is expected to arrive. One cut off by the closing page
      // promises nothing.
      const sent = app.sendTextMessage({ ...target, text }).then((isQueued) => {
        if (isQueued) stored[which]?.push(text);
      });
      sends.push(sent);
      if (random() < 0.2) await controlServer({ dropSockets: true });
      await wait(random() * 60);
    }
    // Waits for the first send that succeeds and leaves the others to be caught midway by the
    // closing.
    await Promise.any(sends);
    await wait(random() * 100);
    app.close();
  }

  const app = await openApp(user);
  await app.connect();
  for (const { dialogId } of targets) {
    await expect.poll(() => app.pendingOutboxMessages(dialogId), { timeout: 20_000 }).toEqual([]);
  }
  app.close();
  await actAs(bea);
  for (const [i, { dialogId }] of targets.entries()) {
    // At most 8 × 6 = 48 messages exist, so one page holds them all.
    const { messages } = await getMessages(dialogId, { limit: 200 });
    const texts: (string | null)[] = [];
    for (const message of messages) {
      const text = await readMessageForAdvisor(message, bea.userId, new AbortController().signal);
      texts.push(text);
    }
    expect(texts).not.toContain(null);
    // The numbers rise as they are written: ['1', '3', '3'] fails for its double and ['3', '1']
    // for its order. Comparing as numbers puts '10' after '9'.
    expect(texts).toEqual([...new Set(texts)].sort((a, b) => Number(a) - Number(b)));
    // More may arrive than was noted, since a page can close after storing a text but before its
    // promise resolves.
    expect(texts).toEqual(expect.arrayContaining(stored[i] ?? []));
  }
  expect(stored.flat().length).toBeGreaterThanOrEqual(pages);
});
