/*
 * Runs the client's own account functions against the test server, so each test covers both sides
 * of registering, signing in, reauthenticating, recovering and changing a password. Every test
 * starts in a fresh world and reads the codes it needs from the last email sent there. Time limits
 * are reached by moving the server's clock instead of waiting.
 */
import { beforeEach, expect, test } from 'vitest';
import { loginWithPassword, reauthenticate, registerAccount } from '@/account/accountApi';
import {
  attachEmail,
  sendEmailCode,
  verifyEmailCode,
  verifyRecoveryCode,
} from '@/account/emailApi';
import { changePassword } from '@/account/password/changePassword';
import { recoverPassword } from '@/account/password/recoverPassword';
import { apiPost } from '@/api/client';
import { fetchCurrentUser } from '@/session/fetchCurrentUser';
import { logoutRequest } from '@/session/finishSignOut';
import { lastEmailCode, registerTestAccount, testPassword } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

const MINUTE = 60_000;
const NEW_PASSWORD = 'another long sentence';

beforeEach(enterFreshWorld);

/**
 * Goes through the whole confirmation and returns the address with the ticket that registering or
 * attaching needs. The purpose must be the same in both calls, because a code is refused for
 * another one.
 */
async function confirmedEmail(email: string, purpose: 'signup' | 'add_email') {
  await sendEmailCode(email, { purpose });
  return verifyEmailCode(email, await lastEmailCode(email), { purpose });
}

test('registers, and signs in by username or address in any letter case', async () => {
  // The spaces and capitals are there on purpose: the account must end up with the trimmed,
  // lower-case address.
  const { email, emailTicket } = await confirmedEmail(' Ali@Example.org ', 'signup');
  const { user, sessionIssued } = await registerAccount({
    username: 'Ali_1',
    password: testPassword,
    email,
    emailTicket,
    encryptionMode: 'standard',
  });
  expect(user).toMatchObject({
    username: 'Ali_1',
    email: 'ali@example.org',
    emailVerified: true,
    encryptionMode: 'standard',
  });
  expect(sessionIssued).toBe(true);

  // Registering has already opened a session; without signing out, the checks below could pass on
  // that one.
  await logoutRequest();
  await expect(fetchCurrentUser()).rejects.toMatchObject({ status: 401 });
  // The second round signs in while the session of the first is still open, which must work too.
  for (const identifier of ['aLI_1', 'ALI@example.org']) {
    expect((await loginWithPassword(identifier, testPassword)).user).toEqual(user);
    await expect(fetchCurrentUser()).resolves.toEqual(user);
  }
});

test('a taken name costs neither the account nor the confirmed address', async () => {
  await registerTestAccount({ username: 'ali' });
  const { email, emailTicket } = await confirmedEmail('new@example.org', 'signup');
  // Each call hands in the same ticket, so the test shows which attempt uses it up.
  const register = (username: string) =>
    registerAccount({ username, password: testPassword, email, emailTicket });
  // Refused for the name, which is taken in any letter case, before the ticket is touched.
  await expect(register('ALI')).rejects.toMatchObject({ status: 409 });
  await expect(register('new_ali')).resolves.toMatchObject({ user: { email } });
  // This name is free, so the refusal comes from the address or its spent ticket.
  await expect(register('another')).rejects.toMatchObject({ status: 409 });
});

test('guessing passwords leads nowhere, and does not tell who is here', async () => {
  await registerTestAccount({ username: 'ali', email: 'ali@example.org' });
  // Calls the route directly, because loginWithPassword does not return the challenge that has to
  // be compared.
  const challenge = (identifier: string) =>
    apiPost<{ srpIdentity: string; salt: string; B: string }>('/api/auth/login/init', {
      identifier,
      A: 'abcdef',
      clientType: 'web',
    });
  // A known and an unknown name, each as username and as address; all four must look alike.
  for (const identifier of ['ali', 'nobody', 'ali@example.org', 'nobody@example.org']) {
    const [first, second] = [await challenge(identifier), await challenge(identifier)];
    // No @ may appear, even when an address was typed, or it would show that no username was
    // found.
    expect(first.srpIdentity).toMatch(/^\w+$/);
    expect(first.salt).toMatch(/^[0-9a-f]{64}$/);
    expect(second).toMatchObject({ srpIdentity: first.srpIdentity, salt: first.salt });
    // The salt stays and B changes, since each exchange gets its own server half.
    expect(second.B).not.toBe(first.B);
    expect(second.B).toHaveLength(512);
  }
  for (const identifier of ['ali', 'nobody']) {
    // The challenges above do not count, because they were begun but not answered wrongly. All ten
    // attempts are therefore still there for each name.
    for (let attempt = 1; attempt <= 10; attempt += 1) {
      await expect(loginWithPassword(identifier, 'a wrong guess')).rejects.toMatchObject({
        status: 401,
      });
    }
    // Even the right password is refused now, and for the unknown name in the same way.
    await expect(loginWithPassword(identifier, testPassword)).rejects.toMatchObject({
      status: 429,
    });
  }
  // One minute more than the five for which attempts are counted.
  await controlServer({ moveClock: 6 * MINUTE });
  await loginWithPassword('ali', testPassword);
});

test('a protected change wants the password again after a while', async () => {
  const { username } = await registerTestAccount();
  const { email, emailTicket } = await confirmedEmail('ali@example.org', 'add_email');
  // Registering counts as a fresh proof of the password; after six minutes it no longer does,
  // while the email ticket is still good.
  await controlServer({ moveClock: 6 * MINUTE });
  await expect(attachEmail(email, emailTicket)).rejects.toMatchObject({
    status: 403,
    serverCode: 'REAUTH_REQUIRED',
  });
  // Answered with 403, so that a typing mistake does not sign the client out.
  await expect(reauthenticate(username, 'a wrong guess')).rejects.toMatchObject({ status: 403 });
  await reauthenticate(username, testPassword);
  // The same ticket as in the refused attempt, which did not use it up.
  await expect(attachEmail(email, emailTicket)).resolves.toEqual({ email });
  await expect(fetchCurrentUser()).resolves.toMatchObject({ email });
});

test('recovery sets a new password and ends every session', async () => {
  const email = 'ali@example.org';
  const { username } = await registerTestAccount({ email });
  await sendEmailCode(email, { purpose: 'recover' });
  const proof = await verifyRecoveryCode(email, await lastEmailCode(email));
  // The person typed an address only, so the username for the new password has to come from the
  // server.
  expect(proof.username).toBe(username);
  const recovery = { ...proof, username, newPassword: NEW_PASSWORD };
  await recoverPassword(recovery);
  await expect(fetchCurrentUser()).rejects.toMatchObject({ status: 401 });
  // A recovery proof works once.
  await expect(recoverPassword(recovery)).rejects.toMatchObject({ status: 400 });
  await expect(loginWithPassword(username, testPassword)).rejects.toMatchObject({ status: 401 });
  await loginWithPassword(email, NEW_PASSWORD);
});

test('codes are refused when they are wrong, late, guessed or asked for again at once', async () => {
  const email = 'ali@example.org';
  await sendEmailCode(email);
  await expect(sendEmailCode(email)).rejects.toMatchObject({ status: 429 });
  const code = await lastEmailCode(email);
  const wrong = code === '000000' ? '000001' : '000000';
  // The code itself is right, but it was sent for another purpose.
  await expect(verifyEmailCode(email, code, { purpose: 'recover' })).rejects.toMatchObject({
    status: 400,
  });
  // Moves past the life of the code, and also past the wait before another one may be asked for.
  await controlServer({ moveClock: 11 * MINUTE });
  await expect(verifyEmailCode(email, code)).rejects.toMatchObject({ status: 400 });

  await sendEmailCode(email);
  // After these four wrong guesses and the refusals above, even the right code gets 429 instead of
  // 400.
  for (let guess = 2; guess <= 5; guess += 1) {
    await expect(verifyEmailCode(email, wrong)).rejects.toMatchObject({ status: 400 });
  }
  await expect(verifyEmailCode(email, await lastEmailCode(email))).rejects.toMatchObject({
    status: 429,
  });

  // An address that nobody has is answered like any other.
  await expect(sendEmailCode('nobody@example.org', { purpose: 'recover' })).resolves.toMatchObject({
    resendAfterSeconds: 60,
  });
});

test('a changed password ends the sessions, after its answer', async () => {
  const { username } = await registerTestAccount();
  const change = { username, newPassword: NEW_PASSWORD };
  // A wrong current password leaves the session alive, so the next call can still succeed.
  await expect(changePassword({ ...change, currentPassword: 'wrong' })).rejects.toMatchObject({
    status: 403,
  });
  // Must resolve although it ends the session it was sent in: the answer arrives first.
  await changePassword({ ...change, currentPassword: testPassword });
  await expect(fetchCurrentUser()).rejects.toMatchObject({ status: 401 });
  await loginWithPassword(username, NEW_PASSWORD);
});
