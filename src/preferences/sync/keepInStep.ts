import type { StoreApi } from 'zustand';
import { isApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { Preferences } from '@/contract/preferences';
import { onPageEvent } from '@/lib/pageEvents';
import { preferencesQuery } from '@/preferences/preferencesApi';
import { isFollowingOtherTab } from './otherTabs';

/** After a push that did not reach the server, in milliseconds. */
const RETRY_DELAY = 30_000;

/** Settings that live on this device and follow the account to its others. */
export interface SyncedSettings {
  /** Milliseconds from the last change to its way to the server. */
  pushDelay: number;
  /** Calls back on every change and gives what ends that. */
  watch: (onChange: () => void) => (() => void)[];
  /**
   * Takes what the server has over, except for what has changed here since it was asked. True when the server
   * lacks the settings of this device.
   */
  receive: (preferences: Preferences, hasOwnChanges: boolean) => boolean;
  /** Notes a change that was made here: the page may be gone before it is on its way. */
  noteChange: () => void;
  push: () => Promise<unknown>;
}

export function watchFields<State>(
  store: Pick<StoreApi<State>, 'subscribe'>,
  fields: readonly (keyof State)[],
  onChange: () => void,
): () => void {
  return store.subscribe((now, before) => {
    if (fields.some((field) => now[field] !== before[field])) onChange();
  });
}

type Receive = (preferences: Preferences) => void;

const receiving = new Set<Receive>();

let isReceiving = false;

/** Whether settings change because the account has others at the server, and not by anybody's wish. */
export function isReceivingSettings(): boolean {
  return isReceiving;
}

/** What `change` does comes from the server, and does not go back there. */
export function asReceived<Result>(change: () => Result): Result {
  isReceiving = true;
  try {
    return change();
  } finally {
    isReceiving = false;
  }
}

/** What the server has by now. A change of this device that is on its way there counts more. */
export function receiveSettings(preferences: Preferences): void {
  queryClient.setQueryData(queryKeys.preferences, preferences);
  for (const receive of receiving) receive(preferences);
}

/** Several settings are read at the same moment: one request serves them all. */
function readPreferences(): Promise<Preferences> {
  return queryClient.fetchQuery({
    ...preferencesQuery(),
    staleTime: 0,
    retry: false,
    networkMode: 'always',
  });
}

/** Gives what ends it. */
export function keepInStep(settings: SyncedSettings): () => void {
  const { pushDelay, watch, receive, noteChange, push } = settings;
  let state: 'reading' | 'ready' | 'stopped' = 'reading';
  let hasOwnChanges = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function pushNow(): Promise<void> {
    timer = undefined;
    try {
      await push();
    } catch (error) {
      const isWorthARetry = state === 'ready' && isApiError(error) && error.isRetryable;
      if (isWorthARetry) timer ??= setTimeout(pushNow, RETRY_DELAY);
    }
    hasOwnChanges = timer !== undefined;
  }

  function schedulePush(): void {
    hasOwnChanges = true;
    clearTimeout(timer);
    if (state === 'ready') timer = setTimeout(pushNow, pushDelay);
  }

  const takeOver = (preferences: Preferences) =>
    asReceived(() => receive(preferences, hasOwnChanges));

  function start(preferences: Preferences): void {
    if (state !== 'stopped' && takeOver(preferences)) hasOwnChanges = true;
  }

  function begin(): void {
    if (state === 'stopped') return;
    state = 'ready';
    if (hasOwnChanges) schedulePush();
  }

  // What comes from the server must not go back there.
  const watching = watch(() => {
    if (isReceiving || isFollowingOtherTab()) return;
    noteChange();
    schedulePush();
  });
  readPreferences().then(start).then(begin, begin);

  // Sends nothing back: every change there is told of here, so that would go round for ever.
  const takeNews: Receive = (preferences) => {
    if (!hasOwnChanges) takeOver(preferences);
  };
  receiving.add(takeNews);
  // What waits for another try has a connection now.
  const stopWaiting = onPageEvent('osmire:connected', () => {
    if (timer === undefined) return;
    clearTimeout(timer);
    void pushNow();
  });

  return () => {
    state = 'stopped';
    receiving.delete(takeNews);
    stopWaiting();
    clearTimeout(timer);
    for (const unwatch of watching) unwatch();
  };
}
