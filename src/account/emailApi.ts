import { repeatIfLost } from '@/api/askAgain';
import { apiPost } from '@/api/client';
import { isApiError, mayBeDone } from '@/api/errors';
import { inTime } from '@/api/inTime';
import { text } from '@/i18n/text';

type EmailCodePurpose = 'signup' | 'recover' | 'add_email';

interface CodeRequest {
  purpose?: EmailCodePurpose;
  displayName?: string;
}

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
  { purpose = 'signup', displayName }: CodeRequest = {},
): Promise<SentEmailCode> {
  const request = { email: email.trim(), purpose, displayName: displayName || undefined };
  return repeatIfLost(() => apiPost('/api/auth/email/send-code', request, { signal: inTime() }));
}

/** How long a server that has just sent a code refuses to send another. */
const RESEND_SECONDS = 60;

/**
 * For screens that show the field for a code only when one is on its way. It may be there already, though the answer was
 * lost: then the server refuses to send another so soon.
 */
export async function sendFirstEmailCode(
  email: string,
  request?: CodeRequest,
): Promise<SentEmailCode> {
  try {
    return await sendEmailCode(email, request);
  } catch (error) {
    if (!isApiError(error) || error.code !== 'RATE_LIMITED') throw error;
    return { email: email.trim(), resendAfterSeconds: RESEND_SECONDS, delivered: true };
  }
}

/**
 * The last code that was checked without an answer. A right one serves once, and would count as wrong from then on: the
 * server refuses both alike, so nobody can tell them apart.
 */
let unansweredCode = '';

export async function verifyEmailCode(
  email: string,
  code: string,
  { purpose = 'signup' }: Pick<CodeRequest, 'purpose'> = {},
): Promise<EmailProof> {
  const request = { email: email.trim(), code: code.trim(), purpose };
  const words = JSON.stringify(request);
  const verify = () =>
    apiPost<EmailProof>('/api/auth/email/verify-code', request, { signal: inTime() }).catch(
      (error: unknown) => {
        if (mayBeDone(error)) unansweredCode = words;
        throw error;
      },
    );
  try {
    return await repeatIfLost(verify);
  } catch (error) {
    const mayBeSpent = unansweredCode === words && isApiError(error) && error.code === 'VALIDATION';
    if (!mayBeSpent) throw error;
    const isNewSent = await sendEmailCode(email, { purpose }).catch(() => null);
    throw new Error(
      isNewSent
        ? text('The connection broke off while the code was checked. A new one is on its way.')
        : text(
            'The connection broke off while the code was checked. If it is the one from the email, it is used up: ask for a new one. Otherwise, type it again.',
          ),
    );
  }
}

export function attachEmail(email: string, emailTicket: string): Promise<{ email: string }> {
  return apiPost('/api/auth/email/attach', { email: email.trim(), emailTicket });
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
