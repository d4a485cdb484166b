import type { ServerUser } from '@/account/currentUser';
import type { TestAccount } from '../../server/control';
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

/** The code that the server would have mailed to this address. */
export async function lastEmailCode(email: string): Promise<string> {
  const { code } = await controlServer({ codeFor: email });
  if (!code) throw new Error(`No code was sent to ${email}.`);
  return code;
}
