import { useQuery } from '@tanstack/react-query';
import { useEffect, useMemo, useState } from 'react';
import { requestAiModules } from '@/ai/aiClient';
import { emptySummaryModule, normalizeSummaryModule } from '@/ai/modules';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { useAiMode } from '@/ai/useAiMode';
import type { SummaryModule } from '@/contract/ai';
import { getLocale, useLanguage } from '@/i18n/translate';
import { useDialogs } from '@/messaging/dialogs/dialogHooks';
import { type MessagesByDialog, useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useAuthStore } from '@/session/authStore';
import { gatherUnreadTexts, hasUnread } from './unreadTexts';

const noMessages: MessagesByDialog = {};

/** Ten messages at once make one request. */
const QUIET_BEFORE_REQUEST = 1000;

export interface UnreadSummary {
  summary: Readonly<SummaryModule>;
  /** Another one is on its way. */
  isPending: boolean;
}

/**
 * A few words about the unread messages of those conversations that people have opened to AI, but for the one on the
 * screen.
 */
export function useUnreadSummary(openDialogId: number | null): UnreadSummary {
  useLanguage();
  const locale = getLocale();
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const { data: dialogs } = useDialogs();
  const settings = useAiSettingsStore();
  const { online, checkingGrant } = useAiMode();

  // biome-ignore lint/correctness/useExhaustiveDependencies: consent is read from the settings
  const candidates = useMemo(
    () =>
      (dialogs ?? []).filter(
        (dialog) =>
          dialog.dialogId !== openDialogId &&
          hasUnread(dialog) &&
          hasAiConsentForDialog(dialog.dialogId),
      ),
    [dialogs, settings, openDialogId],
  );
  // Without anything to sum up, arriving messages are no news here.
  const mayAsk = online && !checkingGrant && userId > 0 && candidates.length > 0;
  const byDialog = useMessageStore((state) => (mayAsk ? state.byDialog : noMessages));
  // Without `useMemo`: no function made here may know `byDialog`. All of them share what any of them knows, and each
  // query would keep the messages of every conversation for minutes.
  const unread = gatherUnreadTexts(candidates, byDialog, userId);
  const { consentedDialogIds, e2eePlaintexts, isServerReadable, signature } = unread;
  const isReadable = mayAsk && (isServerReadable || e2eePlaintexts.length > 0);

  const [settled, setSettled] = useState(signature);
  useEffect(() => {
    const timer = setTimeout(setSettled, QUIET_BEFORE_REQUEST, signature);
    return () => clearTimeout(timer);
  }, [signature]);
  const isSettled = settled === signature;

  const { data, isPending } = useQuery({
    // With `signature`, each message that arrives would leave a query behind.
    queryKey: ['ai', 'unread-summary', 'remote', userId, locale, settled],
    queryFn: async ({ signal }) => {
      const request = { modules: ['summary'], locale, consentedDialogIds, e2eePlaintexts } as const;
      return normalizeSummaryModule((await requestAiModules(request, signal)).summary_module);
    },
    enabled: isReadable && isSettled,
    staleTime: 300_000,
    // Each change of the unread messages makes another one.
    gcTime: 600_000,
    retry: 1,
  });
  return {
    summary: (isReadable && isSettled && data) || emptySummaryModule,
    isPending: isReadable && (isPending || !isSettled),
  };
}
