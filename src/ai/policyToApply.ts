import type { AiAccountPolicy } from '@/contract/ai';
import type { AiSettingsState } from '@/preferences/aiSettingsStore';

type KnownSettings = Pick<AiSettingsState, 'enabled' | 'wantedInAll' | 'accountConsentVersion'>;

/**
 * What the account's policy comes to on this device. After a "no", its "yes" is a question: another device may have said
 * it, or the server alone. Null when it only repeats itself, which must undo nothing that was chosen here since.
 */
export function policyToApply(
  policy: AiAccountPolicy,
  { enabled: isOn, wantedInAll, accountConsentVersion }: KnownSettings,
): AiAccountPolicy | null {
  const { enabled, decided, consentVersion } = policy;
  // With a version, all conversations would be open behind the question.
  if (!decided || (enabled && wantedInAll === false))
    return { enabled: enabled && isOn, decided: false, consentVersion: null };
  const hasAgreed = consentVersion !== null && accountConsentVersion !== null;
  return hasAgreed && enabled === wantedInAll ? null : policy;
}
