/**
 * What journeys need and no screen does: they look into the page, make what they send, or pass days that would take
 * too long. Only their build holds this file (`e2e/vite.config.ts`).
 */
import type { ChatMessage } from '@/contract/messages';
import { getPrekeyBundle } from '@/crypto/keyServer';
import { base64Encode } from '@/lib/bytes';
import { searchUsers } from '@/messaging/api/people';
import type { DisplayResult } from '@/messaging/decrypt/displayResult';
import { followMessageText } from '@/messaging/decrypt/followMessageText';
import { knownResult } from '@/messaging/decrypt/messageText';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { EDIT, LEAVING_LOCK } from '@/messaging/drafts/unsavedTexts';
import { textsAreTakenUp } from '@/messaging/drafts/unsentText';
import { dialogEntry } from '@/messaging/store/messageStore';
import { beginVisit, loadOlderMessages } from '@/messaging/sync/loadMessages';
import { applyZubiCare, loadZubiPet, renameZubi } from '@/pet/care/petStorage';
import { syncZubi } from '@/pet/care/syncZubi';
import { loadZubiGame, recordZubiGameEvent } from '@/pet/rules/gameStorage';
import { zubiAdventure } from '@/pet/rules/quests';
import { currentUserId } from '@/session/authStore';
import { makeLongVideo } from './longVideo';

export { findBarriers } from './findBarriers';
export { findCutOff } from './findCutOff';
export { findPointerOnly } from './findPointerOnly';
export { findPressable, findStrayPress, interrupt, notePresses } from './presses';

function me(): number {
  const userId = currentUserId();
  if (userId === null) throw new Error('Nobody is signed in.');
  return userId;
}

function read(message: ChatMessage): Promise<DisplayResult> {
  const known = knownResult(message, me());
  if (known !== null) return Promise.resolve(known);
  return new Promise((resolve) => {
    const stop = followMessageText(message, me(), (result) => {
      stop();
      resolve(result);
    });
  });
}

/**
 * What this device has of the open conversation, from its first message on: a line each, with the sender. A storm
 * leaves more of them than anybody would scroll through.
 */
export async function readStore(dialogId: number): Promise<string[]> {
  const visit = beginVisit(me(), dialogId, new AbortController().signal);
  while (visit.isCurrent() && dialogEntry(dialogId).nextBeforeId !== null) {
    await loadOlderMessages(visit);
  }
  const messages = dialogEntry(dialogId).items.filter(({ isDeleted }) => !isDeleted);
  const lines = messages.map(async (message) => {
    const { state, text } = await read(message);
    if (state === 'control') return [];
    const { sender, _status = 'sent' } = message;
    const words = state === 'ok' || state === 'plain' ? text : `(${state})`;
    return `${sender.username}: ${words}${_status === 'sent' ? '' : ` (${_status})`}`;
  });
  return (await Promise.all(lines)).flat();
}

/**
 * Settles when what was written is in the outbox, and gives what has come back to the field instead. People see the
 * same row before and after, but a page that is closed before leaves it to the next one.
 */
export async function unsentText(dialogId: number): Promise<string> {
  await textsAreTakenUp();
  const { held = [], pending = [] } = await navigator.locks.query();
  // An edit that was not saved waits for somebody to open its conversation again.
  const leaving = [...held, ...pending]
    .map(({ name = '' }) => name)
    .filter((name) => name.startsWith(LEAVING_LOCK) && !name.startsWith(LEAVING_LOCK + EDIT));
  await Promise.all(leaving.map((name) => navigator.locks.request(name, () => undefined)));
  return useChatUiStore.getState().getDraft(dialogId);
}

/** How many days ago somebody renewed the keys with which others begin to write to them. */
export async function keyAgeOf(username: string): Promise<number> {
  const person = (await searchUsers(username)).find((hit) => hit.username === username);
  if (person === undefined) throw new Error(`Nobody is called ${username}.`);
  const { signedPreKey } = await getPrekeyBundle(person.id, { omitOneTime: true });
  return (Date.now() - signedPreKey.createdAt) / 86_400_000;
}

/** A silent film of this many seconds, in Base64. */
export async function makeVideo(seconds: number): Promise<string> {
  const film = await makeLongVideo(seconds);
  return base64Encode(new Uint8Array(await film.arrayBuffer()));
}

/** All that the pet wishes for on this day. Its games would take minutes. */
export async function spendDayWithPet(name: string): Promise<void> {
  const userId = me();
  if (loadZubiPet(userId).name !== name) renameZubi(userId, name);
  for (const care of ['feed', 'rest', 'play'] as const) applyZubiCare(userId, care);
  for (const { id, target } of zubiAdventure(loadZubiGame(userId)).quests) {
    for (let count = 1; count <= target; count += 1) {
      if (id === 'messages') recordZubiGameEvent(userId, { type: 'message', id: `${count}` });
      else if (id === 'chat') recordZubiGameEvent(userId, { type: 'chat', id: `${count}` });
      else recordZubiGameEvent(userId, { type: id });
    }
  }
  const { game } = recordZubiGameEvent(userId, { type: 'claim' });
  if (game.lastClaimDay !== game.day) throw new Error('The pet still waits for something.');
  await syncZubi(userId);
}
