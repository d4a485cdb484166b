import { useQuery } from '@tanstack/react-query';
import { useCallback, useEffect, useLayoutEffect, useMemo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { bindServerEvents } from '@/api/socket';
import type { DialogSummary } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { isAbort } from '@/lib/isAbort';
import { onPageEvent } from '@/lib/pageEvents';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useAuthStore } from '@/session/authStore';
import { cancelBuild, ensureMemory, ensureMemoryGraph, refreshMemoryMap } from './buildMap';
import { forgetGraph, updateShownGraph } from './currentGraph';
import { forgetAll, forgetInMap } from './forget/forgetInMap';
import { hearRemovals } from './forget/removals';
import type { MemoryGraph } from './graph/memoryGraph';
import { watchLiveMessages } from './liveMessages';
import {
  dropMap,
  isCurrentFor,
  type MemoryMapSettings,
  type MemoryMapStatus,
  messageOf,
  patchMap,
  useMapState,
} from './mapState';
import type { MemorySnapshot } from './memorySnapshot';
import { isSameScope, resolveAdvisorScope } from './sources/advisorScope';
import { finishStoring } from './storeMap';
import { cancelSync } from './syncMap';

export type { MemoryMapSettings, MemoryMapStatus } from './mapState';

export interface MemoryMap extends MemoryMapStatus {
  /** Null while there is none, and while what there is may not be shown. */
  graph: MemoryGraph | null;
  /** What may be quoted from. */
  permittedDialogIds: readonly number[];
  permittedBoardIds: readonly string[];
  /** Brings the map up to date now. Never fails: `error` says why it could not. */
  refresh: () => Promise<void>;
  /** For a question: what is remembered now, built when needed, with its graph. */
  ensureMemoryGraph: (force?: boolean) => Promise<MemorySnapshot>;
}

const REFRESH = 30_000;

/** What fails tells of it in the state of the map, or is tried again with the next occasion. */
const quietly = (work: Promise<unknown>) => void work.catch(() => undefined);

/** What is remembered goes from memory; what has not been stored yet is stored first. */
function closeMap(): void {
  cancelBuild();
  cancelSync();
  finishStoring();
  forgetGraph();
  dropMap();
}

hearRemovals(forgetInMap);

async function refresh(): Promise<void> {
  try {
    await refreshMemoryMap();
  } catch (error) {
    if (isAbort(error)) return;
    patchMap({ error: messageOf(error, text('Could not sync the memory map.')) });
  }
}

/** The conversations that are selected now, as a text that stays the same while they do; empty when none may be. */
function scopeOf(dialogs: readonly DialogSummary[], savedDialogId: number, sourceId: string) {
  try {
    const ids = resolveAdvisorScope(dialogs, savedDialogId, sourceId, hasAiConsentForDialog);
    return ids.sort((a, b) => a - b).join();
  } catch {
    return '';
  }
}

const useConsent = () =>
  useAiSettingsStore(
    useShallow(({ enabled, allowAllDialogs, e2eeConsent }) => [
      enabled,
      allowAllDialogs,
      e2eeConsent,
    ]),
  );

/** Follows what other places and devices change while the map is looked at. */
function keepFresh(): () => void {
  const handle = new AbortController();
  const { signal } = handle;
  const look = () => quietly(refreshMemoryMap());
  const timer = setInterval(() => {
    if (!document.hidden) look();
  }, REFRESH);
  window.addEventListener('focus', look, { signal });
  bindServerEvents(
    {
      voice_result_updated: ({ dialogId }) => {
        if (useMapState.getState().inputs?.ids.includes(dialogId)) look();
      },
    },
    signal,
  );
  return () => {
    clearInterval(timer);
    handle.abort();
  };
}

function useLifeOfMap(settings: MemoryMapSettings): void {
  const { savedDialogId, sourceId, includeBoards, facts, reminders } = settings;
  const { isActive, isReady, isShown } = settings;
  const userId = useAuthStore(({ user }) => user?.id);
  const mayBuild = isActive && isReady && userId !== undefined;
  const hasMap = useMapState(({ inputs }) => inputs !== null);
  const consent = useConsent();
  // biome-ignore lint/correctness/useExhaustiveDependencies: `consent` decides what is selected.
  const select = useCallback(
    (dialogs: DialogSummary[]) => scopeOf(dialogs, savedDialogId, sourceId),
    [savedDialogId, sourceId, consent],
  );
  const { data: scope } = useQuery({ ...dialogsQuery(), enabled: mayBuild, select });

  // biome-ignore lint/correctness/useExhaustiveDependencies: with any of these, another map begins.
  useEffect(() => closeMap, [isActive, userId, sourceId, savedDialogId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: without boards, or with them, it is another map.
  useEffect(() => {
    if (mayBuild) quietly(ensureMemory(useMapState.getState().inputs !== null));
  }, [mayBuild, includeBoards]);

  useEffect(() => {
    if (!mayBuild || scope === undefined) return;
    const { inputs } = useMapState.getState();
    // Why nothing may be selected, the building says.
    if (!hasMap || inputs === null) quietly(ensureMemory());
    else if (scope !== '' && !isSameScope(scope.split(',').map(Number), inputs.ids)) {
      quietly(ensureMemory(true));
    }
  }, [mayBuild, scope, hasMap]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the map shows them.
  useEffect(() => updateShownGraph(), [facts, reminders, isShown]);

  useEffect(() => (isActive ? watchLiveMessages() : undefined), [isActive]);

  useEffect(() => (mayBuild && isShown ? keepFresh() : undefined), [mayBuild, isShown]);

  useEffect(() => {
    if (userId === undefined) return;
    // Messages were deleted that anything may have been made of.
    return onPageEvent('osmire:memory-graph-invalidated', () => forgetAll(userId));
  }, [userId]);
}

/** Keeps the map of one's memories up to date for as long as the advisor is open. */
export function useMemoryMap(settings: MemoryMapSettings): MemoryMap {
  // Before anything below reads them.
  useLayoutEffect(() => {
    patchMap({ settings });
  });
  useLayoutEffect(() => () => patchMap({ settings: null }), []);
  useLifeOfMap(settings);

  const { madeOf, graph, ...status } = useMapState(
    useShallow((state) => ({
      graph: state.graph,
      madeOf: state.madeOf,
      building: state.building,
      syncing: state.syncing,
      progress: state.progress,
      error: state.error,
      savedAt: state.savedAt,
      saveError: state.saveError,
    })),
  );
  const consent = useConsent();
  const { includeBoards } = settings;
  // biome-ignore lint/correctness/useExhaustiveDependencies: `consent` decides what the ids are filtered by.
  const permitted = useMemo(
    () => ({
      permittedDialogIds: madeOf?.ids.filter(hasAiConsentForDialog) ?? [],
      permittedBoardIds: includeBoards ? (madeOf?.boards.map(({ id }) => id) ?? []) : [],
    }),
    [madeOf, includeBoards, consent],
  );
  const mayShow = isCurrentFor(madeOf, settings) && (includeBoards || madeOf.boards.length === 0);
  return { ...status, ...permitted, graph: mayShow ? graph : null, refresh, ensureMemoryGraph };
}
