import type { Page } from '@playwright/test';
import type { TestAccount } from '../server/control.ts';
import { expect } from './world.ts';

export async function fillSignIn(page: Page, identifier: string, password: string): Promise<void> {
  await page.getByLabel('Email address or username').fill(identifier);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Enter Osmire' }).click();
}

export async function signIn(page: Page, { username, password }: TestAccount): Promise<void> {
  await page.goto('/login');
  await fillSignIn(page, username, password);
  await expect(page).toHaveURL(/\/chat/);
}

/** An account gets its keys on the first device that signs in to it. */
export async function keepRecoveryKey(page: Page): Promise<void> {
  const dialog = page.getByRole('dialog', { name: 'Save your recovery key' });
  await dialog.getByRole('checkbox').check();
  await dialog.getByRole('button', { name: 'Done' }).click();
  await expect(dialog).toBeHidden();
}
