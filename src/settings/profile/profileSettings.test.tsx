/*
 * Runs the real profile settings against a test server, whose answers can be made to fail on
 * demand, and checks what ends up in the form, in the session store and on the server. The first
 * test types into the form while the record changes underneath, then saves twice under two
 * different faults. The second uploads images directly, without rendering anything. Each signs in
 * a new account first, because both the API calls and the store need a user.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { getProfile, updateProfile } from '@/account/profileApi';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { useAuthStore } from '@/session/authStore';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { ProfileSettings } from './ProfileSettings';
import { uploadProfileImage } from './uploadProfileImage';

test('news from another device replaces only what nobody is changing here, and a refused save keeps the edits', async () => {
  await signInNewAccount();
  await render(
    <QueryClientProvider client={queryClient}>
      <ProfileSettings />
    </QueryClientProvider>,
    { wrapper: MemoryRouter },
  );
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  await field('Display name').fill('Mina');
  // This goes straight to the API and past the form, so for the rendered component it is a change
  // made elsewhere. The refetch then brings it in: the untouched bio follows the record, while the
  // typed name stays.
  await updateProfile({ displayName: 'Somebody', bio: 'Tea and maps', accentColor: '#7c5cff' });
  await queryClient.refetchQueries({ queryKey: queryKeys.profile });
  await expect.element(field('Bio')).toHaveValue('Tea and maps');
  await expect.element(field('Display name')).toHaveValue('Mina');
  const swatch = page.getByRole('button', { name: 'Use #7C5CFF' });
  await expect.element(swatch).toHaveAttribute('aria-pressed', 'true');

  // Only the accent colour goes back to empty here: Mina is still in its field after the refused
  // save, and the final record has null for the colour.
  await page.getByRole('button', { name: 'Reset' }).click();
  const path = '/api/user/profile';
  await controlServer({ fault: { path, method: 'PUT', kind: 'refuse', status: 500, times: 1 } });
  const save = page.getByRole('button', { name: 'Save changes' });
  await save.click();
  await expect.element(save).toBeEnabled();
  await expect.element(field('Display name')).toHaveValue('Mina');

  // This time the answer to one PUT is lost. The name must still reach both the store and the
  // record.
  await controlServer({ fault: { path, method: 'PUT', kind: 'lose-answer', times: 1 } });
  await save.click();
  await expect.poll(() => useAuthStore.getState().user?.displayName).toBe('Mina');
  expect(await getProfile()).toMatchObject({
    displayName: 'Mina',
    bio: 'Tea and maps',
    accentColor: null,
  });
});

test('a new avatar shows everywhere at once, a banner only in the profile', async () => {
  const user = await signInNewAccount();
  const canvas = new OffscreenCanvas(900, 600);
  canvas.getContext('2d')?.fillRect(0, 0, 300, 300);
  const picture = new File([await canvas.convertToBlob()], 'me.png', { type: 'image/png' });

  // The banner goes first, so that the store can be compared with the user from sign-in before the
  // avatar changes it.
  await uploadProfileImage(picture, 'banner');
  expect(useAuthStore.getState().user).toEqual(user);
  await uploadProfileImage(picture, 'avatar');
  const { avatarUrl, bannerUrl } = await getProfile();
  expect(bannerUrl).toMatch(/^\/uploads\//);
  expect(avatarUrl).toMatch(/^\/uploads\//);
  expect(useAuthStore.getState().user?.avatarUrl).toBe(avatarUrl);
});
