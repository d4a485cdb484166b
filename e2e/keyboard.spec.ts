/*
 * Walks through the app with the keyboard alone and asks after each action where the focus went.
 * `walkTo` starts from whatever has the focus, so each step depends on where the one before it
 * ended, and they cannot change places. The three groups are made on the server beforehand, to
 * give the list of chats a known order.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './device.ts';

/**
 * Matches nothing when no element has the focus, so a count of 1 means that the focus was not
 * lost.
 */
const focused = (page: Page) => page.locator(':focus');

/** Walks with a key until something of this name has the focus. */
async function walkTo(page: Page, name: RegExp, key = 'Tab'): Promise<void> {
  // Looks before it presses, so an element that already has the focus costs no key. The limit ends
  // a walk that goes in circles.
  for (let steps = 0; steps < 60; steps += 1) {
    // `evaluateAll` does not wait and accepts an empty list, so a lost focus gives an empty label
    // instead of a timeout. An empty `aria-label` falls back to the text.
    const label = await focused(page).evaluateAll(([element]) =>
      element ? element.getAttribute('aria-label') || element.textContent : '',
    );
    if (name.test(label ?? '')) return;
    await page.keyboard.press(key);
  }
  throw new Error(`No key leads to ${name}.`);
}

test('somebody who never touches the mouse always knows where they are', async ({
  join,
  server,
}) => {
  test.setTimeout(180_000);
  const [mina, omid] = await Promise.all([join('mina'), join('omid')]);
  const { page } = mina.device;
  const { keyboard } = page;
  const userIds = [mina.userId, omid.userId];
  // Made one after another, because the first step counts on the newest standing on top: Caves,
  // Boats, Alps.
  for (const title of ['Alps', 'Boats', 'Caves']) {
    await server.addConversation({ type: 'group', userIds, title });
  }
  // What looks after a lost focus comes with the connection.
  const connecting = page.waitForEvent('websocket');
  await page.reload();
  const row = (name: string) =>
    page.getByRole('list', { name: 'Chats' }).getByRole('link', { name: new RegExp(name) });
  await expect(row('Alps')).toBeVisible();
  await connecting;
  await page.waitForLoadState('networkidle');

  await test.step('a chat that is archived leaves the next one', async () => {
    await walkTo(page, /^Caves/);
    await walkTo(page, /^Boats/, 'ArrowDown');
    // Tab goes from the chat to the button of its own menu, and Enter opens that menu.
    await keyboard.press('Tab');
    await keyboard.press('Enter');
    await walkTo(page, /^Archive$/, 'ArrowDown');
    await keyboard.press('Enter');
    await expect(row('Boats')).toBeHidden();
    // The focus has to move to the chat below the archived one. The next step opens it from there
    // with Enter.
    await expect(focused(page)).toHaveText(/^Alps/);
  });

  await test.step('the menu of a message keeps the keys, and gives them back', async () => {
    await keyboard.press('Enter');
    const field = page.getByRole('textbox', { name: 'Message' });
    await expect(field).toBeFocused();
    for (const words of ['North gate', 'At nine', 'Bring tea']) {
      await keyboard.type(words);
      await keyboard.press('Control+Enter');
      // Each message must be visible before the next is typed, which fixes the order that the
      // arrow keys rely on below.
      await expect(page.getByRole('article', { name: new RegExp(words) })).toBeVisible();
    }
    await walkTo(page, /Bring tea/, 'Shift+Tab');
    // One up from the newest message is `At nine`, the one that will be deleted.
    await keyboard.press('ArrowUp');
    await keyboard.press('Enter');
    const menu = page.getByRole('dialog', { name: 'Message actions' });
    await expect(menu.locator(':focus')).toHaveCount(1);
    await keyboard.press('Tab');
    // Tab must stay within the menu, so after the press the focused element is still one of its
    // own.
    await expect(menu.locator(':focus')).toHaveCount(1);
    await walkTo(page, /^Delete$/, 'ArrowDown');
    await keyboard.press('Enter');
    await expect(page.getByRole('dialog', { name: 'Delete message?' })).toBeFocused();
    await walkTo(page, /^Delete for me$/);
    await keyboard.press('Enter');
    await expect(page.getByRole('article', { name: /At nine/ })).toBeHidden();
    // The deleted message cannot take the focus back, so the one after it gets it.
    await expect(page.getByRole('article', { name: /Bring tea/ })).toBeFocused();
  });

  await test.step('Escape closes the lobby of a room, and only that', async () => {
    await walkTo(page, /Start a room/, 'Shift+Tab');
    await keyboard.press('Enter');
    await expect(page.getByRole('button', { name: 'Back to chat' })).toBeFocused();
    await keyboard.press('Escape');
    await expect(page.getByRole('heading', { name: 'Ready to join?' })).toBeHidden();
    // The focus returns to the button that opened the lobby, which also shows that the chat behind
    // it is still open.
    await expect(page.getByRole('button', { name: 'Start a room' })).toBeFocused();
  });

  await test.step('a screen that opens has the next press of Tab', async () => {
    await walkTo(page, /^Boards$/);
    await keyboard.press('Enter');
    // With the focus on the main area, the next Tab goes into the new screen and not on through
    // the navigation.
    await expect(page.getByRole('main')).toBeFocused();
    await walkTo(page, /^New board$/);
    await keyboard.press('Enter');
    await expect(page.getByRole('textbox', { name: 'Board name' })).toBeFocused();
    await keyboard.type('Huts');
    await keyboard.press('Enter');
    await expect(page.getByRole('heading', { name: 'Huts' })).toBeVisible();
    // The field for the name is gone with its form, so the focus must have been given to something
    // else. The next Tab shows that it lies just before the first button of the board.
    await expect(focused(page)).toHaveCount(1);
    await keyboard.press('Tab');
    await expect(page.getByRole('button', { name: 'All boards' })).toBeFocused();
  });

  await test.step('so does a section of the settings, past the rest of their menu', async () => {
    await walkTo(page, /^Open account menu$/);
    await keyboard.press('Enter');
    await walkTo(page, /^Settings$/, 'ArrowDown');
    await keyboard.press('Enter');
    await expect(page.getByRole('main')).toBeFocused();
    await walkTo(page, /^Performance$/);
    await keyboard.press('Enter');
    await expect(page.getByRole('heading', { name: 'Quick presets' })).toBeVisible();
    // The focus was on an entry of the settings menu. One Tab must now reach the first button of
    // the section, not the next entry.
    await keyboard.press('Tab');
    await expect(page.getByRole('button', { name: 'Best quality' })).toBeFocused();
  });
});
