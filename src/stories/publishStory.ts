/*
 * Scales a photo down and uploads it through `doOnce`, which gets the photo's name, size and date
 * with the caption as the key, and the list of own stories to look for one with that caption.
 */
import { doOnce, inList } from '@/api/doOnce';
import type { Session } from '@/session/session';
import { downscalePicture } from '@/ui/downscalePicture';
import { getMyStories, uploadStory } from './storiesApi';

const photoSize = { maxW: 2560, maxH: 4096, quality: 0.88 };
const BEGUN = 0.03;
const PREPARED = 0.08;

/** Publishes one photo, once, however often it has to be tried. */
export async function publishStory(
  photo: File,
  caption: string,
  { ended: signal }: Session,
  onProgress: (fraction: number) => void,
): Promise<void> {
  onProgress(BEGUN);
  const image = await downscalePicture(photo, photoSize);
  // The session may have ended during the scaling; nothing is uploaded then.
  signal.throwIfAborted();
  onProgress(PREPARED);
  const { name, size, lastModified } = photo;
  await doOnce(
    signal,
    { story: [name, size, lastModified], caption },
    {
      ...inList(
        () => getMyStories(signal),
        (story) => (story.caption ?? '') === caption,
      ),
      work: async () => {
        const answer = await uploadStory(image, caption, {
          signal,
          // Maps the upload onto what remains after preparing: half sent gives 0.08 + 0.92 * 0.5 =
          // 0.54.
          onProgress: (sent) => onProgress(PREPARED + (1 - PREPARED) * sent),
        });
        return answer?.story;
      },
    },
  );
}
