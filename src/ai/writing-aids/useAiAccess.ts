import { useAiMode } from '@/ai/useAiMode';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';

export interface AiAccess {
  /** AI is switched on. */
  enabled: boolean;
  /** This conversation may be read by AI. */
  allowed: boolean;
  /** Whether the account may use the server's AI is not known yet. */
  checking: boolean;
  online: boolean;
}

export function useAiAccess(dialogId: number): AiAccess {
  const { checkingGrant: checking, online } = useAiMode();
  const enabled = useAiSettingsStore((state) => state.enabled);
  const allowed = useAiSettingsStore(
    ({ allowAllDialogs, e2eeConsent }) => allowAllDialogs || e2eeConsent[dialogId] === true,
  );
  return { enabled, allowed, checking, online };
}
