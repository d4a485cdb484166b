/*
 * Holds the state and the requests for putting an email address on the signed-in account.
 * submitEmail checks the address and sendCode requests a code, which moves the step to code;
 * submitCode trades the code for a proof, and holding a proof is what asks for the password.
 * attach then uses the proof, writes the address to useAuthStore and goes back to idle. Sending
 * and verifying pass through run, which keeps isBusy and error, while attach throws to its caller.
 */
import { useState } from 'react';
import {
  attachEmail,
  type EmailProof,
  sendEmailCode,
  sendFirstEmailCode,
  verifyEmailCode,
} from '@/account/emailApi';
import { emailProblem } from '@/account/registration/registrationRules';
import { useCountdown } from '@/account/registration/useCountdown';
import { describeError } from '@/api/errors';
import { translate } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { fetchCurrentUser } from '@/session/fetchCurrentUser';
import { currentSession, requireSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';

const CODE_LENGTH = 6;

/** Gives the address as the account has it now. */
async function putOnAccount({ email, emailTicket }: EmailProof): Promise<string> {
  try {
    return (await attachEmail(email, emailTicket)).email;
  } catch (failure) {
    // The answer may have been lost on its way, and its ticket serves only once.
    const user = await fetchCurrentUser().catch(() => null);
    if (user?.email?.toLowerCase() !== email.toLowerCase()) throw failure;
    return user.email;
  }
}

/** The way of an address to the account: typed, confirmed by a code, then by the password. */
export function useRecoveryEmail() {
  const user = useAuthStore((state) => state.user);
  const { secondsLeft, count } = useCountdown();
  const [step, setStep] = useState<'idle' | 'email' | 'code'>('idle');
  const [email, setEmail] = useState('');
  const [code, setCode] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isBusy, setBusy] = useState(false);
  /** The address has been confirmed, the password not yet. */
  const [proof, setProof] = useState<EmailProof | null>(null);

  // Turns a failure of the work into the shown error instead of rejecting, so callers need not
  // wait for it or catch it. isBusy ends in both cases.
  async function run(work: () => Promise<void>, onFailure?: () => void) {
    setBusy(true);
    setError(null);
    try {
      await work();
    } catch (failure) {
      onFailure?.();
      setError(describeError(failure));
    }
    setBusy(false);
  }

  const sendCode = (address = email) =>
    run(async () => {
      const displayName = user?.displayName;
      // The email step sends the first code; a resend comes from the code step and takes the other
      // call.
      const send = step === 'email' ? sendFirstEmailCode : sendEmailCode;
      const sent = await send(address, {
        purpose: 'add_email',
        ...(displayName ? { displayName } : {}),
      });
      // From here on the address is the one the server returned, and submitCode verifies the code
      // against that.
      setEmail(sent.email);
      count(sent.resendAfterSeconds);
      setCode('');
      setStep('code');
      if (!sent.delivered) {
        toast.info('Email not configured', 'The code was written to the server log.');
      }
    });

  function submitEmail() {
    // The trimmed address is handed to sendCode as an argument, because the state still holds what
    // was typed, spaces included.
    const address = email.trim();
    const problem = emailProblem(address);
    if (problem !== null) setError(translate(problem));
    else if (!isBusy) void sendCode(address);
  }

  // A caller can hand over the code itself, since the state seen here is that of the last render
  // and may lack a digit just entered.
  function submitCode(typed = code) {
    if (isBusy) return;
    // Five digits give a message and no request, so the form's button can be pressed early without
    // harm.
    if (typed.length !== CODE_LENGTH) {
      setError(translate('Enter all 6 digits from the email'));
      return;
    }
    void run(
      async () => setProof(await verifyEmailCode(email, typed, { purpose: 'add_email' })),
      () => setCode(''),
    );
  }

  /** After the password. A failure is shown by its dialog, which stands in front. */
  async function attach() {
    const session = currentSession();
    if (session === null || proof === null) return;
    setCode('');
    // Throws when the address is not on the account. The lines below are then skipped, so the
    // proof stays and the dialog remains open.
    const address = await putOnAccount(proof);
    // The user is read again after the wait, so that the update is laid over the present data and
    // not over a copy from before the request.
    const { user: present } = requireSession(session.userId);
    useAuthStore.getState().setUser({ ...present, email: address, emailVerified: true });
    setProof(null);
    setStep('idle');
    toast.success('Email confirmed', translate('{0} is now on your account.', [address]));
  }

  return {
    /** The address that the account has. */
    present: user?.email,
    step,
    email,
    code,
    error,
    isBusy,
    secondsLeft,
    asksForPassword: proof !== null,
    begin: () => {
      setEmail(user?.email ?? '');
      setError(null);
      setStep('email');
    },
    typeEmail: (typed: string) => {
      setEmail(typed);
      setError(null);
    },
    typeCode: (typed: string) => {
      setCode(typed);
      setError(null);
    },
    submitEmail,
    submitCode,
    sendCode,
    attach,
    // Closes the dialog and empties the input, but stays at the code step, where a code can be
    // entered again.
    withoutPassword: () => {
      setProof(null);
      setCode('');
    },
    // Leaves the email and code in state. Neither shows up later: begin sets the email anew, and
    // sendCode empties the code.
    cancel: () => {
      setError(null);
      setStep('idle');
    },
  };
}

export type RecoveryEmail = ReturnType<typeof useRecoveryEmail>;
