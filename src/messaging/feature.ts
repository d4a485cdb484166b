import { beforeKeysComeIntoUse } from '@/crypto/identity/epoch';
import { keepLocalState } from '@/preferences/localState';
import { whenAccountLeaves, whenSessionEnds } from '@/session/accounts';
import { useChatUiStore } from './drafts/chatUiStore';
import { bindDraftAccount, releaseDraftAccount, type ShowDrafts } from './drafts/composerDrafts';
import { clearPersistedCaches } from './store/persistedCaches';
import { dropUnreadableMessages } from './store/unreadableMessages';

const showDrafts: ShowDrafts = (stored, changedMeanwhile) =>
  useChatUiStore.setState(({ drafts }) => {
    const shown = Object.fromEntries(stored);
    for (const dialogId of changedMeanwhile) {
      const current = drafts[dialogId];
      if (current === undefined) delete shown[dialogId];
      else shown[dialogId] = current;
    }
    return { drafts: shown };
  });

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
