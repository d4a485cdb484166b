import { beforeKeysComeIntoUse } from '@/crypto/identity/epoch';
import { keepLocalState } from '@/preferences/localState';
import { whenAccountEnters, whenAccountLeaves, whenSessionEnds } from '@/session/accounts';
import { useChatUiStore } from './drafts/chatUiStore';
import {
  bindDraftAccount,
  releaseDraftAccount,
  type ShowDrafts,
  type WatchLeavingTexts,
} from './drafts/composerDrafts';
import { addEarlierText, followDraft, returnLeavingTexts } from './drafts/unsentText';
import { clearPersistedCaches } from './store/persistedCaches';
import { dropUnreadableMessages } from './store/unreadableMessages';

const watchLeavingTexts: WatchLeavingTexts = (userId, news) => {
  returnLeavingTexts(userId, news).catch(() => undefined);
};

const showDrafts: ShowDrafts = (userId, stored, changedMeanwhile) => {
  const unchanged = [...stored].filter(([dialogId]) => !changedMeanwhile.has(dialogId));
  useChatUiStore.setState(({ drafts }) => ({
    drafts: { ...drafts, ...Object.fromEntries(unchanged) },
  }));
  for (const [dialogId, text] of stored) {
    if (changedMeanwhile.has(dialogId)) addEarlierText(dialogId, text);
  }
  watchLeavingTexts(userId);
};

keepLocalState({
  reset: () => useChatUiStore.setState(useChatUiStore.getInitialState()),
  bind: (userId) => bindDraftAccount(userId, showDrafts, followDraft, watchLeavingTexts),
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

whenAccountLeaves(clearPersistedCaches);

// Whoever signs in again after the server has ended a session has them, like what waits to be sent.
whenAccountLeaves(async (userId, why) => {
  if (userId === null || why === 'refused') return;
  const { forgetKeptWords } = await import('./drafts/keptWords');
  await forgetKeptWords(userId);
});

beforeKeysComeIntoUse(dropUnreadableMessages);
