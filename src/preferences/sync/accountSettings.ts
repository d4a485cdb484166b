import type { Preferences } from '@/contract/preferences';
import { type AiLevel, type AiTone, useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { watchFields } from './keepInStep';
import { keepLatest } from './stampedSettings';

const tones: readonly unknown[] = [
  'normal',
  'myTone',
  'formal',
  'lovely',
  'business',
  'funny',
] satisfies AiTone[];
const levels: readonly unknown[] = [1, 2, 3, 4, 5] satisfies AiLevel[];

function buildAccountSettingsSnapshot(stamp: number): Preferences {
  const { enabled, accountPolicyLoaded, inlineCompletion, backend, tone, level } =
    useAiSettingsStore.getState();
  return {
    chat: {
      enterSends: useChatPrefsStore.getState().enterSends,
      updatedAt: stamp,
    },
    ai: {
      // Where the account has a policy, the switch shows what that allows, and not a wish.
      ...(!accountPolicyLoaded && { enabled }),
      inlineCompletion,
      backend,
      tone,
      level,
      updatedAt: stamp,
    },
  };
}

export function applyAccountSettings({ chat, ai, osmireAiAccount }: Preferences): void {
  if (typeof chat?.enterSends === 'boolean') {
    useChatPrefsStore.getState().setEnterSends(chat.enterSends);
  }
  if (!ai) return;
  const store = useAiSettingsStore.getState();
  // The account's policy comes first, and so does a "no", which ends by a press here alone.
  const isFree =
    osmireAiAccount !== true && !store.accountPolicyLoaded && store.wantedInAll !== false;
  // Switching on what is on would bring back the suggestions that somebody has turned off.
  if (isFree && typeof ai.enabled === 'boolean' && ai.enabled !== store.enabled) {
    store.setEnabled(ai.enabled);
    // Nobody's word: an older device may have left it there.
    useAiSettingsStore.setState({ wantedInAll: null });
  }
  if (typeof ai.inlineCompletion === 'boolean') store.setInlineCompletion(ai.inlineCompletion);
  if (ai.backend === 'device' || ai.backend === 'online') store.setBackend(ai.backend);
  if (tones.includes(ai.tone)) store.setTone(ai.tone as AiTone);
  if (levels.includes(ai.level)) store.setLevel(ai.level as AiLevel);
}

export function keepAccountSettings(userId: number): () => void {
  return keepLatest(userId, {
    storageKey: 'osmire.accountSettings.updatedAt',
    // That of `chat` also rises when a conversation is archived, which says nothing of these settings.
    stampOf: ({ ai }) => Number(ai?.updatedAt) || 0,
    apply: applyAccountSettings,
    snapshot: buildAccountSettingsSnapshot,
    watch: (onChange) => [
      watchFields(useChatPrefsStore, ['enterSends'], onChange),
      watchFields(useAiSettingsStore, ['inlineCompletion', 'backend', 'tone', 'level'], onChange),
      useAiSettingsStore.subscribe((now, before) => {
        // What the account's policy decides is no wish of this device.
        if (now.enabled !== before.enabled && !now.accountPolicyLoaded) onChange();
      }),
    ],
  });
}
