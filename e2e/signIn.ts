import type { Page } from '@playwright/test';
import type { TestAccount } from '../server/control.ts';
import { inEnglish } from './language.ts';
import { expect, type ServerControl } from './world.ts';

export async function fillSignIn(
  page: Page,
  identifier: string,
  password: string,
  say = inEnglish,
): Promise<void> {
  await page.getByLabel(say('Email address or username')).fill(identifier);
  await page.getByLabel(say('Password'), { exact: true }).fill(password);
  await page.getByRole('button', { name: say('Enter Osmire') }).click();
}

export async function signIn(page: Page, { username, password }: TestAccount): Promise<void> {
  await page.goto('/login');
  await fillSignIn(page, username, password);
  await expect(page).toHaveURL(/\/chat/);
}

export async function signOut(page: Page, say = inEnglish): Promise<void> {
  await page.getByRole('button', { name: say('Open account menu') }).click();
  await page.getByRole('menuitem', { name: say('Sign out') }).click();
  await expect(page.getByRole('heading', { name: say('Welcome back') })).toBeVisible();
}

/** An account gets its keys on the first device that signs in to it. Gives the recovery key. */
export async function keepRecoveryKey(page: Page, say = inEnglish): Promise<string> {
  const dialog = page.getByRole('dialog', { name: say('Save your recovery key') });
  const recoveryKey = await dialog.getByText(/^(\w{4}-){12}\w{4}$/).innerText();
  await dialog.getByRole('checkbox').check();
  await dialog.getByRole('button', { name: say('Done') }).click();
  await expect(dialog).toBeHidden();
  return recoveryKey;
}

/** Somebody new signs in here, and keeps the recovery key. Gives the id of the account. */
export async function enterNew(
  server: ServerControl,
  page: Page,
  username: string,
  say = inEnglish,
): Promise<number> {
  const password = `${username} keeps this`;
  const userId = await server.addAccount({ username, password });
  await page.goto('/login');
  await fillSignIn(page, username, password, say);
  await keepRecoveryKey(page, say);
  return userId;
}

/** What a device asks for before it can read anything of an account that has keys already. */
export async function restoreKeys(page: Page, recoveryKey: string, say = inEnglish): Promise<void> {
  const gate = page.getByRole('dialog', { name: say('Restore your encryption') });
  await gate.getByLabel(say('Recovery key')).fill(recoveryKey);
  await gate.getByRole('button', { name: say('Restore encryption') }).click();
  await expect(gate).toBeHidden();
}
