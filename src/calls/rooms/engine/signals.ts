/*
 * Carries raised hands and emoji reactions between the devices of a room over the socket.
 * toggleHand and sendReaction change what is shown here and emit room_signal; takeSignal applies
 * what others sent. Hands are kept in room.raisedHands by identity, and refreshParticipants
 * follows each change. Reactions sit in the store until their timer removes them.
 */
import { getSocket } from '@/api/socket';
import { useRoomStore } from '@/calls/rooms/roomStore';
import type { RoomServerEvents } from '@/contract/rooms';
import { translate } from '@/i18n/translate';
import { isEmoji } from '@/lib/emoji';
import { type LiveRoom, liveRoom } from './liveRoom';
import { refreshParticipants } from './participants';

const MOST_REACTIONS = 24;
const SHOWN_FOR = 4000;

/**
 * Grows for as long as the module is loaded, so two reactions within one millisecond still get
 * different ids.
 */
let shown = 0;

function showReaction(identity: string, name: string, emoji: string): void {
  shown += 1;
  const at = Date.now();
  const id = `${at}-${shown}`;
  const { reactions, patch } = useRoomStore.getState();
  const reaction = { id, identity, name, emoji, at };
  // The negative slice keeps the newest: with 24 on screen, one more pushes out the oldest.
  patch({ reactions: [...reactions, reaction].slice(-MOST_REACTIONS) });
  setTimeout(() => {
    // The list is read anew, because others may have come or gone during the wait. An id that was
    // pushed out already is simply not found.
    const { reactions: now } = useRoomStore.getState();
    patch({ reactions: now.filter((each) => each.id !== id) });
  }, SHOWN_FOR);
}

function tellHand({ dialogId, identity, raisedHands }: LiveRoom): void {
  const value = raisedHands.has(identity) ? 'up' : 'down';
  getSocket().emit('room_signal', { dialogId, identity, kind: 'hand', value });
}

export function toggleHand(): void {
  const room = liveRoom();
  if (room === null) return;
  const { identity, raisedHands } = room;
  // delete returns true if the hand was up, and then nothing is set. This has to come before
  // tellHand, which reads 'up' or 'down' from the map.
  if (!raisedHands.delete(identity)) raisedHands.set(identity, Date.now());
  tellHand(room);
  refreshParticipants(room);
}

/** Nobody keeps signals: whoever comes later, or comes back, would not see this hand. */
export function repeatRaisedHand(room: LiveRoom): void {
  if (room.raisedHands.has(room.identity)) tellHand(room);
}

/** Also shows it here, in the name of "You". */
export function sendReaction(emoji: string): void {
  const room = liveRoom();
  if (room === null) return;
  const { dialogId, identity } = room;
  getSocket().emit('room_signal', { dialogId, identity, kind: 'reaction', value: emoji });
  showReaction(identity, translate('You'), emoji);
}

export function takeSignal(
  room: LiveRoom,
  { dialogId, fromIdentity, kind, value }: Parameters<RoomServerEvents['room_signal']>[0],
): void {
  if (dialogId !== room.dialogId) return;
  if (kind === 'hand') {
    const { raisedHands } = room;
    // Told once more for a newcomer, it keeps its place in the row.
    if (value === 'up') raisedHands.set(fromIdentity, raisedHands.get(fromIdentity) ?? Date.now());
    else raisedHands.delete(fromIdentity);
    refreshParticipants(room);
  } else if (kind === 'reaction' && isEmoji(value)) {
    const { participants } = useRoomStore.getState();
    const sender = participants.find(({ identity }) => identity === fromIdentity);
    showReaction(fromIdentity, sender?.name ?? translate('Someone'), value);
  }
}
