import { queryOptions } from '@tanstack/react-query';
import { botKeys, botsApi } from '@/bots/botsApi';
import { type BotProfile, isRunWorking } from '@/contract/bots';
import { type BotTalk, takeNewestPage } from './botTalk';

export const PAGE_SIZE = 60;
const READ_EVERY_MS = 5000;
const READ_WORKING_EVERY_MS = 1500;
const READ_PROFILE_EVERY_MS = 30_000;
const KEEP_MS = 5 * 60_000;

export const botProfileQuery = (userId: number, handle: string) =>
  queryOptions({
    queryKey: botKeys.profile(userId, handle),
    queryFn: async ({ client, queryKey, signal }) => {
      const bot = await botsApi.profile(handle, signal);
      const known = client.getQueryData<BotProfile>(queryKey);
      // An answer that was long on its way must not bring an older version back, to be agreed to once more.
      const isOlder = known?.id === bot.id && versionOf(known) > versionOf(bot);
      return isOlder ? known : bot;
    },
    staleTime: READ_PROFILE_EVERY_MS,
    // Once the line is back, nobody should have to wait for it.
    refetchInterval: ({ state }) => (state.error ? READ_EVERY_MS : READ_PROFILE_EVERY_MS),
  });

const versionOf = ({ publishedVersion }: BotProfile) => publishedVersion ?? 0;

/** The server tells of nothing by itself, so that the newest page is read again and again. */
export const botTalkQuery = (userId: number, handle: string) =>
  queryOptions({
    queryKey: botKeys.conversation(userId, handle),
    queryFn: async ({ client, queryKey, signal }) => {
      const page = await botsApi.messages(handle, { limit: PAGE_SIZE }, signal);
      return takeNewestPage(client.getQueryData<BotTalk>(queryKey), page);
    },
    // It compares lists by place, and the newest page slides.
    structuralSharing: false,
    staleTime: 0,
    gcTime: KEEP_MS,
    refetchInterval: ({ state }) =>
      isRunWorking(state.data?.activeRun) ? READ_WORKING_EVERY_MS : READ_EVERY_MS,
  });
