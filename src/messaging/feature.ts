import { beforeKeysComeIntoUse } from '@/crypto/identity/epoch';
import { keepLocalState } from '@/preferences/localState';
import { whenAccountLeaves, whenSessionEnds } from '@/session/accounts';
import { useChatUiStore } from './drafts/chatUiStore';
import { bindDraftAccount, releaseDraftAccount, type ShowDrafts } from './drafts/composerDrafts';
import { addEarlierText } from './drafts/unsentText';
import { clearPersistedCaches } from './store/persistedCaches';
import { dropUnreadableMessages } from './store/unreadableMessages';

const showDrafts: ShowDrafts = (stored, changedMeanwhile) => {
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
  bind: (userId) => bindDraftAccount(userId, showDrafts),
  release: releaseDraftAccount,
});

// The messages of somebody who has only made room for another account wait for their return.
whenSessionEnds(async (userId, why) => {
  if (userId === null || why === 'replaced') return;
  const { clearOutbox } = await import('./outbox/outbox');
  await clearOutbox(userId);
});

whenAccountLeaves(clearPersistedCaches);

beforeKeysComeIntoUse(dropUnreadableMessages);
