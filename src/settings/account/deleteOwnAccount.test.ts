/*
 * Checks that deleteOwnAccount tells a lost answer from a refusal. Only when the account is gone
 * may the device sign out and erase the vault key; otherwise both must stay.
 */
import { expect, test } from 'vitest';
import { useAuthStore } from '@/session/authStore';
import { currentSession } from '@/session/session';
import { requireVaultKey, vaultRequest, vaultStores } from '@/storage/localVault';
import { signInNewAccount, testPassword } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { deleteOwnAccount } from './deleteOwnAccount';

test.each([
  ['is lost on its way', 'lose-answer', true],
  ['is a refusal', 'refuse', false],
] as const)(
  'when the answer %s, the device looks whether the account is gone',
  async (_, kind, isGone) => {
    const { id } = await signInNewAccount();
    // A key has to be there beforehand, or finding none at the end would prove nothing.
    await requireVaultKey(id);
    // Taken before the deletion, since afterwards nobody is signed in.
    const session = currentSession();
    if (session === null) throw new Error('Nobody is signed in.');
    const path = '/api/user/account';
    await controlServer({ fault: { path, method: 'DELETE', kind, status: 503, times: 1 } });
    const deletion = deleteOwnAccount(session, testPassword);
    // A lost answer must not reach the caller as an error, while a refusal must come through with
    // its own status, 503.
    if (isGone) await deletion;
    else await expect(deletion).rejects.toMatchObject({ status: 503 });

    expect(useAuthStore.getState().user === null).toBe(isGone);
    const key = await vaultRequest(vaultStores.localVaultKeys, 'readonly', (store) =>
      store.get(id),
    );
    expect(key === undefined).toBe(isGone);
  },
);
