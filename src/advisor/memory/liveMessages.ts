/*
 * Folds what reaches the message store of the page into the memory of the advisor, taking the
 * messages from that store and not from the server. A change marks its conversation as pending,
 * and after a short wait all pending ones are folded together: news is picked out, read with AI
 * consent and merged. The map state is looked at before and after the reading, because settings,
 * consent and memory can change meanwhile.
 */
import { runWithAiConsent } from '@/ai/processingBoundary';
import type { ChatMessage } from '@/contract/messages';
import { text } from '@/i18n/text';
import { isPositiveId } from '@/lib/ids';
import { isAbort } from '@/lib/isAbort';
import { useMessageStore } from '@/messaging/store/messageStore';
import { installMemory } from './installMap';
import { isCurrentFor, patchMap, useMapState, withoutForgottenSince } from './mapState';
import { knownDialogs, readMemory } from './readMemory';
import { memoryWatermark } from './record/deltaPlan';
import { mergeConversationMemory } from './record/mergeMemory';
import { cancelled } from './sources/conversationHistory';
import type { ConversationMemory } from './sources/conversationMemory';
import { persistWithin } from './storeMap';

/**
 * Counted from the first change: later ones join the running timer and do not prolong it.
 */
const GATHER = 700;
const SAVE_WITHIN = 30_000;
const MOST_AT_ONCE = 80;

/** The messages that are not remembered yet as they are now. */
function newsFor(conversation: ConversationMemory, items: readonly ChatMessage[]): ChatMessage[] {
  const { memoryRecords = [] } = conversation;
  const revisions = new Map(memoryRecords.map(({ messageId, revision }) => [messageId, revision]));
  // Relies on the records being in order, with the highest id at the end.
  const highest = memoryRecords.at(-1)?.messageId ?? 0;
  // Without a watermark this is NaN, and every unknown message that is not deleted counts as news.
  const read = Date.parse(memoryWatermark(conversation) ?? '');
  const isNews = ({ id, isDeleted, revision = 0, createdAt }: ChatMessage) => {
    const known = revisions.get(id);
    // A deleted message matters only if it is remembered, as its record has to go. An edited one
    // needs a higher revision: 2 against a known 1 is news, 1 against 1 is not.
    if (isDeleted || known !== undefined) {
      return known !== undefined && (isDeleted || revision > known);
    }
    const sent = Date.parse(createdAt);
    // Messages can share a time with the last one read; then the id decides.
    return Number.isNaN(read) || sent > read || (sent === read && id > highest);
  };
  return items
    .filter((message) => isPositiveId(message.id) && isNews(message))
    .slice(-MOST_AT_ONCE);
}

async function fold(pending: ReadonlySet<number>, signal: AbortSignal): Promise<void> {
  const { inputs: before, settings } = useMapState.getState();
  if (!isCurrentFor(before, settings)) return;
  const { byDialog } = useMessageStore.getState();
  const pages = new Map<number, ChatMessage[]>();
  for (const conversation of before.conversations) {
    const { dialogId } = conversation;
    if (!pending.has(dialogId)) continue;
    const news = newsFor(conversation, byDialog[dialogId]?.items ?? []);
    if (news.length > 0) pages.set(dialogId, news);
  }
  if (pages.size === 0) return;

  const startedAt = Date.now();
  const dialogs = await knownDialogs();
  const ids = [...pages.keys()];
  const fresh = await runWithAiConsent(
    ids,
    (allowed) =>
      readMemory({
        ids,
        dialogs,
        userId: before.userId,
        savedDialogId: before.savedDialogId,
        signal: allowed,
        // Hands the news over as the only page, so that nothing older is asked for.
        getPage: async (dialogId) => ({ messages: pages.get(dialogId) ?? [], hasMore: false }),
      }),
    signal,
  );
  // Read again after the waiting: merging into `before` would undo what was installed meanwhile.
  const { inputs, settings: now } = useMapState.getState();
  if (signal.aborted || !isCurrentFor(inputs, now)) return;
  // Names all the news, deleted messages included, and not just what the reading gave back.
  const removals = new Map(
    Array.from(pages, ([dialogId, news]) => [dialogId, new Set(news.map(({ id }) => id))]),
  );
  const conversations = mergeConversationMemory(inputs.conversations, fresh, removals);
  // Something may have been deleted while it was being read, and would return with `fresh`.
  const merged = withoutForgottenSince({ ...inputs, conversations }, startedAt);
  persistWithin(SAVE_WITHIN, installMemory(merged, true));
}

/** Remembers messages as they arrive in conversations that this page has loaded, until the returned function is called. */
export function watchLiveMessages(): () => void {
  const handle = new AbortController();
  const pending = new Set<number>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function foldPending() {
    // Cleared before the first wait, so that a change during the fold starts a timer of its own.
    timer = undefined;
    const taken = new Set(pending);
    pending.clear();
    try {
      await fold(taken, handle.signal);
    } catch (error) {
      if (isAbort(error) || handle.signal.aborted) return;
      // The conversations taken are not put back. Their next change compares all loaded items
      // again, and so finds what failed here too.
      patchMap({
        error: text('Live memory update could not finish. It will retry when new messages arrive.'),
      });
    }
  }

  const stop = useMessageStore.subscribe(({ byDialog }, { byDialog: before }) => {
    // Compares by identity, which relies on the store replacing the lists that change.
    if (byDialog === before) return;
    for (const dialogId of useMapState.getState().inputs?.ids ?? []) {
      const items = byDialog[dialogId]?.items;
      if (items !== undefined && items !== before[dialogId]?.items) pending.add(dialogId);
    }
    if (pending.size > 0) timer ??= setTimeout(foldPending, GATHER);
  });
  return () => {
    stop();
    clearTimeout(timer);
    // A fold that has already begun is beyond the timer; the signal keeps it from installing its
    // result.
    handle.abort(cancelled());
  };
}
