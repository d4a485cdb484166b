import { getAdminMe } from '@/ai/staffRecord';
import type { ChatMessage } from '@/contract/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { useMessageStore } from '@/messaging/store/messageStore';
import type { Session } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { isAiConfigured, loadAiConfig } from './aiConfig';
import { askDirectProvider } from './askDirectProvider';
import { reportAiFailure } from './reportAiFailure';

const AUTO_ANSWER_PROMPT = 'Draft a concise, natural reply to the selected incoming message.';

export interface AutoAnswerTarget {
  /** Offers an answer; false when somebody is writing already. */
  onDraft: (text: string) => boolean;
  onSend: (text: string) => Promise<boolean>;
}

/** The words of an incoming message; null when it has none, or they cannot be read. */
async function decryptTextForAi(
  message: ChatMessage,
  userId: number,
  signal: AbortSignal,
): Promise<string | null> {
  if (message.type !== 'text' || message.isDeleted) return null;
  const text = await readMessageForAdvisor(message, userId, signal).catch(() => null);
  return text?.trim() || null;
}

async function answer(
  message: ChatMessage,
  userId: number,
  { onDraft, onSend }: AutoAnswerTarget,
  signal: AbortSignal,
): Promise<void> {
  const config = await loadAiConfig(userId);
  if (!config.autoAnswer || !isAiConfigured(config)) return;
  const { permissions } = await getAdminMe(signal);
  if (!permissions.includes('ai.use')) return;
  const text = await decryptTextForAi(message, userId, signal);
  if (text === null || signal.aborted) return;
  toast.info('Osmire AI is preparing an automatic reply…');
  const reply = await askDirectProvider(
    config,
    AUTO_ANSWER_PROMPT,
    [{ role: 'user', text }],
    signal,
  );
  if (signal.aborted) return;
  if (config.autoSend) {
    if (await onSend(reply)) toast.success('Osmire AI sent an automatic reply');
  } else if (onDraft(reply)) {
    toast.success('Osmire AI drafted a reply', 'Review it before sending.');
  }
}

/**
 * Answers what arrives in a conversation from now on, one message at a time: what comes while an answer is being
 * prepared is left to the person.
 */
export function answerIncomingMessages(
  { userId, ended }: Session,
  dialogId: number,
  target: AutoAnswerTarget,
  stopped: AbortSignal,
): void {
  const signal = AbortSignal.any([stopped, ended]);
  let isBusy = false;
  /** Null until the server has said what was there before. */
  let newestKnown: number | null = null;

  function look(): void {
    const entry = useMessageStore.getState().byDialog[dialogId];
    // Saved messages alone do not tell: what was missed since then would count as new.
    if (!entry?.loaded || (newestKnown === null && entry.syncedAt === 0)) return;
    const known = newestKnown;
    newestKnown = entry.items.reduce((newest, { id }) => Math.max(newest, id), known ?? 0);
    if (known === null || newestKnown === known || isBusy) return;
    const incoming = entry.items.findLast(({ id, senderId }) => id > known && senderId !== userId);
    if (incoming === undefined) return;
    isBusy = true;
    answer(incoming, userId, target, signal)
      .catch((error: unknown) => {
        if (!signal.aborted) reportAiFailure(error, 'Osmire AI auto-answer failed');
      })
      .finally(() => {
        isBusy = false;
      });
  }

  look();
  const unsubscribe = useMessageStore.subscribe(({ byDialog }, before) => {
    if (byDialog[dialogId] !== before.byDialog[dialogId]) look();
  });
  signal.addEventListener('abort', unsubscribe, { once: true });
}
