import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { type IdMap, toIdMap, withId, withoutId } from '@/lib/idMap';
import { isRecord } from '@/lib/isRecord';
import { patchState, storedFields, storedState } from '@/lib/storedState';

type AiBackend = 'device' | 'online';
export type AiTone = 'normal' | 'myTone' | 'formal' | 'lovely' | 'business' | 'funny';
export type AiLevel = 1 | 2 | 3 | 4 | 5;

interface AccountAiPolicy {
  enabled: boolean;
  consentVersion: string | null;
  /** False until the person has answered the question for this account. */
  decided: boolean;
}

interface AiSettings {
  enabled: boolean;
  inlineCompletion: boolean;
  smartActionDetection: boolean;
  allowAllDialogs: boolean;
  backend: AiBackend;
  tone: AiTone;
  level: AiLevel;
  /** Conversations whose decrypted text may be sent for AI processing. */
  e2eeConsent: IdMap;
  dismissedPrompt: IdMap;
  accountConsentVersion: string | null;
  /**
   * The last word on all conversations, by the account or by a press here; null before there is one. A "no" ends by a
   * press here alone. What opens a single conversation leaves it as it is.
   */
  wantedInAll: boolean | null;
}

export interface AiSettingsState extends AiSettings {
  accountPolicyLoaded: boolean;
  accountConsentRequested: boolean;
  applyAccountPolicy: (policy: AccountAiPolicy) => void;
  /** Turning AI on opens all conversations to it. */
  setEnabled: (enabled: boolean) => void;
  /** Turns AI on for one conversation, and opens no other one. */
  enableForDialog: (dialogId: number) => void;
  setAllowAllDialogs: (allow: boolean) => void;
  setSmartActionDetection: (on: boolean) => void;
  setInlineCompletion: (on: boolean) => void;
  setBackend: (backend: AiBackend) => void;
  setTone: (tone: AiTone) => void;
  setLevel: (level: AiLevel) => void;
  grantE2eeConsent: (dialogId: number) => void;
  grantAllE2eeConsent: (dialogIds?: readonly number[]) => void;
  revokeE2eeConsent: (dialogId: number) => void;
  revokeAllE2eeConsent: () => void;
  dismissSmartPrompt: (dialogId: number) => void;
}

/** AI opens for no conversation before the account has agreed to it in all of them. */
export const needsAccountConsent = ({
  accountPolicyLoaded,
  accountConsentVersion,
}: AiSettingsState) => accountPolicyLoaded && accountConsentVersion === null;

const noIds: IdMap = {};

const defaults: AiSettings = {
  enabled: true,
  inlineCompletion: false,
  smartActionDetection: true,
  allowAllDialogs: false,
  backend: 'online',
  tone: 'myTone',
  level: 3,
  e2eeConsent: noIds,
  dismissedPrompt: noIds,
  accountConsentVersion: null,
  wantedInAll: null,
};

const emptied = (map: IdMap): IdMap => (Object.keys(map).length === 0 ? map : noIds);

/** Comes along with AI itself. Whoever had AI already and turned this off keeps their choice. */
function detectionWithAi(state: AiSettings): boolean {
  const { enabled, smartActionDetection, accountConsentVersion, allowAllDialogs } = state;
  const hadConsent =
    accountConsentVersion !== null || allowAllDialogs || Object.keys(state.e2eeConsent).length > 0;
  return smartActionDetection || !enabled || !hadConsent;
}

function policyPatch(state: AiSettingsState, policy: AccountAiPolicy): Partial<AiSettingsState> {
  const { enabled, consentVersion, decided } = policy;
  const isNews = !state.enabled || state.accountConsentVersion !== consentVersion;
  const patch: Partial<AiSettingsState> = {
    accountConsentVersion: consentVersion,
    accountPolicyLoaded: true,
    accountConsentRequested: !decided,
    enabled,
    // The same policy is read again and again: it must not undo a "no" for one conversation.
    allowAllDialogs: enabled && consentVersion !== null && (isNews || state.allowAllDialogs),
  };
  if (!enabled) {
    patch.e2eeConsent = emptied(state.e2eeConsent);
    patch.smartActionDetection = false;
  } else if (consentVersion !== null) {
    patch.smartActionDetection = detectionWithAi(state);
  }
  return patch;
}

function enabledPatch(state: AiSettingsState, enabled: boolean): Partial<AiSettingsState> {
  if (!enabled) {
    return {
      enabled: false,
      accountConsentRequested: false,
      smartActionDetection: false,
      allowAllDialogs: false,
      e2eeConsent: emptied(state.e2eeConsent),
      dismissedPrompt: emptied(state.dismissedPrompt),
    };
  }
  const consented = state.accountConsentVersion !== null;
  return {
    enabled: true,
    smartActionDetection: detectionWithAi(state),
    ...(state.accountPolicyLoaded && {
      allowAllDialogs: consented,
      accountConsentRequested: !consented,
    }),
  };
}

function readSettings(stored: unknown): AiSettings {
  // Earlier releases kept a "no" in the switch alone.
  const isOff = isRecord(stored) && stored.enabled === false;
  return storedFields(defaults, isOff ? { wantedInAll: false, ...stored } : stored);
}

export const useAiSettingsStore = create<AiSettingsState>()(
  persist(
    (set) => {
      const patch = (fields: Partial<AiSettingsState>) => set((state) => patchState(state, fields));
      return {
        ...defaults,
        accountPolicyLoaded: false,
        accountConsentRequested: false,
        applyAccountPolicy: (policy) =>
          set((state) => patchState(state, policyPatch(state, policy))),
        setEnabled: (enabled) =>
          set((state) =>
            patchState(state, {
              ...enabledPatch(state, enabled),
              // An account that has not agreed yet is asked first: the answer is the word.
              wantedInAll: enabled && !needsAccountConsent(state),
            }),
          ),
        enableForDialog: (dialogId) =>
          set((state) =>
            patchState(state, {
              ...enabledPatch(state, true),
              allowAllDialogs: state.allowAllDialogs,
              e2eeConsent: withId(state.e2eeConsent, dialogId),
            }),
          ),
        setAllowAllDialogs: (allow) =>
          set((state) =>
            patchState(state, {
              allowAllDialogs: allow,
              ...(allow && {
                enabled: true,
                smartActionDetection: detectionWithAi(state),
                wantedInAll: true,
              }),
            }),
          ),
        setSmartActionDetection: (smartActionDetection) => patch({ smartActionDetection }),
        setInlineCompletion: (inlineCompletion) => patch({ inlineCompletion }),
        setBackend: (backend) => patch({ backend }),
        setTone: (tone) => patch({ tone }),
        setLevel: (level) => patch({ level }),
        grantE2eeConsent: (dialogId) =>
          set((state) => ({
            e2eeConsent: withId(state.e2eeConsent, dialogId),
            smartActionDetection: detectionWithAi(state),
          })),
        grantAllE2eeConsent: (dialogIds = []) =>
          set((state) => ({
            e2eeConsent: { ...state.e2eeConsent, ...toIdMap(dialogIds) },
            enabled: true,
            smartActionDetection: detectionWithAi(state),
            allowAllDialogs: true,
            wantedInAll: true,
          })),
        revokeE2eeConsent: (dialogId) =>
          set((state) => ({
            e2eeConsent: withoutId(state.e2eeConsent, dialogId),
            allowAllDialogs: false,
          })),
        revokeAllE2eeConsent: () => set({ e2eeConsent: noIds, allowAllDialogs: false }),
        dismissSmartPrompt: (dialogId) =>
          set((state) => ({ dismissedPrompt: withId(state.dismissedPrompt, dialogId) })),
      };
    },
    {
      name: 'osmire.ai.suggest',
      version: 4,
      storage: storedState<AiSettings>(),
      // The account's policy is asked anew in every page.
      partialize: (state) => storedFields(defaults, state),
      merge: (stored, state) => ({ ...state, ...readSettings(stored) }),
      // Earlier versions processed on the device only, and detected actions only after a question.
      migrate: (stored): AiSettings => ({
        ...readSettings(stored),
        backend: 'online',
        smartActionDetection: true,
      }),
    },
  ),
);
