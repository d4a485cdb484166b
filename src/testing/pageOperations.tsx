/**
 * What people do in conversations, for journeys that drive the built app before it has the screens for it.
 * Only the build of the journeys holds this file (`e2e/vite.config.ts`).
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { createRoot, type Root } from 'react-dom/client';
import { queryClient } from '@/api/queryClient';
import type { ChatMessage } from '@/contract/messages';
import { decryptAttachment, parseAttachmentKeyPayload } from '@/crypto/envelopes/attachment';
import { getPrekeyBundle } from '@/crypto/keyServer';
import { base64Encode, utf8Decode } from '@/lib/bytes';
import { createDialogWithUsername } from '@/messaging/api/dialogs';
import { deleteMessageRest, setMessageReaction } from '@/messaging/api/messages';
import { searchUsers } from '@/messaging/api/people';
import { knownText } from '@/messaging/decrypt/messageText';
import {
  addMember,
  leaveGroup as leave,
  removeMember,
  startGroup,
} from '@/messaging/dialogs/groupMembership';
import { editTextMessage } from '@/messaging/send/editText';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { type SendFailure, sendTextMessage } from '@/messaging/send/sendText';
import { uploadAttachment } from '@/messaging/uploads/uploadAttachment';
import { applyZubiCare, loadZubiPet, renameZubi } from '@/pet/care/petStorage';
import { syncZubi } from '@/pet/care/syncZubi';
import { loadZubiGame, recordZubiGameEvent } from '@/pet/rules/gameStorage';
import { zubiAdventure } from '@/pet/rules/quests';
import { currentUserId } from '@/session/authStore';
import { useToastStore } from '@/ui/overlays/toast';
import { makeLongVideo } from './longVideo';
import { type OpenConversation, PlainConversation } from './PlainConversation';

export { registerPasskey } from '@/account/passkeys';
export { changePassword } from '@/account/password/changePassword';
export { findBarriers } from './findBarriers';
export { findCutOff } from './findCutOff';
export { findPointerOnly } from './findPointerOnly';

/**
 * One React root serves the page for as long as it lives. `open` holds the latest conversation
 * that was handed over after loading, and the operations below work on that one.
 */
let root: Root | undefined;
let open: OpenConversation | null = null;

/** Shows a conversation; it is ready as soon as somebody could read and write in it. */
export function openConversation(dialogId: number): Promise<void> {
  // Made once, at the first call. A second root would leave the earlier conversation in the
  // document, and `findMessage` would find the rows of both.
  root ??= createRoot(document.body.appendChild(document.createElement('div')));
  // Forgotten before the new one renders, so an operation called too early throws instead of
  // acting on the conversation shown before.
  open = null;
  return new Promise((resolve) => {
    // Calls during loading are passed over. The first one after it settles the promise; any
    // further one only replaces `open`, so that `conversation()` gives the newest items.
    const onRendered = (conversation: OpenConversation) => {
      if (conversation.loading) return;
      open = conversation;
      resolve();
    };
    // The key makes React mount a fresh component for another dialog, so no state is carried over
    // from the last one. The same id keeps the component that is mounted.
    root?.render(
      <QueryClientProvider client={queryClient}>
        <PlainConversation key={dialogId} dialogId={dialogId} onRendered={onRendered} />
      </QueryClientProvider>,
    );
  });
}

function conversation(): OpenConversation {
  if (open === null) throw new Error('No conversation is open.');
  return open;
}

function me(): number {
  const userId = currentUserId();
  if (userId === null) throw new Error('Nobody is signed in.');
  return userId;
}

async function findPerson(username: string): Promise<{ id: number; username: string }> {
  // Only the exact name counts, capitals included; other hits of the search are ignored.
  const found = (await searchUsers(username)).find((hit) => hit.username === username);
  if (found === undefined) throw new Error(`Nobody is called ${username}.`);
  return found;
}

/** Gives the id of the conversation. */
export async function writeTo(username: string): Promise<number> {
  const { dialogId } = await createDialogWithUsername(username);
  await openConversation(dialogId);
  return dialogId;
}

/** Gives the id of the conversation. */
export async function createGroup(title: string, usernames: readonly string[]): Promise<number> {
  // One unknown name rejects here, before `startGroup` runs, so no group is begun without that
  // person.
  const others = await Promise.all(usernames.map(findPerson));
  const dialogId = await startGroup(me(), { title, isPublic: false }, others);
  await openConversation(dialogId);
  return dialogId;
}

export async function addPerson(username: string): Promise<void> {
  // Arguments are evaluated from left to right: the group is settled before the search begins, and
  // without an open conversation nothing is searched.
  await addMember(me(), conversation().detail.dialogId, await findPerson(username));
}

export async function removePerson(username: string): Promise<void> {
  const { id } = await findPerson(username);
  // Unlike in `addPerson`, the open conversation is read after the search, so it must still be the
  // intended one by then.
  await removeMember(me(), conversation().detail.dialogId, id);
}

export async function leaveGroup(): Promise<void> {
  await leave(me(), conversation().detail.dialogId);
}

/**
 * Built anew for each operation from what is open at that moment. Without a participant the three
 * peer fields are undefined.
 */
function target(): SendTarget {
  const { dialogId, type, participant } = conversation().detail;
  return {
    dialogId,
    dialogType: type,
    peerUserId: participant?.id,
    peerPublicKey: participant?.publicKey,
    peerPqPublicKey: participant?.pqPublicKey,
  };
}

/** Settles when the message is on its way. */
export async function send(text: string): Promise<void> {
  // Stands when sending gives false without having called `onFailure`; otherwise the title and
  // detail reported there replace it.
  let why = 'The account has changed.';
  const onFailure = ({ title, detail }: SendFailure) => {
    why = `${title}: ${detail}`;
  };
  if (!(await sendTextMessage({ ...target(), text, onFailure }))) throw new Error(why);
}

export function sendFile(fileName: string, content: string, caption?: string): Promise<boolean> {
  const data = new Blob([content], { type: 'text/plain' });
  const mimeType = data.type;
  // The outcome is handed to the caller: a false does not throw here, as it does in `send`.
  return uploadAttachment({ ...target(), data, fileName, mimeType, type: 'file', caption });
}

/** A photo, a film of an hour, or a film that no browser can play. */
export async function sendPicture(kind: 'photo' | 'film' | 'broken film'): Promise<boolean> {
  if (kind !== 'photo') {
    // The hour is 3600 seconds. The broken film is 14 bytes of plain text that still go out as
    // `broken film.webm` with a video type.
    const data = kind === 'film' ? await makeLongVideo(3600) : new Blob(['no film at all']);
    const film = { fileName: `${kind}.webm`, mimeType: 'video/webm', type: 'video' } as const;
    return uploadAttachment({ ...target(), data, ...film });
  }
  const canvas = new OffscreenCanvas(900, 1200);
  const context = canvas.getContext('2d');
  // Leaves a margin of 100 pixels on every side: 900 - 100 - 700 across and 1200 - 100 - 1000
  // down.
  context?.fillRect(100, 100, 700, 1000);
  // Without options this gives a PNG, which the name and type below must match, as `meta` must
  // match the size of the canvas.
  const data = await canvas.convertToBlob();
  const photo = { fileName: 'photo.png', mimeType: 'image/png', type: 'image' } as const;
  return uploadAttachment({ ...target(), data, ...photo, meta: { w: 900, h: 1200 } });
}

/** The newest message that shows this text. */
function findMessage(text: string): ChatMessage {
  const rows = [...document.querySelectorAll<HTMLElement>('[role=log] li')];
  // The text has to follow a colon and a space but need not be the whole message: `hi` also finds
  // `ada: hi there`. The last such row in the document wins. Without one the id becomes NaN, which
  // equals no id, so the search below finds nothing and throws.
  const id = Number(rows.findLast((row) => row.textContent.includes(`: ${text}`))?.dataset.id);
  const message = conversation().items.find((each) => each.id === id);
  if (message === undefined) throw new Error(`No message shows “${text}”.`);
  return message;
}

export async function readFile(caption: string): Promise<string> {
  const message = findMessage(caption);
  const file = await fetch(message.fileUrl ?? '');
  // The caption only finds the row. What decrypts the fetched bytes is parsed from the text of the
  // message itself.
  const payload = parseAttachmentKeyPayload(knownText(message) ?? '');
  return utf8Decode(await decryptAttachment(new Uint8Array(await file.arrayBuffer()), payload));
}

/** Settles when the edit is saved. */
export async function edit(before: string, text: string): Promise<void> {
  if (await editTextMessage({ ...target(), message: findMessage(before), text })) return;
  // The result tells only that the edit failed; the words for the error come from the newest
  // toast.
  const { title, description } = useToastStore.getState().toasts.at(-1) ?? {};
  throw new Error(`${title}: ${description}`);
}

export async function deleteMessage(text: string): Promise<void> {
  await deleteMessageRest(findMessage(text).id);
}

export async function react(text: string, emoji: string): Promise<void> {
  await setMessageReaction(findMessage(text).id, emoji, true);
}

/** Whether there are older messages; they are asked for now. */
export function scrollUp(): boolean {
  // `hasMore` is from before this request, which is made in either case and not awaited. The older
  // rows may therefore still be missing when this returns.
  const { hasMore, loadOlder } = conversation();
  loadOlder();
  return hasMore;
}

/** All that the pet wishes for on this day. Its games would take minutes. */
export async function spendDayWithPet(name: string): Promise<void> {
  const userId = me();
  if (loadZubiPet(userId).name !== name) renameZubi(userId, name);
  for (const care of ['feed', 'rest', 'play'] as const) applyZubiCare(userId, care);
  for (const { id, target } of zubiAdventure(loadZubiGame(userId)).quests) {
    // Counts from 1, so a target of 3 records three events; messages and chats get the ids 1, 2
    // and 3, each its own.
    for (let count = 1; count <= target; count += 1) {
      if (id === 'messages') recordZubiGameEvent(userId, { type: 'message', id: `${count}` });
      else if (id === 'chat') recordZubiGameEvent(userId, { type: 'chat', id: `${count}` });
      else recordZubiGameEvent(userId, { type: id });
    }
  }
  // Has to follow the care and the quests. Unless the claim counts for the current day, the next
  // line throws and nothing is synced.
  const { game } = recordZubiGameEvent(userId, { type: 'claim' });
  if (game.lastClaimDay !== game.day) throw new Error('The pet still waits for something.');
  await syncZubi(userId);
}

/** How many days ago somebody renewed the keys with which others begin to write to them. */
export async function keyAgeOf(username: string): Promise<number> {
  const { id } = await findPerson(username);
  const { signedPreKey } = await getPrekeyBundle(id, { omitOneTime: true });
  // Milliseconds divided by those of a day, not rounded: 36 hours give 1.5.
  return (Date.now() - signedPreKey.createdAt) / 86_400_000;
}

/** A silent film of this many seconds, in Base64. */
export async function makeVideo(seconds: number): Promise<string> {
  const film = await makeLongVideo(seconds);
  return base64Encode(new Uint8Array(await film.arrayBuffer()));
}
