/*
 * Answers a prompt through the AI provider that the user has configured, with chosen messages as
 * context. `answerPrompt` checks the permission first, then loads the settings with their key,
 * gathers the readable texts and asks the provider. The session's `ended` signal accompanies the
 * work, so a session that is over gets neither an answer nor an error message.
 */
import { getAdminMe } from '@/ai/staffRecord';
import { readableForAi } from '@/messaging/decrypt/readableText';
import { useMessageStore } from '@/messaging/store/messageStore';
import type { Session } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { isAiConfigured, loadAiConfig } from './aiConfig';
import { askDirectProvider, type ProviderContextItem } from './askDirectProvider';
import { reportAiFailure } from './reportAiFailure';

/**
 * Reports its own refusals, so the caller just stops on false. A failed lookup counts as no
 * permission.
 */
async function mayUseAi(): Promise<boolean> {
  try {
    const { permissions } = await getAdminMe();
    if (permissions.includes('ai.use')) return true;
    toast.error(
      'Osmire AI access is not enabled',
      'Ask an owner to grant the Use Osmire AI permission.',
    );
  } catch {
    toast.error('Osmire AI access is not available for this account.');
  }
  return false;
}

/** What can be read of the chosen messages without opening any, in the order of choosing. */
function readChosen(
  dialogId: number,
  ids: readonly number[],
  me: number,
): readonly ProviderContextItem[] {
  const items = useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  // Walks the ids, not the stored items, to keep the order of choosing. For ids 9, 4, 7 with 4
  // unreadable, the result holds 9 and 7.
  return ids.flatMap((id) => {
    const message = items.find((item) => item.id === id);
    const text = message === undefined ? '' : readableForAi(message);
    if (message === undefined || text === '') return [];
    return { role: message.senderId === me ? 'assistant' : 'user', text };
  });
}

/** The provider's answer; undefined when there is none, and the person has been told why. */
export async function answerPrompt(
  { userId, ended }: Session,
  dialogId: number,
  prompt: string,
  chosen: readonly number[],
  whileAsking: (isAsking: boolean) => void,
): Promise<string | undefined> {
  if (!(await mayUseAi())) return undefined;
  const config = await loadAiConfig(userId);
  // The session may have ended during the awaits above; its key must not be used after that.
  if (ended.aborted) return undefined;
  if (!isAiConfigured(config)) {
    toast.error('Osmire AI is not set up', 'Add an API key in Settings → Osmire AI.');
    return undefined;
  }
  const context = readChosen(dialogId, chosen, userId);
  if (chosen.length > 0 && context.length === 0) {
    toast.info(
      'Nothing readable was selected',
      'Open the messages first so they can be decrypted.',
    );
  }
  // Called only once the early returns are behind, so each `true` is matched by the `false` in
  // `finally`.
  whileAsking(true);
  try {
    // The `await` matters: without it a rejection would bypass this `catch`, and `finally` would
    // run before the answer is there.
    return await askDirectProvider(config, prompt, context, ended);
  } catch (error) {
    if (!ended.aborted) reportAiFailure(error, 'Osmire AI failed');
    return undefined;
  } finally {
    whileAsking(false);
  }
}
