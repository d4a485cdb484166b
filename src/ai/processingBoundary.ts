import { queryClient } from '@/api/queryClient';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { CodedError } from '@/lib/codedError';
import { isPositiveId } from '@/lib/ids';
import { type AiSettingsState, useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { currentSession } from '@/session/session';
import { getAiStatus } from './aiStatus';

class AiConsentError extends CodedError {
  override readonly name = 'AiConsentError';

  constructor() {
    super(translate('Explicit AI consent is required'), 'AI_CONSENT_REQUIRED');
  }
}

class AiProRequiredError extends CodedError {
  override readonly name = 'AiProRequiredError';

  constructor() {
    super(text('Osmire AI Pro is required to use AI features.'), 'AI_PRO_REQUIRED');
  }
}

const accessRevoked = () => new DOMException('AI access revoked', 'AbortError');

function hasConsent(settings: AiSettingsState, dialogId: number): boolean {
  const { enabled, allowAllDialogs, e2eeConsent } = settings;
  return enabled && isPositiveId(dialogId) && (allowAllDialogs || e2eeConsent[dialogId] === true);
}

export function hasAiConsentForDialog(dialogId: number): boolean {
  return hasConsent(useAiSettingsStore.getState(), dialogId);
}

/** Whether the account and its person allow AI to read these conversations. */
export function mayProcess(
  dialogIds: readonly number[],
  settings = useAiSettingsStore.getState(),
): boolean {
  const { enabled, accountPolicyLoaded, accountConsentVersion } = settings;
  const isDecided = !accountPolicyLoaded || accountConsentVersion !== null;
  return enabled && isDecided && dialogIds.every((dialogId) => hasConsent(settings, dialogId));
}

/** Fails unless staff have granted the account the use of AI. */
export async function requireAiPro(signal?: AbortSignal): Promise<void> {
  const status = await getAiStatus(signal);
  if (status?.proGranted !== true) throw new AiProRequiredError();
}

/**
 * Every request to AI runs in here. `dialogIds` are the conversations whose texts it carries. As soon as consent
 * is taken back, or the account leaves, `work` is aborted, and its result reaches nobody.
 */
export async function runWithAiConsent<T>(
  dialogIds: readonly number[],
  work: (signal: AbortSignal) => Promise<T>,
  signal?: AbortSignal,
): Promise<T> {
  if (!mayProcess(dialogIds)) throw new AiConsentError();
  // The settings of the next account would allow what this one was asked for.
  const endings = [signal, currentSession()?.ended].filter((each) => each !== undefined);
  const ended = AbortSignal.any(endings);
  await requireAiPro(ended);
  if (!mayProcess(dialogIds)) throw new AiConsentError();

  const access = new AbortController();
  const end = () => access.abort(accessRevoked());
  if (ended.aborted) end();
  ended.addEventListener('abort', end, { once: true });
  const stopWatching = useAiSettingsStore.subscribe(() => {
    if (!mayProcess(dialogIds)) end();
  });
  try {
    access.signal.throwIfAborted();
    const result = await work(access.signal);
    if (access.signal.aborted || !mayProcess(dialogIds)) throw accessRevoked();
    return result;
  } finally {
    stopWatching();
    ended.removeEventListener('abort', end);
  }
}

/** Whether AI loses a conversation that was opened to it by itself, or all of them with the main switch. */
export function withdrawsAccess(after: AiSettingsState, before: AiSettingsState): boolean {
  if (before.enabled && !after.enabled) return true;
  if (before.e2eeConsent === after.e2eeConsent) return false;
  return Object.keys(before.e2eeConsent).some((id) => !hasConsent(after, Number(id)));
}

// Nothing that AI has made outlives the consent that it was made under.
useAiSettingsStore.subscribe((after, before) => {
  const closesAll = before.allowAllDialogs && !after.allowAllDialogs;
  if (!closesAll && !withdrawsAccess(after, before)) return;
  const made = { queryKey: ['ai'] };
  void queryClient.cancelQueries(made);
  queryClient.removeQueries(made);
});
