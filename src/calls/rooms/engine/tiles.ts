/*
 * Brings camera and screen tracks together with the video elements that show them, whichever comes
 * first. room.elements remembers an element by identity and source: attachTrack uses a track that
 * is there already, and showPicture serves one that arrives later. dropElements only forgets the
 * elements and detaches nothing.
 */
import { type LiveRoom, liveRoom } from './liveRoom';
import type { MediaSource, MediaTrack } from './media/mediaRoom';

export type TileSource = 'camera' | 'screen';

const nameOf = (identity: string, source: MediaSource) => `${identity}:${source}`;

/**
 * Shows a participant's picture in this element, now and whenever it comes back. Null lets go of the element. Voices
 * need no element.
 */
export function attachTrack(
  identity: string,
  source: TileSource,
  element: HTMLVideoElement | null,
): void {
  const room = liveRoom();
  if (room === null) return;
  const name = nameOf(identity, source);
  const before = room.elements.get(name);
  const track = room.media.findTrack(identity, source)?.track;
  // The old element is let go before the new one takes its place. Passing the same element again
  // skips this.
  if (before !== undefined && before !== element) track?.detach(before);
  if (element === null) {
    room.elements.delete(name);
    return;
  }
  room.elements.set(name, element);
  track?.attach(element);
}

export function showPicture(
  room: LiveRoom,
  identity: string,
  source: MediaSource,
  track: MediaTrack,
): void {
  const element = room.elements.get(nameOf(identity, source));
  if (element !== undefined) track.attach(element);
}

export function dropElements(room: LiveRoom, identity: string): void {
  room.elements.delete(nameOf(identity, 'camera'));
  room.elements.delete(nameOf(identity, 'screen'));
}
