/*
 * Works the Direct Connect screens of two pages. `linkDevices` has to come first: it carries the
 * invite over, brings the reply back and returns when both show their messages, after which
 * `writeNearby` and `messagesOf` can be used. Without `say`, a screen is taken to be in English.
 */
import type { Page } from '@playwright/test';
import { inEnglish, type Say } from './language.ts';
import { expect } from './world.ts';

/** A screen of Direct Connect, and the language of its person. */
export interface Nearby {
  page: Page;
  say?: Say;
}

const press = ({ page, say = inEnglish }: Nearby, name: string) =>
  page.getByRole('button', { name: say(name) }).click();

const ownCode = ({ page, say = inEnglish }: Nearby, title: string) =>
  page.getByRole('textbox', { name: say(title) });

async function enterCode(nearby: Nearby, code: string): Promise<void> {
  const { page, say = inEnglish } = nearby;
  await page.getByRole('textbox', { name: say('Peer code') }).fill(code);
  await press(nearby, 'Use peer code');
}

/** Carries the codes of both from one screen to the other. */
export async function linkDevices(inviter: Nearby, other: Nearby): Promise<void> {
  await press(inviter, 'Create invite');
  const invite = ownCode(inviter, 'Your invite code');
  // The code appears some time after the press. Read at once, the field could still be empty.
  await expect(invite).not.toHaveValue('');
  await enterCode(other, await invite.inputValue());
  // The field may still show the reply to an earlier invite.
  const { page, say = inEnglish } = other;
  const isReady =
    'Reply ready. Copy your reply above and send it back. Keep this screen open while they connect.';
  // This status belongs to the new reply, so the code read next answers the invite just entered.
  await expect(page.getByRole('status').filter({ hasText: say(isReady) })).toBeVisible();
  await enterCode(inviter, await ownCode(other, 'Your reply code').inputValue());
  // The link has two ends, and either may be ready later than the other.
  for (const nearby of [inviter, other]) await expect(messagesOf(nearby)).toBeVisible();
}

export const messagesOf = ({ page, say = inEnglish }: Nearby) =>
  page.getByRole('log', { name: say('Messages') });

export async function writeNearby({ page, say = inEnglish }: Nearby, text: string): Promise<void> {
  await page.getByRole('textbox', { name: say('Direct message') }).fill(text);
  await page.keyboard.press('Enter');
}
