import type { AiAccountPolicy } from '@/contract/ai';
import { safeStorage } from '@/lib/storage';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { isReceivingSettings } from '@/preferences/sync/keepInStep';
import { isFollowingOtherTab } from '@/preferences/sync/otherTabs';
import { currentSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { getAiAccountPreferences, putAiAccountPreferences } from './aiClient';

export interface AccountPolicy {
  /** Answers the question for the account's consent. A failure has been reported when this resolves. */
  decide: (allow: boolean) => Promise<void>;
  stop: () => void;
}

/** Until the settings are asked for again that could not be read, or said again that did not arrive. */
const RETRY_MS = 15_000;

/** Keeps the AI switch of this device and the account's policy at the server in step. */
export function followAccountPolicy(): AccountPolicy {
  const following = new AbortController();
  const { signal } = following;
  const isOver = () => signal.aborted;
  const session = currentSession();
  let changes = 0;
  let latestLoad = 0;
  let saving = 0;
  let isApplying = false;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let lastUpdate = Promise.resolve();

  /** AI was turned off, and the server does not know: what it has would turn it on again. */
  const offUnsent = `osmire.ai.off-unsent.${session?.userId}`;
  function markOff(isOff: boolean): void {
    if (isOff) safeStorage.set(offUnsent, '1');
    else safeStorage.remove(offUnsent);
  }

  function apply({ enabled, decided, consentVersion }: Partial<AiAccountPolicy>): void {
    if (typeof enabled !== 'boolean' || typeof decided !== 'boolean') return;
    isApplying = true;
    useAiSettingsStore
      .getState()
      .applyAccountPolicy({ enabled, decided, consentVersion: consentVersion ?? null });
    isApplying = false;
  }

  /** Nobody has asked for this: what fails is tried again in silence. */
  async function load(): Promise<void> {
    clearTimeout(retry);
    if (isOver() || saving > 0 || document.hidden || !navigator.onLine) return;
    if (safeStorage.get(offUnsent) !== null) {
      await tell(false);
      if (isOver()) return;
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

  function loadLater(): void {
    clearTimeout(retry);
    if (!isOver()) retry = setTimeout(load, RETRY_MS);
  }

  function reportUnsaved(): void {
    if (!isOver()) toast.error('Could not save AI settings. Please try again.');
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
  function saveInTurn(enabled: boolean, recordConsent = false): Promise<AiAccountPolicy | null> {
    saving += 1;
    const saved = lastUpdate.then(() => (isOver() ? null : save(enabled, recordConsent)));
    lastUpdate = saved.then(() => {
      saving -= 1;
    });
    return saved;
  }

  async function tell(enabled: boolean): Promise<boolean> {
    const changesBefore = changes;
    markOff(!enabled);
    const isSaved = (await saveInTurn(enabled)) !== null;
    if (isSaved && changes === changesBefore) markOff(false);
    return isSaved;
  }

  async function decide(allow: boolean): Promise<void> {
    changes += 1;
    const changesBefore = changes;
    const policy = await saveInTurn(allow, allow);
    if (policy === null) reportUnsaved();
    else if (changes === changesBefore) apply(policy);
  }

  const stopWatching = useAiSettingsStore.subscribe((now, before) => {
    if (now.enabled === before.enabled || isApplying) return;
    // Nobody wishes what older devices have left in the settings, or what an account takes along as it leaves.
    if (isReceivingSettings() || session?.ended.aborted) return;
    changes += 1;
    const { accountPolicyLoaded, accountConsentVersion: version } = now;
    const isSettled =
      accountPolicyLoaded && version !== null && version === before.accountConsentVersion;
    // The tab in which it was changed tells the server.
    if (isFollowingOtherTab()) return;
    if (isSettled) void tell(now.enabled).then((isSaved) => isSaved || reportUnsaved());
    else if (!accountPolicyLoaded) markOff(!now.enabled);
  });
  window.addEventListener('focus', load, { signal });
  window.addEventListener('online', load, { signal });
  document.addEventListener('visibilitychange', load, { signal });
  void load();

  return {
    decide,
    stop: () => {
      following.abort();
      clearTimeout(retry);
      stopWatching();
    },
  };
}
