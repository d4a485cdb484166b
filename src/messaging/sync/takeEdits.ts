import type { ChatMessage } from '@/contract/messages';
import { whenKeysAreOpen } from '@/crypto/identity/ownKeys';
import { noteRevisions, whenTextsAreStored } from '@/crypto/vault/plaintextStore';
import { sendPageEvent } from '@/lib/pageEvents';
import { settledWithin } from '@/lib/settledWithin';
import { TaskChains } from '@/lib/taskChains';
import { decryptInTurn } from '@/messaging/decrypt/messageText';
import { currentSession, type Session } from '@/session/session';

/** Of a day with thousands, whoever reads meanwhile waits for so many at most. */
const AT_ONCE = 50;
/** So long may old words stand until the new ones take their place: nothing in between would be seen to flicker. */
const PATIENCE = 400;

/** The journal comes in pages, and is read on meanwhile. */
const turns = new TaskChains<number>();

const tellOfEdits = (messages: readonly ChatMessage[]) => {
  const ids = messages.map(({ id }) => id);
  sendPageEvent('osmire:messages-edited', ids);
};

const isEdited = ({ revision = 1, isDeleted, e2eeEncrypted }: ChatMessage) =>
  revision > 1 && !isDeleted && e2eeEncrypted;

/** Opening a text stores it. */
async function openEdited(
  messages: readonly ChatMessage[],
  { userId, ended }: Session,
): Promise<void> {
  await whenKeysAreOpen(userId);
  for (let start = 0; start < messages.length && !ended.aborted; start += AT_ONCE) {
    const batch = messages.slice(start, start + AT_ONCE);
    await Promise.allSettled(batch.map((message) => decryptInTurn(message, userId, ended)));
    await whenTextsAreStored();
    tellOfEdits(batch);
  }
}

/**
 * Messages that were read here may be edited when they are no longer loaded. Their stored texts are all that quotes of
 * them, pinned ones and the search have, so the new ones are read at once. Resolves when the old ones count as outdated.
 */
export async function takeEdits(userId: number, messages: readonly ChatMessage[]): Promise<void> {
  const session = currentSession(userId);
  const edited = messages.filter(isEdited);
  if (session === null || edited.length === 0) return;
  const outdated = await noteRevisions(userId, edited).catch(() => []);
  const opening = turns.run(userId, () => openEdited(outdated, session));
  // Also of those that another tab has read before.
  void settledWithin(PATIENCE, opening).then(() => tellOfEdits(edited));
}
