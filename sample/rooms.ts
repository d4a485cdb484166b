import { expect } from '../e2e/device.ts';
import type { Person } from './person.ts';

/** Some members of a group meet in its room, and the server records the first one of them for a while. */
export async function meet(
  people: readonly Person[],
  dialogId: number,
  milliseconds: number,
): Promise<void> {
  const [host, ...guests] = people;
  if (host === undefined) return;
  await host.page.goto(`/chat/${dialogId}`);
  await host.button('Start a room').click();
  await host.button('Start room').click();
  await expect(host.button('Leave room')).toBeVisible();
  for (const guest of guests) {
    await guest.page.goto(`/chat/${dialogId}?room=1`);
    await guest.button('Join now').click();
    // All microphones hear the same tune, each from another note on.
    await guest.button('Turn off microphone').click();
  }
  await host.button('Record room on the server').click();
  await host.page.waitForTimeout(milliseconds);
  await host.button('Stop recording and send from the server').click();
  await expect(host.button('Record room on the server')).toBeVisible();
  for (const person of people.toReversed()) {
    await person.button('Leave room').click();
    await person.button('Back to chat').click();
  }
  await expect(host.page.getByRole('article', { name: /^Room recording/ })).toBeVisible();
}
