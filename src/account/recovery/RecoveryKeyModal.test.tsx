/*
 * Puts a freshly made recovery key into the store, renders the modal in a wide and in a small
 * window, and checks that Done lies inside both the dialog and the window. It then ticks the
 * checkbox to see Done become usable.
 */
import '@/appearance/styles.css';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { newRecoveryKey } from '@/crypto/protocol/recovery/recoveryKey';
import { RecoveryKeyModal } from './RecoveryKeyModal';

afterEach(() => useE2eeStore.getState().setPendingRecovery(null));

test.each([
  [1280, 720],
  [320, 480],
])('in a window of %i by %i the way out of the recovery key is in sight', async (...size) => {
  await page.viewport(...size);
  useE2eeStore.getState().setPendingRecovery(newRecoveryKey().display);
  await render(<RecoveryKeyModal />);
  const done = page.getByRole('button', { name: 'Done' });
  // A dialog that is still moving would give positions that change after they are read, so
  // measuring waits for the running animations.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  const { top, bottom } = done.element().getBoundingClientRect();
  const lowest = page.getByRole('dialog').element().getBoundingClientRect().bottom;
  expect([top > 0, bottom <= Math.min(lowest, innerHeight)]).toEqual([true, true]);
  await expect.element(done).toBeDisabled();
  await page.getByRole('checkbox').click();
  await expect.element(done).toBeEnabled();
});
