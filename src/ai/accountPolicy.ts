import type { AiAccountPolicy } from '@/contract/ai';
import { onPageEvent } from '@/lib/pageEvents';
import { safeStorage } from '@/lib/storage';
import { patchState } from '@/lib/storedState';
import { needsAccountConsent, useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { asReceived, isReceivingSettings } from '@/preferences/sync/keepInStep';
import { isFollowingOtherTab } from '@/preferences/sync/otherTabs';
import { currentSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { getAiAccountPreferences, putAiAccountPreferences } from './aiClient';
import { policyToApply } from './policyToApply';

export interface AccountPolicy {
  /** Answers the question for the account's consent. A failure has been reported when this resolves. */
  decide: (allow: boolean) => Promise<void>;
  stop: () => void;
}

/** Until the settings are asked for again that could not be read, or said again that did not arrive. */
const RETRY_MS = 15_000;

function mark(key: string, isSet: boolean): void {
  if (isSet) safeStorage.set(key, '1');
  else safeStorage.remove(key);
}

/**
 * Keeps this device and the account's policy at the server in step. The account hears of two things: that AI was turned
 * off, and that all conversations were opened to it. What opens one of them stays on this device.
 */
export function followAccountPolicy(): AccountPolicy {
  const following = new AbortController();
  const { signal } = following;
  const isOver = () => signal.aborted;
  const session = currentSession();
  let changes = 0;
  let latestLoad = 0;
  let saving = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let lastUpdate = Promise.resolve();

  /** Keeps the "no" of `wantedInAll` for when the settings have left with the session. */
  const refused = `osmire.ai.refused.${session?.userId}`;
  /** AI was turned off, and the server does not know: what it has would turn it on again. */
  const offUnsent = `osmire.ai.off-unsent.${session?.userId}`;
  function noteWord(isWanted: boolean): void {
    mark(refused, !isWanted);
    mark(offUnsent, !isWanted);
  }

  function apply({ enabled, decided, consentVersion = null }: Partial<AiAccountPolicy>): void {
    if (typeof enabled !== 'boolean' || typeof decided !== 'boolean') return;
    const settings = useAiSettingsStore.getState();
    const policy = policyToApply({ enabled, decided, consentVersion }, settings);
    const isQuestion = policy?.decided === false;
    const wantedInAll = isQuestion ? settings.wantedInAll : enabled;
    const heard = { accountPolicyLoaded: true, accountConsentRequested: isQuestion, wantedInAll };
    asReceived(() => {
      if (policy !== null) settings.applyAccountPolicy(policy);
      useAiSettingsStore.setState((state) => patchState(state, heard));
    });
    if (wantedInAll === false) mark(refused, true);
  }

  /** Nobody has asked for this: what fails is tried again in silence. */
  async function load(): Promise<void> {
    clearTimeout(retry);
    if (isOver() || saving > 0 || !navigator.onLine) return;
    if (safeStorage.get(offUnsent) !== null) {
      await tell(false);
      if (isOver() || saving > 0) return;
      if (safeStorage.get(offUnsent) !== null) {
        loadLater();
        return;
      }
    }
    const changesBefore = changes;
    latestLoad += 1;
    const load = latestLoad;
    try {
      const policy = await getAiAccountPreferences(signal);
      // Asked before somebody changed it: the answer would turn that back.
      if (!isOver() && changes === changesBefore && load === latestLoad) apply(policy ?? {});
    } catch {
      loadLater();
    }
  }

  function loadWhenSeen(): void {
    if (!document.hidden) void load();
  }

  function loadLater(): void {
    clearTimeout(retry);
    if (!isOver()) retry = setTimeout(loadWhenSeen, RETRY_MS);
  }

  async function save(enabled: boolean, recordConsent: boolean): Promise<AiAccountPolicy | null> {
    try {
      const policy = await putAiAccountPreferences(enabled, recordConsent, signal);
      return isOver() ? null : policy;
    } catch {
      return null;
    }
  }

  /** One after the other: the server must not end up with the older state. */
  function saveInTurn(enabled: boolean, recordConsent: boolean): Promise<AiAccountPolicy | null> {
    saving += 1;
    const saved = lastUpdate.then(() => (isOver() ? null : save(enabled, recordConsent)));
    lastUpdate = saved.then(() => {
      saving -= 1;
    });
    return saved;
  }

  async function tell(isWanted: boolean, recordConsent = false) {
    noteWord(isWanted);
    const policy = await saveInTurn(isWanted, recordConsent);
    // What was said since is still on its way.
    if (policy !== null && saving === 0) mark(offUnsent, false);
    return policy;
  }

  /** What somebody has just pressed: they hear of a failure. */
  async function tellPressed(isWanted: boolean, recordConsent = false) {
    const policy = await tell(isWanted, recordConsent);
    if (policy === null && !isOver()) {
      toast.error('Could not save AI settings. Please try again.');
    }
    return policy;
  }

  async function decide(allow: boolean): Promise<void> {
    useAiSettingsStore.setState({ wantedInAll: allow });
    changes += 1;
    const changesBefore = changes;
    const policy = await tellPressed(allow, allow);
    if (policy !== null && changes === changesBefore) apply(policy);
  }

  const { wantedInAll, setEnabled } = useAiSettingsStore.getState();
  const isForgotten = wantedInAll !== false && safeStorage.get(refused) !== null;
  if (isForgotten) asReceived(() => setEnabled(false));

  const stopWatching = useAiSettingsStore.subscribe((now, before) => {
    const isWord = now.wantedInAll !== before.wantedInAll;
    if (now.enabled === before.enabled && !isWord) return;
    // Nobody wishes what older devices have left in the settings, or what an account takes along as it leaves.
    if (isReceivingSettings() || session?.ended.aborted) return;
    changes += 1;
    if (now.wantedInAll === null || !isWord) return;
    if (isFollowingOtherTab()) {
      // The tab in which it was said tells the server. Whoever has answered there is asked no more here.
      useAiSettingsStore.setState({ accountConsentRequested: false });
      return;
    }
    if (!now.accountPolicyLoaded) noteWord(now.wantedInAll);
    // An account that has not agreed yet is asked first.
    else if (!needsAccountConsent(now)) void tellPressed(now.wantedInAll);
  });
  window.addEventListener('focus', loadWhenSeen, { signal });
  window.addEventListener('online', loadWhenSeen, { signal });
  document.addEventListener('visibilitychange', loadWhenSeen, { signal });
  // Also while nobody looks: what comes into view next must not reach AI before the policy does.
  onPageEvent('osmire:own-account-changed', load, signal);
  loadWhenSeen();

  return {
    decide,
    stop: () => {
      following.abort();
      clearTimeout(retry);
      stopWatching();
    },
  };
}
