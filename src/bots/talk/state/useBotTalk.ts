import { useQuery } from '@tanstack/react-query';
import { useCallback, useEffect, useState } from 'react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { readFailure } from '@/api/readFailure';
import { botsApi } from '@/bots/botsApi';
import { useIsOpen } from '@/bots/useIsOpen';
import { isRunWorking } from '@/contract/bots';
import { useBotInbox } from '@/messaging/bots/botInbox';
import { botErrorText } from '@/messaging/bots/botTexts';
import { type BotTalk, emptyTalk, takeOlderPage } from './botTalk';
import { botProfileQuery, botTalkQuery, PAGE_SIZE } from './talkQueries';

/** The conversation with a bot as the server has it, and what can be done with it as a whole. */
export function useBotTalk(userId: number, handle: string) {
  const [banner, setBanner] = useState('');
  const [isLoadingEarlier, setLoadingEarlier] = useState(false);
  const profileQuery = botProfileQuery(userId, handle);
  const talkQuery = botTalkQuery(userId, handle);
  const { queryKey } = talkQuery;
  const profile = useQuery(profileQuery);
  const { data: bot, refetch: refetchBot } = profile;
  const messages = useQuery({ ...talkQuery, enabled: bot !== undefined });
  const { data: talk, refetch: refetchTalk } = messages;
  const botError = readFailure(profile);
  const talkError = readFailure(messages);
  const entry = useBotInbox().data?.find((one) => one.handle === handle);
  const isOpen = useIsOpen();

  const reloadInbox = useCallback(
    () => void queryClient.invalidateQueries({ queryKey: queryKeys.botInbox(userId) }),
    [userId],
  );
  const reloadTalk = async () => isOpen.current && (await refetchTalk()).error === null;

  /** Does something to the conversation, and says so when it fails. */
  async function attempt(action: () => Promise<unknown>, then: () => void) {
    setBanner('');
    try {
      await action();
    } catch (error) {
      setBanner(botErrorText(error));
      return;
    }
    if (isOpen.current) then();
  }

  const open = useCallback(async () => {
    try {
      await botsApi.openConversation(handle);
      reloadInbox();
    } catch (error) {
      setBanner(botErrorText(error));
    }
  }, [handle, reloadInbox]);
  const botId = bot?.id;
  useEffect(() => {
    if (botId !== undefined) void open();
  }, [botId, open]);

  const before = talk?.before ?? null;
  /** `keepPlace` is called when older messages are about to come before those on the screen. */
  async function loadEarlier(keepPlace: () => void) {
    if (before === null || isLoadingEarlier) return;
    setLoadingEarlier(true);
    await attempt(
      async () => {
        const page = await botsApi.messages(handle, { before, limit: PAGE_SIZE });
        if (!isOpen.current) return;
        keepPlace();
        queryClient.setQueryData<BotTalk>(
          queryKey,
          (known) => known && takeOlderPage(known, before, page),
        );
      },
      () => undefined,
    );
    setLoadingEarlier(false);
  }

  /** Once the server has cleared it. */
  async function forget() {
    // A page that was asked for before would bring everything back.
    await queryClient.cancelQueries({ queryKey });
    queryClient.setQueryData<BotTalk>(queryKey, emptyTalk);
    await reloadTalk();
    await open();
  }

  const run = talk?.activeRun ?? null;
  return {
    bot,
    talk,
    run,
    /** Null while there is something to show, however old. */
    error: (bot ? null : botError) ?? (talk ? null : talkError),
    /** Why what is shown may be old. */
    staleness: botError ?? talkError,
    // With an old page nobody knows, and the server refuses what comes too early.
    isBusy: talkError === null && isRunWorking(run),
    isPinned: Boolean(entry?.pinnedAt),
    isArchived: entry?.archived ?? false,
    banner,
    setBanner,
    reloadTalk,
    reloadBot: async () => {
      if (isOpen.current) await refetchBot();
    },
    reloadInbox,
    isLoadingEarlier,
    loadEarlier,
    forget,
    changePreferences: (change: { pinned?: boolean; archived?: boolean }) =>
      attempt(() => botsApi.preferences(handle, change), reloadInbox),
    cancelRun: () => {
      if (bot && run)
        void attempt(
          () => botsApi.cancel(bot.id, run.id),
          () => void reloadTalk(),
        );
    },
  };
}
