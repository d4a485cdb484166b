/*
 * Keeps the stored texts of messages in one shared map, so that rows quoting the same message
 * share an entry. A missing key means not looked up yet and starts a read; an empty string means
 * looked up without result and starts none. Texts are kept as they were stored and turned into
 * words while rendering.
 */
import { useEffect } from 'react';
import { create } from 'zustand';
import {
  attachmentMetadata,
  parseAttachmentKeyPayload,
} from '@/crypto/protocol/envelopes/attachment';
import { readStoredText } from '@/crypto/vault/plaintextStore';
import { expressionLabel } from '@/expressions/bubbles/expressionLabel';
import { translate } from '@/i18n/translate';
import { onPageEvent } from '@/lib/pageEvents';
import { messageTypeForMime, readMediaPayload } from '@/media/payload/mediaPayload';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { whenMessagesAreForgotten } from '@/messaging/store/forgetMessages';
import { whenAccountLeaves } from '@/session/accounts';
import { currentUserId, useAuthStore } from '@/session/authStore';
import { isSignedIn } from '@/session/session';
import { mediaTypeLabel } from '@/ui/format';

/** By conversation and message; empty where this device has no text. */
const useTexts = create<Readonly<Record<string, string>>>()(() => ({}));
/**
 * Replaces the whole state: without the second argument the empty object would be merged in and
 * change nothing.
 */
const forgetAll = () => useTexts.setState({}, true);

function readText(userId: number, key: string): void {
  const [dialogId = 0, messageId = 0] = key.split(':').map(Number);
  // The read may end after its account has left, and its text must not land in the map of the next
  // one. A missing text and a failed read are both noted as empty.
  const note = (found = '') => isSignedIn(userId) && useTexts.setState({ [key]: found });
  readStoredText(userId, dialogId, messageId).then(note, () => note());
}

const keysOf = (ids: readonly number[]) =>
  Object.keys(useTexts.getState()).filter((key) => ids.includes(Number(key.split(':')[1])));

whenAccountLeaves(forgetAll);
onPageEvent('osmire:e2ee-epoch-changed', forgetAll);
// Set to empty instead of removed: a missing key would make a mounted row read again.
whenMessagesAreForgotten((_, ids) =>
  useTexts.setState(Object.fromEntries(keysOf(ids).map((key) => [key, '']))),
);
// Only texts already asked for are read anew, and the old words stay until the read ends.
onPageEvent('osmire:messages-edited', (ids) => {
  const userId = currentUserId();
  if (userId !== null) for (const key of keysOf(ids)) readText(userId, key);
});

/**
 * An attachment payload is tried first; text that does not parse as one throws and is previewed as
 * words.
 */
function wordsOf(text: string): string {
  try {
    const file = attachmentMetadata(parseAttachmentKeyPayload(text));
    const { exp, wf } = readMediaPayload(file?.media ?? {});
    const type = wf ? 'voice' : messageTypeForMime(file?.mime ?? '');
    return expressionLabel(exp) ?? translate(mediaTypeLabel(type));
  } catch {
    return previewWords(displayResult({ e2eeEncrypted: true, type: 'text' }, text, 'ok').text);
  }
}

/**
 * What this device has read of a message that is not loaded, in a line; empty where it has nothing. Nothing is fetched
 * for it. Without an id, nothing is looked for.
 */
export function useStoredWords(dialogId: number, messageId: number | undefined): string {
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  const key = `${dialogId}:${messageId}`;
  const text = useTexts((texts) => texts[key]);
  const isUnknown = text === undefined;
  useEffect(() => {
    if (messageId !== undefined && isUnknown) readText(me, key);
  }, [me, messageId, key, isUnknown]);
  return text ? wordsOf(text) : '';
}
