import { askAgain } from '@/api/askAgain';
import { queryClient } from '@/api/queryClient';
import type { DialogSummary } from '@/contract/dialogs';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { hydrateDialogPlaintext } from '@/messaging/decrypt/plaintextCache';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { asShown } from '@/messaging/store/asShown';
import { attachPreviewSignatures } from './record/deltaPlan';
import { readAttachmentForMemory } from './sources/attachmentNames';
import { collectConversationHistory, type HistoryOptions } from './sources/conversationHistory';
import type { ConversationMemory } from './sources/conversationMemory';

/** As the list on the screen has it: it is kept up to date, and weighs up to 16 MB to read anew. */
export const knownDialogs = (): Promise<DialogSummary[]> =>
  queryClient.ensureQueryData(dialogsQuery());

type Reading = Omit<HistoryOptions, 'prepareMessages' | 'readText' | 'readAttachment'>;

/** Reads conversations for the map, as this device can read them. */
export async function readMemory(reading: Reading): Promise<ConversationMemory[]> {
  const { userId, dialogs, getPage } = reading;
  const read = await collectConversationHistory({
    ...reading,
    includeMemoryRecords: true,
    getPage: async (dialogId, signal, beforeId) => {
      const page = await askAgain(() => getPage(dialogId, signal, beforeId));
      return { ...page, messages: page.messages.map(asShown) };
    },
    prepareMessages: (messages) => hydrateDialogPlaintext(userId, messages),
    readText: (message, signal) => readMessageForAdvisor(message, userId, signal),
    readAttachment: (message, signal) => readAttachmentForMemory(message, userId, signal),
  });
  return attachPreviewSignatures(read, dialogs);
}
