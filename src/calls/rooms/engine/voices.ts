import type { MediaTrack } from './media/mediaRoom';

/** Plays each voice of a room in an element of its own, which nobody sees. */
export class Voices {
  private readonly elements = new Map<MediaTrack, HTMLMediaElement>();

  play(track: MediaTrack): void {
    if (this.elements.has(track)) return;
    const element = document.createElement('audio');
    element.autoplay = true;
    element.setAttribute('playsinline', '');
    element.hidden = true;
    document.body.append(element);
    track.attach(element);
    this.elements.set(track, element);
  }

  /** Also lets go of the elements that show a picture. */
  stop(track: MediaTrack): void {
    track.detach();
    const element = this.elements.get(track);
    if (element === undefined) return;
    element.srcObject = null;
    element.remove();
    this.elements.delete(track);
  }

  stopAll(): void {
    for (const track of this.elements.keys()) this.stop(track);
  }
}
