import { computeVerifier, generateSalt, getSrpGroup } from '@/account/password/srp';
import { apiPost } from '@/api/client';
import { text } from '@/i18n/text';

type EmailCodePurpose = 'signup' | 'recover' | 'add_email';

interface SentEmailCode {
  email: string;
  resendAfterSeconds: number;
  /** False when the server could not send mail. */
  delivered: boolean;
}

export interface EmailProof {
  email: string;
  /** The server's proof that the address was confirmed; handed back with the next call. */
  emailTicket: string;
  username?: string;
}

class RecoveryProofError extends Error {
  override readonly name = 'RecoveryProofError';
  readonly code = 'RECOVERY_NO_ACCOUNT';
}

export function sendEmailCode(
  email: string,
  { purpose = 'signup', displayName }: { purpose?: EmailCodePurpose; displayName?: string } = {},
): Promise<SentEmailCode> {
  return apiPost('/api/auth/email/send-code', {
    email: email.trim(),
    purpose,
    displayName: displayName || undefined,
  });
}

export function verifyEmailCode(
  email: string,
  code: string,
  { purpose = 'signup' }: { purpose?: EmailCodePurpose } = {},
): Promise<EmailProof> {
  return apiPost('/api/auth/email/verify-code', {
    email: email.trim(),
    code: code.trim(),
    purpose,
  });
}

export function attachEmail(email: string, emailTicket: string): Promise<{ email: string }> {
  return apiPost('/api/auth/email/attach', { email: email.trim(), emailTicket });
}

export function requestRecoveryCode(email: string): Promise<SentEmailCode> {
  return sendEmailCode(email, { purpose: 'recover' });
}

export async function verifyRecoveryCode(
  email: string,
  code: string,
): Promise<EmailProof & { username: string }> {
  const { username, ...proof } = await verifyEmailCode(email, code, { purpose: 'recover' });
  if (!username) {
    throw new RecoveryProofError(text('Recovery proof did not identify an account.'));
  }
  return { ...proof, username };
}

interface PasswordRecovery {
  email: string;
  emailTicket: string;
  username: string;
  newPassword: string;
}

export async function recoverPassword({
  email,
  emailTicket,
  username,
  newPassword,
}: PasswordRecovery): Promise<void> {
  const salt = generateSalt();
  const verifier = await computeVerifier(username, newPassword, salt, await getSrpGroup());
  await apiPost('/api/auth/password/recover', { email: email.trim(), emailTicket, salt, verifier });
}
