import { beforeKeysComeIntoUse } from '@/crypto/identity/epoch';
import { onPageEvent } from '@/lib/pageEvents';
import { keepLocalState } from '@/preferences/localState';
import { whenAccountEnters, whenAccountLeaves, whenSessionEnds } from '@/session/accounts';
import { currentUserId } from '@/session/authStore';
import { useChatUiStore } from './drafts/chatUiStore';
import {
  bindDraftAccount,
  draftsAreStored,
  releaseDraftAccount,
  type ShowDrafts,
  type WatchLeavingTexts,
} from './drafts/composerDrafts';
import { isEdit } from './drafts/unsavedTexts';
import { addEarlierText, followDraft, holdNewTexts } from './drafts/unsentText';
import { clearPersistedCaches } from './store/persistedCaches';
import { dropUnreadableMessages } from './store/unreadableMessages';

/** Goes on with what other pages have left beside the drafts. */
async function findLeavingTexts(userId: number): Promise<void> {
  await draftsAreStored();
  const { loadLeavingTexts } = await import('./drafts/draftRecords');
  const texts = await loadLeavingTexts(userId);
  // Where nothing was left, the list of conversations does without the code that sends it.
  if (texts.every(({ operationId }) => isEdit(operationId))) return;
  const { takeUpTexts } = await import('./send/takeUpTexts');
  await takeUpTexts(userId);
}

const watchLeavingTexts: WatchLeavingTexts = (userId, news) => {
  if (!news?.every(isEdit)) holdNewTexts(findLeavingTexts(userId));
};

const showDrafts: ShowDrafts = (_, stored, changedMeanwhile) => {
  const unchanged = [...stored].filter(([dialogId]) => !changedMeanwhile.has(dialogId));
  useChatUiStore.setState(({ drafts }) => ({
    drafts: { ...drafts, ...Object.fromEntries(unchanged) },
  }));
  for (const [dialogId, text] of stored) {
    if (changedMeanwhile.has(dialogId)) addEarlierText(dialogId, text);
  }
};

keepLocalState({
  reset: () => useChatUiStore.setState(useChatUiStore.getInitialState()),
  bind(userId) {
    bindDraftAccount(userId, showDrafts, followDraft, watchLeavingTexts);
    watchLeavingTexts(userId);
  },
  release: releaseDraftAccount,
});

// What waits when the server ends a session goes out once the same account has signed in again.
whenSessionEnds(async (userId, why) => {
  if (userId === null || why === 'refused') return;
  const { clearOutbox } = await import('./outbox/outbox');
  await clearOutbox(userId);
});

whenAccountEnters((userId) => {
  import('./outbox/outbox')
    .then(({ clearOtherOutboxes }) => clearOtherOutboxes(userId))
    .catch(() => undefined);
});

// What the device could not read for a moment, and code that did not come without a network.
onPageEvent('osmire:connected', () => {
  const userId = currentUserId();
  if (userId !== null) watchLeavingTexts(userId);
});

whenAccountLeaves(clearPersistedCaches);

// Whoever signs in again after the server has ended a session has them, like what waits to be sent.
whenAccountLeaves(async (userId, why) => {
  if (userId === null || why === 'refused') return;
  const { forgetKeptWords } = await import('./drafts/keptWords');
  await forgetKeptWords(userId);
});

beforeKeysComeIntoUse(dropUnreadableMessages);
