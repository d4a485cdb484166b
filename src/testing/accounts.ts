import { type CurrentUser, type ServerUser, toCurrentUser } from '@/contract/users';
import { useAuthStore } from '@/session/authStore';
import type { TestAccount } from '../../server/control';
import { whenQuiet } from './network';
import { controlServer } from './world';

/** The password of every test account that names no other. */
export const testPassword = 'open sesame 12';

/** Adds an account to the test server and signs this browser in to it, without the password exchange. */
export async function registerTestAccount(account: Partial<TestAccount> = {}): Promise<ServerUser> {
  const username = `user_${crypto.randomUUID().slice(0, 8)}`;
  const { user } = await controlServer({
    account: { username, password: testPassword, ...account },
  });
  if (user === undefined) throw new Error('The test server made no account.');
  return user;
}

/** Signs out whoever uses this page: what was begun for them must not reach the server in the new one's name. */
export async function signInNewAccount(): Promise<CurrentUser> {
  const { setAuthenticated, setUnauthenticated } = useAuthStore.getState();
  setUnauthenticated();
  await whenQuiet();
  const user = toCurrentUser(await registerTestAccount());
  setAuthenticated(user);
  return user;
}

/** The code that the server would have mailed to this address. */
export async function lastEmailCode(email: string): Promise<string> {
  const { code } = await controlServer({ codeFor: email });
  if (!code) throw new Error(`No code was sent to ${email}.`);
  return code;
}
