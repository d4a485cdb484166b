/*
 * Changes a password by SRP. `provePassword` proves the current one, and the new salt and verifier
 * travel in the same request as that proof, so neither password is sent.
 */
import { apiPost } from '@/api/client';
import { text } from '@/i18n/text';
import { provePassword } from './passwordProof';
import { computeVerifier, generateSalt, getSrpGroup } from './srp';

interface PasswordChange {
  username: string;
  currentPassword: string;
  newPassword: string;
}

export async function changePassword({
  username,
  currentPassword,
  newPassword,
}: PasswordChange): Promise<void> {
  const group = await getSrpGroup();
  // The server's own proof is checked after that request, so on a refusal the change may already
  // have been made.
  await provePassword({
    group,
    identity: username,
    password: currentPassword,
    begin: (A) =>
      apiPost<{ salt: string; B: string; changeSessionId: string }>(
        '/api/user/change-password/challenge',
        { A },
      ),
    finish: async (M1, { changeSessionId }) => {
      // The challenge's salt belongs to the current password; the new one gets its own.
      const newSalt = generateSalt();
      const newVerifier = await computeVerifier(username, newPassword, newSalt, group);
      return apiPost<{ M2: string }>('/api/user/change-password', {
        M1,
        changeSessionId,
        newSalt,
        newVerifier,
      });
    },
    refusal: text('Server identity could not be verified. Treat the password change as untrusted.'),
  });
}
