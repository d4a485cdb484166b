import { repeatIfLost } from '@/api/askAgain';
import { apiPost } from '@/api/client';
import { mayBeDone } from '@/api/errors';
import { inTime } from '@/api/inTime';
import { computeVerifier, generateClientEphemeral, generateSalt, getSrpGroup } from './srp';

interface PasswordRecovery {
  email: string;
  emailTicket: string;
  username: string;
  newPassword: string;
}

/** What was sent without an answer: each verifier by its salt. */
const unanswered = new Map<string, string>();

/** Each new password has a salt of its own, so the one that the server has for the account tells whether it is set. */
async function isSet(username: string, password: string): Promise<boolean> {
  if (unanswered.size === 0) return false;
  const group = await getSrpGroup();
  const { Ahex: A } = generateClientEphemeral(group);
  const { salt } = await repeatIfLost(() =>
    apiPost<{ salt: string }>(
      '/api/auth/login/init',
      { identifier: username, A, clientType: 'web' },
      { signal: inTime() },
    ),
  );
  const verifier = unanswered.get(salt);
  if (verifier === undefined) return false;
  // Somebody may have typed another one since.
  return verifier === (await computeVerifier(username, password, salt, group));
}

export async function recoverPassword({
  email,
  emailTicket,
  username,
  newPassword,
}: PasswordRecovery): Promise<void> {
  const salt = generateSalt();
  const verifier = await computeVerifier(username, newPassword, salt, await getSrpGroup());
  const request = { email: email.trim(), emailTicket, salt, verifier };
  try {
    await apiPost('/api/auth/password/recover', request, { signal: inTime() });
  } catch (error) {
    // The ticket serves once: where only the answer was lost, another try would be refused.
    if (mayBeDone(error)) unanswered.set(salt, verifier);
    if (!(await isSet(username, newPassword).catch(() => false))) throw error;
  }
  unanswered.clear();
}
