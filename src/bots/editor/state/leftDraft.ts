import { deleteAppSecret, getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { whenAccountLeaves } from '@/session/accounts';
import { isSignedIn } from '@/session/session';
import type { BotEditorState } from './botEditor';
import type { LeftDraft } from './draft';

const nameOf = (botId: string) => `bot-draft.${botId.toLowerCase()}`;

const open = new Set<BotEditorState>();

// Whoever signs out by themselves has been asked. Here nobody was: it waits, sealed, for the same account.
whenAccountLeaves((userId, why) => {
  if (why !== 'refused') return;
  const left = [...open].filter((editor) => editor.userId === userId);
  return Promise.all(
    left.map(async ({ store }) => {
      const { bot, draft, isDirty, isDeleted } = store.getState();
      if (userId === null || !isDirty || isDeleted) return;
      const kept: LeftDraft = { version: bot.draftVersion, draft };
      await setAppSecret(userId, nameOf(bot.id), JSON.stringify(kept));
    }),
  );
});

/** Gives the editor what was left of this bot, and sees to what it leaves. Ends with the returned function. */
export function followLeftDraft(editor: BotEditorState): () => void {
  open.add(editor);
  void takeBack(editor).catch(() => undefined);
  return () => open.delete(editor);
}

async function takeBack(editor: BotEditorState): Promise<void> {
  const { userId, store } = editor;
  const name = nameOf(store.getState().bot.id);
  const kept = await getAppSecret(userId, name);
  // Closed meanwhile, it would take the draft with it.
  if (kept === null || !isSignedIn(userId) || !open.has(editor)) return;
  editor.takeLeft(JSON.parse(kept));
  await deleteAppSecret(userId, name);
}
