/*
 * Runs the passkey functions of the client against the server, with a virtual authenticator in
 * place of a real device. The authenticator is added once for all tests, while the world is fresh
 * for each.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { deletePasskey, listPasskeys, loginWithPasskey, registerPasskey } from '@/account/passkeys';
import { logoutRequest } from '@/session/finishSignOut';
import { addVirtualAuthenticator } from '@/testing/authenticator';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

beforeAll(addVirtualAuthenticator);
beforeEach(enterFreshWorld);

test('adds a passkey, signs in with it, and removes it', async () => {
  const { id, username } = await registerTestAccount();
  const passkey = await registerPasskey('Desk');
  expect(passkey).toMatchObject({ label: 'Desk', lastUsedAt: null });
  // The server lists the passkeys that already exist, so the same authenticator declines to make a
  // second one.
  await expect(registerPasskey()).rejects.toMatchObject({ code: 'PASSKEY_EXISTS' });

  await logoutRequest();
  // Signs in once without a name, where the authenticator finds the account, and once with the
  // username.
  for (const options of [{}, { username }]) {
    const { user, passkeyLabel } = await loginWithPasskey(options);
    expect([user.id, passkeyLabel]).toEqual([id, 'Desk']);
  }
  expect(await listPasskeys()).toEqual([{ ...passkey, lastUsedAt: expect.any(String) }]);

  // A passkey proves no password.
  await expect(deletePasskey(passkey.id)).rejects.toMatchObject({ serverCode: 'REAUTH_REQUIRED' });
  // Acting as the user through the test control counts as a recent proof, which the passkey
  // sign-in did not.
  await controlServer({ actAs: id });
  await deletePasskey(passkey.id);
  expect(await listPasskeys()).toEqual([]);
  await expect(loginWithPasskey({ username })).rejects.toMatchObject({ status: 401 });
});

test('refuses a forged signature, and an answer that was used before', async () => {
  await registerTestAccount();
  await registerPasskey();
  await logoutRequest();
  const sent: string[] = [];
  const realFetch = window.fetch;
  // Swapped before each attempt, so one spy can forge, pass on or repeat the login request.
  let change = (body: string) => body;
  const spy = vi.spyOn(window, 'fetch').mockImplementation((input, init) => {
    if (input !== '/api/auth/passkeys/login') return realFetch(input, init);
    const body = change(String(init?.body));
    sent.push(body);
    return realFetch(input, { ...init, body });
  });
  try {
    const other = /"authenticatorData":"[^"]+"/;
    // Replaces one character near the end of the authenticator data, which the signature covers.
    change = (body) => body.replace(other, (found) => found.replace(/.(?=.{6}$)/, 'x'));
    await expect(loginWithPasskey()).rejects.toMatchObject({ status: 401 });
    change = (body) => body;
    await loginWithPasskey();
    await logoutRequest();
    const replay = sent.at(-1) ?? '';
    // Sends the earlier, correctly signed body again; its challenge was used up by the login that
    // succeeded.
    change = () => replay;
    await expect(loginWithPasskey()).rejects.toMatchObject({ status: 401 });
  } finally {
    spy.mockRestore();
  }
});
