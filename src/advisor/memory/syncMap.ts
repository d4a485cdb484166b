/*
 * Brings an already built memory map up to date without building it anew. `syncMemoryDelta` admits
 * one run at a time through the shared `running` controller; `sync` then loads boards and voice
 * notes, plans which conversations to read, fetches their pages under AI consent and merges the
 * result into the inputs held at that moment. While pages arrive, the ids they account for are
 * gathered as removals for that merge. `cancelSync` aborts the run and frees the slot at once.
 */
import { shallow } from 'zustand/shallow';
import { runWithAiConsent } from '@/ai/processingBoundary';
import type { DialogSummary } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { isAbort } from '@/lib/isAbort';
import { getMessages } from '@/messaging/api/messages';
import { recordsPerConversation } from './graph/fromConversations';
import { installMemory } from './installMap';
import { isCurrentFor, messageOf, patchMap, useMapState, withoutForgottenSince } from './mapState';
import type { MemoryInputs } from './memorySnapshot';
import { knownDialogs, readMemory } from './readMemory';
import { type MemorySyncPlan, planMemoryDeltaSync } from './record/deltaPlan';
import { mergeConversationMemory } from './record/mergeMemory';
import { loadBoardSnapshots } from './sources/boardMemories';
import { cancelled, type HistoryPage } from './sources/conversationHistory';
import { loadVoiceMemories } from './sources/voiceMemories';
import { persistWithin } from './storeMap';

const SAVE_WITHIN = 5000;

type SideMemories = Pick<MemoryInputs, 'boards' | 'voiceMemories' | 'voiceIndexTruncated'>;

/** Boards and voice notes as they are now. `isChanged` tells whether anything differs from what was known. */
export async function loadSideMemories(
  known: MemoryInputs,
  includeBoards: boolean,
  signal: AbortSignal,
): Promise<SideMemories & { isChanged: boolean }> {
  const { ids } = known;
  const loadVoices = (allowed: AbortSignal) => loadVoiceMemories(known.voiceMemories, ids, allowed);
  // With boards switched off the list is empty, so two known boards against none count as a change
  // and `sync` replaces them.
  const [boards, { memories, truncated }] = await Promise.all([
    includeBoards ? loadBoardSnapshots(known.boards, signal) : [],
    runWithAiConsent(ids, loadVoices, signal),
  ]);
  // `shallow` compares entry by entry by identity: an equal copy of an entry counts as changed.
  const isChanged =
    !shallow(boards, known.boards) ||
    !shallow(memories, known.voiceMemories) ||
    truncated !== known.voiceIndexTruncated;
  return { boards, voiceMemories: memories, voiceIndexTruncated: truncated, isChanged };
}

/** The messages that a page speaks for: those that it does not bring are gone. */
function coveredBy(page: HistoryPage, plan: MemorySyncPlan, known: MemoryInputs): number[] {
  const { dialogId, mode } = plan;
  const ids = page.messages.filter((each) => each.dialogId === dialogId).map(({ id }) => id);
  // A delta page starts at `since`, so a record it does not bring may just be older.
  if (mode === 'delta') return ids;
  // With more to come, the page vouches only down to its lowest id. Say it brings 40, 42 and 45
  // while 30, 41 and 42 are remembered: 41 is covered too, 30 is left alone. Without more, `from`
  // is 0 and 30 is covered as well. An empty page with more gives Infinity, which covers nothing.
  const from = page.hasMore ? Math.min(...ids) : 0;
  const { memoryRecords = [] } =
    known.conversations.find((each) => each.dialogId === dialogId) ?? {};
  return [...ids, ...memoryRecords.map(({ messageId }) => messageId).filter((id) => id >= from)];
}

async function readPlanned(
  known: MemoryInputs,
  dialogs: readonly DialogSummary[],
  plans: readonly MemorySyncPlan[],
  signal: AbortSignal,
) {
  const planOf = new Map(plans.map((plan) => [plan.dialogId, plan]));
  // Filled by `getPage` as a side effect, so complete only once `readMemory` has settled.
  const removals = new Map(plans.map(({ dialogId }) => [dialogId, new Set<number>()]));
  const ids = [...planOf.keys()];
  const fresh = await runWithAiConsent(
    ids,
    (allowed) =>
      readMemory({
        ids,
        dialogs,
        userId: known.userId,
        savedDialogId: known.savedDialogId,
        signal: allowed,
        // A delta plan with `since` may thus ask for 100 pages of 100 messages, a reconcile plan
        // without it for one page of 60.
        maxPagesForId: (dialogId) => (planOf.get(dialogId)?.mode === 'delta' ? 100 : 1),
        enoughMessages: recordsPerConversation(known.ids.length),
        getPage: async (dialogId, reading, beforeId) => {
          const plan = planOf.get(dialogId) ?? { dialogId, mode: 'reconcile' };
          const query = plan.since ? { limit: 100, since: plan.since } : { limit: 60 };
          const page = await getMessages(dialogId, { ...query, beforeId }, reading);
          for (const id of coveredBy(page, plan, known)) removals.get(dialogId)?.add(id);
          return page;
        },
      }),
    signal,
  );
  const reconciled = plans.filter(({ mode }) => mode === 'reconcile');
  return { fresh, removals, reconciled: new Set(reconciled.map(({ dialogId }) => dialogId)) };
}

async function sync(
  known: MemoryInputs,
  dialogs: readonly DialogSummary[],
  signal: AbortSignal,
): Promise<void> {
  // Taken before the first read, so that what is forgotten while this runs can be left out again
  // at the end.
  const startedAt = Date.now();
  const includeBoards = useMapState.getState().settings?.includeBoards === true;
  const { isChanged, ...side } = await loadSideMemories(known, includeBoards, signal);
  const plans = planMemoryDeltaSync(known.conversations, dialogs, known.ids);
  if (plans.length === 0 && !isChanged) return;
  const { fresh, removals, reconciled } = await readPlanned(known, dialogs, plans, signal);
  // Read anew after the waiting: merging into `known` would undo changes made to the map
  // meanwhile.
  const { inputs, settings } = useMapState.getState();
  if (signal.aborted || !isCurrentFor(inputs, settings)) return;
  const conversations = mergeConversationMemory(inputs.conversations, fresh, removals, reconciled);
  // `side` comes after `inputs`, or the old boards and voice notes would win.
  const merged = { ...inputs, ...side, conversations };
  persistWithin(SAVE_WITHIN, installMemory(withoutForgottenSince(merged, startedAt)));
}

let running: AbortController | null = null;

/**
 * Clearing `running` here lets a new run start before the aborted one has unwound.
 */
export function cancelSync(): void {
  running?.abort(cancelled());
  running = null;
  patchMap({ syncing: false });
}

/** Reads what has changed since. One at a time: what comes while one runs is passed over. Never fails. */
export async function syncMemoryDelta(
  known: MemoryInputs,
  dialogs?: readonly DialogSummary[],
): Promise<void> {
  // By identity: once other inputs are installed, this call's `known` is out of date.
  const isKnown = () => useMapState.getState().inputs === known;
  if (running !== null || !isKnown()) return;
  const handle = new AbortController();
  // Set with no await since the check above, so two calls cannot both pass it.
  running = handle;
  patchMap({ syncing: true });
  try {
    await sync(known, dialogs ?? (await knownDialogs()), handle.signal);
    if (running === handle) patchMap({ error: '' });
  } catch (error) {
    // A cancelled run stays silent, and so does one whose map has been replaced, since its error
    // would be shown on another map.
    if (!isAbort(error) && isKnown()) {
      const otherwise = text('Live memory sync will retry when you reopen Osmire AI.');
      patchMap({ error: messageOf(error, otherwise) });
    }
  } finally {
    // After a cancel the slot may belong to a newer run, whose `syncing` flag must stay.
    if (running === handle) {
      running = null;
      patchMap({ syncing: false });
    }
  }
}
