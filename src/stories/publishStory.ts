import { downscaleImage } from '@/lib/downscaleImage';
import type { Session } from '@/session/session';
import { getMyStories, uploadStory } from './storiesApi';

const photoSize = { maxW: 2560, maxH: 4096, quality: 0.88 };
const BEGUN = 0.03;
const PREPARED = 0.08;

/**
 * Publishes one photo, once. The server cannot tell a second try from a second story, and an answer may get lost
 * after the photo has arrived: a new try first looks whether the one before did its work.
 */
export class StoryPublication {
  #before: ReadonlySet<number> | null = null;
  #isTried = false;

  constructor(readonly photo: File) {}

  async publish(
    caption: string,
    session: Session,
    onProgress: (fraction: number) => void,
  ): Promise<void> {
    const signal = session.ended;
    onProgress(BEGUN);
    const [image, own] = await Promise.all([
      downscaleImage(this.photo, photoSize),
      getMyStories(signal),
    ]);
    signal.throwIfAborted();
    onProgress(PREPARED);
    // Their ids tell what is new, whatever the clock of this device says.
    this.#before ??= new Set(own.map(({ id }) => id));
    const arrived = own.some(
      (story) => !this.#before?.has(story.id) && (story.caption ?? '') === caption,
    );
    if (this.#isTried && arrived) return;
    this.#isTried = true;
    await uploadStory(image, caption, {
      signal,
      onProgress: (sent) => onProgress(PREPARED + (1 - PREPARED) * sent),
    });
  }
}
