import type { PublishedTrack } from './publishedTrack.ts';
import type { Section } from './section.ts';

/** One track on its way to one listener. */
export class Outlet {
  /** The listener's browser knows which track comes here. */
  isOpen = false;
  /** The best layer that the listener has use for; -1: none. */
  wanted = Number.POSITIVE_INFINITY;
  /** The stream that is passed on: of a video, that of one layer. */
  source: number | null = null;

  constructor(
    readonly track: PublishedTrack,
    readonly section: Section,
  ) {
    section.interrupt();
    section.onKeyFrameRequest = () => this.askForKeyFrame();
  }

  get isReady(): boolean {
    return this.isOpen && this.wanted >= 0 && this.section.isConnected;
  }

  open(): void {
    this.isOpen = true;
    this.track.adaptToListeners();
    this.track.askForKeyFrames();
  }

  adapt(wanted: number): void {
    this.wanted = wanted;
    if (wanted < 0) this.interrupt();
    this.track.adaptToListeners();
  }

  /** What is left out breaks a picture: it goes on with the next key frame. */
  interrupt(): void {
    this.source = null;
    this.section.interrupt();
  }

  askForKeyFrame(): void {
    if (this.source !== null) this.track.askForKeyFrame(this.source);
  }
}
