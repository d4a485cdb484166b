import type { AiAccountPolicy } from '@/contract/ai';
import type { AiSettingsState } from '@/preferences/aiSettingsStore';

type KnownSettings = Pick<AiSettingsState, 'enabled' | 'wantedInAll' | 'accountConsentVersion'>;

/**
 * What the account's policy comes to on this device; null when the account only repeats itself, which must undo nothing
 * that was chosen here since. `isRefused`: the device knows a "no" that no press on it has ended. A "yes" of the account
 * becomes a question then: another device may have said it, or the server alone.
 */
export function policyToApply(
  policy: AiAccountPolicy,
  settings: KnownSettings,
  isRefused: boolean,
): AiAccountPolicy | null {
  const { enabled, decided, consentVersion } = policy;
  if (consentVersion === null) return policy;
  // With a version, all conversations would be open behind the question.
  if (enabled && isRefused)
    return { enabled: settings.enabled, decided: false, consentVersion: null };
  const isKnown =
    decided &&
    enabled === settings.wantedInAll &&
    consentVersion === settings.accountConsentVersion;
  return isKnown ? null : policy;
}
