/*
 * Holds the state of a sign-up in steps and hands it to the screens as one object. An address
 * earns a ticket, either through a mailed code or through Google, and the account is requested
 * with that ticket and the rest of the draft. Problems found on the way are kept here, while those
 * of the final request come from `useAuth`; the two are merged into one message and one wrong
 * field. A refusal at the end can take the ticket away or lead back to an earlier step, and the
 * draft keeps everything else.
 */
import { useCallback, useEffect, useState } from 'react';
import { sendEmailCode, sendFirstEmailCode, verifyEmailCode } from '@/account/emailApi';
import { readAwaitedCode, useAwaitedCode } from '@/account/entrance/awaitedCode';
import { type HumanCheck, useHumanCheck } from '@/account/human-check/useHumanCheck';
import { isValidPassword, passwordRuleText } from '@/account/password/passwordRules';
import { getGoogleSignup } from '@/account/sign-in/googleApi';
import { describeSignInError } from '@/account/sign-in/signInErrors';
import { useAuth } from '@/account/sign-in/useAuth';
import { isApiError } from '@/api/errors';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import type { EncryptionMode } from '@/contract/users';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { emailProblem, usernameProblem } from './registrationRules';
import { useCountdown } from './useCountdown';

/**
 * The order matters: `goBack` finds the previous step by its index here.
 */
export const registrationSteps = ['email', 'code', 'identity', 'security', 'password'] as const;
export type RegistrationStep = (typeof registrationSteps)[number];

interface RegistrationDraft {
  email: string;
  code: string;
  /** The server's proof that the address was confirmed. */
  emailTicket: string | null;
  isGoogleConfirmed: boolean;
  username: string;
  displayName: string;
  encryptionMode: EncryptionMode;
  password: string;
  repeatedPassword: string;
  rulesAccepted: boolean;
}

const emptyDraft: RegistrationDraft = {
  email: '',
  code: '',
  emailTicket: null,
  isGoogleConfirmed: false,
  username: '',
  displayName: '',
  encryptionMode: 'secure',
  password: '',
  repeatedPassword: '',
  rulesAccepted: false,
};

interface Problem {
  /** In English. */
  message: string | null;
  /** Where the person has to change something. */
  field?: keyof RegistrationDraft;
  /**
   * Kept beside the message because `isAppOnly` is worked out from the error itself.
   */
  failure?: unknown;
}

const noProblem: Problem = { message: null };

export interface Registration {
  step: RegistrationStep;
  draft: RegistrationDraft;
  change: (fields: Partial<RegistrationDraft>) => void;
  message: string | null;
  setMessage: (message: string | null) => void;
  wrongField: keyof RegistrationDraft | null;
  /** Accounts of this server are made in the Android app. */
  isAppOnly: boolean;
  isSending: boolean;
  isCreating: boolean;
  secondsUntilResend: number;
  check: HumanCheck;
  goTo: (step: RegistrationStep) => void;
  goBack: () => void;
  continueWithGoogle: () => Promise<void>;
  sendCode: () => Promise<void>;
  submitEmail: () => Promise<void>;
  submitCode: (code?: string) => Promise<void>;
  submitIdentity: () => void;
  createAccount: () => Promise<void>;
}

/**
 * Accepts either the server's code or a matching message, so a refusal that carries only the text
 * is recognised too.
 */
function isAppOnlyRefusal(failure: unknown): boolean {
  return (
    isApiError(failure) &&
    (failure.serverCode === 'SIGNUP_REQUIRES_APP' ||
      /SIGNUP_REQUIRES_APP|only be created in the Osmire Android app/i.test(failure.message))
  );
}

/** The server has no code for it, and refuses other fields with 400 too. */
function isProofRefusal(failure: unknown): boolean {
  return (
    isApiError(failure) && failure.code === 'VALIDATION' && /e-?mail|ticket/i.test(failure.message)
  );
}

const isUsernameTaken = (failure: unknown) => isApiError(failure) && failure.code === 'CONFLICT';

/** All that registration knows and does, step by step; the screens show it. */
export function useRegistration(): Registration {
  const auth = useAuth();
  const check = useHumanCheck();
  // Read once, in the initialiser: an address still waiting for its code opens the `code` step
  // with that address filled in, and later renders do not change this starting point.
  const [awaited] = useState(() => readAwaitedCode('signup'));
  const [step, setStep] = useState<RegistrationStep>(awaited === null ? 'email' : 'code');
  const [draft, setDraft] = useState({ ...emptyDraft, email: awaited ?? '' });
  const [problem, setProblem] = useState(noProblem);
  /** Whose code is on its way and not used yet. */
  const [codeSentTo, setCodeSentTo] = useState(awaited);
  const [isSending, setSending] = useState(false);
  const { secondsLeft: secondsUntilResend, count } = useCountdown();
  const { setError, failure } = auth;
  useAwaitedCode('signup', step === 'code' ? draft.email : null);

  const change = useCallback(
    (fields: Partial<RegistrationDraft>) => setDraft((current) => ({ ...current, ...fields })),
    [],
  );

  // A proof that has grown old would be refused for ever: the address is to be confirmed again.
  useEffect(() => {
    // Without a ticket the next `createAccount` stops at `findPasswordProblem` and leads to the
    // `email` step.
    if (isProofRefusal(failure)) change({ emailTicket: null });
    // The server only tells at the end, since names of others are not to be guessed.
    if (isUsernameTaken(failure)) setStep('identity');
  }, [failure, change]);

  // Replaces the problem and clears the error of `auth` as well. Otherwise an old sign-up error
  // would show through as soon as `problem.message` is null.
  const report = useCallback(
    (next: Problem) => {
      setProblem(next);
      setError(null);
    },
    [setError],
  );

  const setMessage = useCallback((message: string | null) => report({ message }), [report]);

  const goTo = useCallback(
    (next: RegistrationStep) => {
      report(noProblem);
      setStep(next);
    },
    [report],
  );

  // Wraps the requests made before the final one. A failure ends here as a message and is not
  // thrown on to the caller, so steps that depend on success belong inside `work`, after its
  // awaits. The `finally` frees `isSending` in either case.
  const send = useCallback(async (work: () => Promise<void>) => {
    setSending(true);
    setProblem(noProblem);
    try {
      await work();
    } catch (failure) {
      setProblem({ message: describeSignInError(failure), failure });
    } finally {
      setSending(false);
    }
  }, []);

  const continueWithGoogle = useCallback(
    () =>
      send(async () => {
        const { email, emailTicket, displayName } = await getGoogleSignup();
        // The name is spread in only when Google supplies one, so an empty answer does not wipe
        // out what was typed before.
        change({
          email,
          emailTicket,
          isGoogleConfirmed: true,
          ...(displayName ? { displayName } : {}),
        });
        setStep('identity');
      }),
    [send, change],
  );

  // Serves both the first code and a repeated one. The address is trimmed and lowercased before it
  // is checked, and nothing is sent while another request is under way.
  const sendCode = async () => {
    if (isSending) return;
    const address = draft.email.trim().toLowerCase();
    const wrong = emailProblem(address);
    if (wrong !== null) {
      report({ message: wrong, field: 'email' });
      return;
    }
    await send(async () => {
      // The step tells the two apart: from `email` it is a first code, from any other step a
      // further one.
      const request = step === 'email' ? sendFirstEmailCode : sendEmailCode;
      const { email, resendAfterSeconds } = await request(address, {
        displayName: draft.displayName.trim(),
      });
      // A new code starts the proof over: the old digits and ticket go, and with the Google mark
      // gone `goBack` passes through the `code` step again. The address is the one the server
      // answered with.
      change({ email, code: '', emailTicket: null, isGoogleConfirmed: false });
      setCodeSentTo(email);
      count(resendAfterSeconds);
      setStep('code');
    });
  };

  const submitEmail = async () => {
    const address = draft.email.trim().toLowerCase();
    // Who comes back to this step and changes nothing has no use for another code.
    if (draft.emailTicket !== null) goTo('identity');
    else if (secondsUntilResend > 0 && address === codeSentTo) goTo('code');
    else await sendCode();
  };

  // The argument lets a caller pass digits that have just been completed, as a change to the draft
  // is only visible after the next render.
  const submitCode = async (completed = draft.code) => {
    if (isSending) return;
    // An address that is already confirmed needs no second check of its code.
    if (draft.emailTicket !== null) {
      goTo('identity');
      return;
    }
    if (!/^\d{6}$/.test(completed)) {
      report({ message: text('Enter all 6 digits from the email.'), field: 'code' });
      return;
    }
    await send(async () => {
      try {
        const { email, emailTicket } = await verifyEmailCode(draft.email, completed);
        change({ email, emailTicket });
        // The code is used up, so `submitEmail` must not lead back to it while the countdown still
        // runs.
        setCodeSentTo(null);
        setStep('identity');
      } catch (error) {
        // Empties the field for another try, then throws again so that `send` can show the reason.
        change({ code: '' });
        throw error;
      }
    });
  };

  const submitIdentity = () => {
    const wrong = usernameProblem(draft.username.trim());
    if (wrong !== null) report({ message: wrong, field: 'username' });
    // Who was sent back has filled in all that follows.
    else goTo(draft.password === '' ? 'security' : 'password');
  };

  // Returns the first problem in a fixed order, or `noProblem`. The human check comes last and
  // names no field, since it is not part of the draft.
  const findPasswordProblem = (): Problem => {
    if (!draft.rulesAccepted) {
      return {
        message: text('Accept the account rules to continue.'),
        field: 'rulesAccepted',
      };
    }
    if (!isValidPassword(draft.password)) {
      return { message: passwordRuleText, field: 'password' };
    }
    if (draft.password !== draft.repeatedPassword) {
      return {
        message: text('Those two passwords are not the same.'),
        field: 'repeatedPassword',
      };
    }
    if (draft.emailTicket === null) {
      return {
        message: text('Confirm your email address before creating your account.'),
        field: 'email',
      };
    }
    return check.isMissing
      ? { message: text('Complete the human check before creating your account.') }
      : noProblem;
  };

  // Checks the draft once more before the request, because the ticket may have been cleared since
  // the `email` step.
  const createAccount = async () => {
    const wrong = findPasswordProblem();
    report(wrong);
    // Uses `setStep`, not `goTo`, which would erase the message just reported.
    if (wrong.field === 'email') setStep('email');
    if (wrong.message !== null) return;
    const isIn = await auth.register({
      username: draft.username,
      aiConsent: true,
      aiConsentVersion: AI_CONSENT_VERSION,
      password: draft.password,
      displayName: draft.displayName.trim(),
      encryptionMode: draft.encryptionMode,
      email: draft.email,
      emailTicket: draft.emailTicket ?? undefined,
      turnstileToken: check.token,
    });
    // A Turnstile token is good for one attempt, so a refused one needs a new check.
    if (!isIn) check.renew();
  };

  // A problem found here takes precedence over the error of `auth`, for the message and for the
  // wrong field alike.
  return {
    step,
    draft,
    change,
    message: problem.message === null ? auth.error : translate(problem.message),
    setMessage,
    wrongField: problem.field ?? (isUsernameTaken(failure) ? 'username' : null),
    isAppOnly: isAppOnlyRefusal(problem.failure) || isAppOnlyRefusal(failure),
    isSending,
    isCreating: auth.busy,
    secondsUntilResend,
    check,
    goTo,
    // At `email` the index is 0, so the lookup at -1 gives undefined and the step stays `email`.
    // From `identity` the previous step is `code`, which becomes `email` after Google.
    goBack: () => {
      const previous = registrationSteps[registrationSteps.indexOf(step) - 1] ?? 'email';
      // No code was ever sent to an address that Google confirmed.
      goTo(previous === 'code' && draft.isGoogleConfirmed ? 'email' : previous);
    },
    continueWithGoogle,
    sendCode,
    submitEmail,
    submitCode,
    submitIdentity,
    createAccount,
  };
}
