/*
 * Makes the remembered map of the signed-in account and hands it to whoever asks, with one build
 * current at a time. A build settles which conversations are in scope, takes what it can from the
 * open map or else from the stored one, reads the rest from the server, adds the side memories and
 * only then installs the result. The module variable `running` ties a build to its
 * AbortController, so one that was replaced can no longer write its end or its error into the
 * shared map state. Calls for the same settings share one promise; other settings cancel the build
 * under way.
 */
import { hasAiConsentForDialog, runWithAiConsent } from '@/ai/processingBoundary';
import type { DialogSummary } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isAbort } from '@/lib/isAbort';
import { nextTurn } from '@/lib/nextTurn';
import { getMessages } from '@/messaging/api/messages';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { currentSession, type Session } from '@/session/session';
import { graphOf } from './currentGraph';
import { readNotes, removalsIn } from './forget/notedRemovals';
import { type Removal, withoutForgotten } from './forget/withoutForgotten';
import { recordsPerConversation } from './graph/fromConversations';
import { installMemory } from './installMap';
import {
  isCurrentFor,
  type MemoryMapSettings,
  mayKeep,
  messageOf,
  patchMap,
  useMapState,
  withoutForgottenSince,
} from './mapState';
import type { MemoryInputs, MemorySnapshot } from './memorySnapshot';
import { knownDialogs, readMemory } from './readMemory';
import { parseMemoryGraphCache } from './record/memoryCache';
import { isSameScope, resolveAdvisorScope } from './sources/advisorScope';
import { cancelled } from './sources/conversationHistory';
import type { ConversationMemory } from './sources/conversationMemory';
import { deleteStoredMap, persistMemorySnapshot, readStoredMap } from './storeMap';
import { loadSideMemories, syncMemoryDelta } from './syncMap';

interface Scope {
  session: Session;
  settings: MemoryMapSettings;
  dialogs: DialogSummary[];
  ids: number[];
}

/** What need not be read again. */
interface Known {
  inputs: MemoryInputs;
  /**
   * Null when the inputs come from the open map; those count as changed, so they are written anew
   * and get no old time.
   */
  savedAt: number | null;
  isChanged: boolean;
}

const emptyInputs = ({ session, settings, ids }: Scope): MemoryInputs => ({
  userId: session.userId,
  sourceId: settings.sourceId,
  savedDialogId: settings.savedDialogId,
  ids,
  conversations: [],
  boards: [],
  voiceMemories: [],
  voiceIndexTruncated: false,
});

/** What was taken away while this device was not looking, or just before its page was closed. */
function removalsOf({ session, dialogs }: Scope): Removal[] {
  const cleared = dialogs.flatMap(({ dialogId, clearedAt }) =>
    clearedAt ? [{ dialogId, until: clearedAt }] : [],
  );
  // A null note stands for withdrawn consent and names no messages, so it has nothing to take out
  // here.
  const noted = removalsIn(readNotes(session.userId)).filter((removal) => removal !== null);
  return [{ messageIds: useHiddenMessagesStore.getState().hidden }, ...cleared, ...noted];
}

/**
 * Null when nothing is stored or it cannot be used; `gather` then starts from empty inputs and
 * reads the whole scope.
 */
async function restore(scope: Scope): Promise<Known | null> {
  const { session, settings, ids } = scope;
  const stored = await readStoredMap(session.userId);
  if (stored === null) return null;
  // Opening, reading and checking all of it in one go would hold the page.
  await nextTurn();
  // A scope that grew or shrank does not make the stored map useless: `gather` reads the ids that
  // were added and leaves out conversations that are no longer in scope.
  const cache = parseMemoryGraphCache(stored, {
    sourceId: settings.sourceId,
    savedDialogId: settings.savedDialogId,
    selectedIds: ids,
    allowAddedIds: true,
    allowRemovedIds: true,
  });
  if (cache === null) {
    await deleteStoredMap(session.userId);
    return null;
  }
  await nextTurn();
  const { conversations, boards = [], voiceMemories = [], voiceIndexTruncated = false } = cache;
  const restored = {
    ...emptyInputs(scope),
    conversations,
    boards,
    voiceMemories,
    voiceIndexTruncated,
  };
  const inputs = withoutForgottenSince(
    withoutForgotten(restored, removalsOf(scope)),
    cache.updatedAt,
  );
  // Compared by identity: `withoutForgotten` returns the object it was given when nothing went, so
  // another object means that what is stored has to be written again.
  const isChanged = cache.pruned === true || inputs !== restored;
  return { inputs, savedAt: cache.updatedAt, isChanged };
}

/**
 * Up to 20 × 100 = 2000 messages of the saved dialog, against 2 × 60 = 120 of another one.
 */
const SAVED_PAGES = { maxPages: 20, limit: 100 };
const OTHER_PAGES = { maxPages: 2, limit: 60 };

/**
 * Reads the given ids, which may be few, but sets `enoughMessages` by the size of the whole scope:
 * one conversation added to 200 gets the share that goes with 201, as in a full build.
 */
function readConversations(
  { session, settings, dialogs, ids: all }: Scope,
  ids: readonly number[],
  signal: AbortSignal,
): Promise<ConversationMemory[]> {
  const { savedDialogId } = settings;
  const pagesOf = (dialogId: number) => (dialogId === savedDialogId ? SAVED_PAGES : OTHER_PAGES);
  return readMemory({
    ids,
    dialogs,
    userId: session.userId,
    savedDialogId,
    signal,
    maxPagesForId: (dialogId) => pagesOf(dialogId).maxPages,
    enoughMessages: recordsPerConversation(all.length),
    getPage: (dialogId, reading, beforeId) =>
      getMessages(dialogId, { limit: pagesOf(dialogId).limit, beforeId }, reading),
    onProgress: (done, total) => {
      // A cancelled reading may still report; without this check it would overwrite the progress
      // of the build that replaced it.
      if (!signal.aborted) patchMap({ progress: { done, total } });
    },
  });
}

/** Conversations may have come and gone since the map was made. */
function keepInMemory({ session, settings, ids }: Scope): Known | null {
  const { inputs } = useMapState.getState();
  // `includeBoards` is not compared, since `build` passes it to `loadSideMemories` afterwards,
  // wherever the inputs came from.
  const isUsable =
    inputs?.userId === session.userId &&
    inputs.sourceId === settings.sourceId &&
    inputs.savedDialogId === settings.savedDialogId;
  if (!isUsable) return null;
  const wanted = new Set(ids);
  const isWanted = ({ dialogId }: { dialogId: number }) => wanted.has(dialogId);
  const kept = {
    ...inputs,
    ids,
    conversations: inputs.conversations.filter(isWanted),
    voiceMemories: inputs.voiceMemories.filter(isWanted),
  };
  return { inputs: kept, savedAt: null, isChanged: true };
}

const isRead = ({ status }: ConversationMemory) => status !== 'unavailable';

/** What is known of these conversations, with those read that were not. */
async function gather(scope: Scope, signal: AbortSignal) {
  const known = keepInMemory(scope) ?? (await restore(scope));
  // Neither source takes the signal, so a cancellation during the restore is noticed here, before
  // anything is requested from the server.
  if (signal.aborted) throw cancelled();
  // With nothing known `isChanged` is undefined; the test against false below counts that as
  // changed.
  const { inputs, savedAt, isChanged } = known ?? { inputs: emptyInputs(scope), savedAt: null };
  // What the server did not give the last time is read as if for the first time, far back.
  const readable = inputs.conversations.filter(isRead);
  const memories = new Map(readable.map((memory) => [memory.dialogId, memory]));
  const missing = scope.ids.filter((id) => !memories.has(id));
  const read = missing.length > 0 ? await readConversations(scope, missing, signal) : [];
  for (const memory of read) memories.set(memory.dialogId, memory);
  // The result follows `scope.ids`, not the order of reading. With ids 3, 5, 9 and 5 unavailable
  // last time, only 5 is read, and it still stands between 3 and 9. An id without any memory is
  // left out.
  return {
    inputs: { ...inputs, conversations: scope.ids.flatMap((id) => memories.get(id) ?? []) },
    savedAt,
    isNew: known === null,
    isChanged: isChanged !== false || read.length > 0,
  };
}

async function build(settings: MemoryMapSettings, signal: AbortSignal): Promise<MemoryInputs> {
  const session = currentSession();
  if (session === null) throw new Error(translate('Sign in again.'));
  // Taken before the first await, so that a removal told at any point of the build falls after it
  // and is applied before installing.
  const startedAt = Date.now();
  const dialogs = await knownDialogs();
  if (session.ended.aborted) throw new DOMException('Account changed', 'AbortError');
  const { savedDialogId, sourceId, includeBoards } = settings;
  const ids = resolveAdvisorScope(dialogs, savedDialogId, sourceId, hasAiConsentForDialog);
  const scope: Scope = { session, settings, dialogs, ids };

  const gathered = await runWithAiConsent(ids, (allowed) => gather(scope, allowed), signal);
  // Needed after each long wait: the build may have been cancelled, or AI may no longer read a
  // part. From the second check to `installMemory` nothing is awaited, so no cancellation can slip
  // in between.
  const throwIfOver = () => {
    if (signal.aborted || !mayKeep(gathered.inputs)) throw cancelled();
  };
  throwIfOver();
  const { isChanged, ...side } = await loadSideMemories(gathered.inputs, includeBoards, signal);
  throwIfOver();

  const read = withoutForgottenSince({ ...gathered.inputs, ...side }, startedAt);
  const inputs = installMemory(read);
  // Unchanged inputs can only come from `restore`, so `savedAt` is then the time of the stored
  // map, which still holds.
  if (gathered.isChanged || isChanged) void persistMemorySnapshot(inputs);
  else patchMap({ savedAt: gathered.savedAt });
  // A build that knew nothing has just read everything. Reused conversations may lack newer
  // messages, which the sync is left to fetch after the map is already usable.
  if (!gathered.isNew) void syncMemoryDelta(inputs, dialogs);
  return inputs;
}

interface RunningBuild {
  promise: Promise<MemoryInputs>;
  handle: AbortController;
  settings: MemoryMapSettings;
}

let running: RunningBuild | null = null;

/**
 * Other settings, such as facts and reminders, go into the graph and not into these inputs, so a
 * change of them does not restart a build.
 */
const isForSame = (a: MemoryMapSettings, b: MemoryMapSettings) =>
  a.sourceId === b.sourceId &&
  a.savedDialogId === b.savedDialogId &&
  a.includeBoards === b.includeBoards;

/** Ends the building that runs. Whoever waits for it learns that it was cancelled. */
export function cancelBuild(): void {
  // Clearing `running` at once makes `isRunning` false for the old build, whose handlers run later
  // and then leave the state alone.
  running?.handle.abort(cancelled());
  running = null;
  patchMap({ building: false, progress: null });
}

function startBuild(settings: MemoryMapSettings): Promise<MemoryInputs> {
  const handle = new AbortController();
  // Compares the handle, not the settings: a later build for the same settings is still another
  // build. The handlers run asynchronously, after `running` has been assigned below.
  const isRunning = () => running?.handle === handle;
  patchMap({ building: true, error: '', progress: { done: 0, total: 0 } });
  const promise = build(settings, handle.signal)
    .catch((error: unknown) => {
      if (isRunning() && !isAbort(error)) {
        const otherwise = text('Could not build the memory map. Try again.');
        patchMap({ error: messageOf(error, otherwise) });
      }
      // Thrown on even when nothing is shown, so that whoever waits learns of a cancellation too.
      throw error;
    })
    .finally(() => {
      if (!isRunning()) return;
      running = null;
      patchMap({ building: false, progress: null });
    });
  running = { promise, handle, settings };
  return promise;
}

/** What is remembered now; read first when there is nothing yet, or with `force`. */
export function ensureMemory(force = false): Promise<MemoryInputs> {
  const { inputs, settings } = useMapState.getState();
  if (currentSession() === null || settings === null) {
    return Promise.reject(new Error(translate('Sign in again.')));
  }
  if (!force && isCurrentFor(inputs, settings)) return Promise.resolve(inputs);
  // Even with `force` a running build for the same settings is joined, not started again.
  if (running !== null && isForSame(running.settings, settings)) return running.promise;
  cancelBuild();
  return startBuild(settings);
}

/** The same with its graph, for a question. */
export async function ensureMemoryGraph(force = false): Promise<MemorySnapshot> {
  const inputs = await ensureMemory(force);
  return { ...inputs, graph: await graphOf(inputs) };
}

/** Brings the map up to date. Rejects with what the person should read. */
export async function refreshMemoryMap(): Promise<void> {
  const { inputs, settings } = useMapState.getState();
  if (settings === null || !isCurrentFor(inputs, settings)) {
    await ensureMemory();
    return;
  }
  const dialogs = await knownDialogs();
  const { savedDialogId, sourceId } = settings;
  const ids = resolveAdvisorScope(dialogs, savedDialogId, sourceId, hasAiConsentForDialog);
  // When a conversation was added or could not be read, a sync is not enough. The forced build
  // still reuses the open map through `keepInMemory` and reads only what is missing.
  const isWhole = isSameScope(ids, inputs.ids) && inputs.conversations.every(isRead);
  if (isWhole) await syncMemoryDelta(inputs, dialogs);
  else await ensureMemory(true);
}
