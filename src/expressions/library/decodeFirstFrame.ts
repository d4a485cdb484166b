/**
 * Finds out whether the browser can show a file by decoding it and dropping the result. Video
 * types go through a detached video element, everything else through createImageBitmap, and
 * failure arrives as a rejection.
 */
const TIMEOUT_MS = 10_000;

async function decodeVideo(file: Blob): Promise<void> {
  const video = document.createElement('video');
  const url = URL.createObjectURL(file);
  try {
    await new Promise((resolve, reject) => {
      // Ends the wait if neither event comes.
      const timer = setTimeout(() => reject(new Error('The video does not load.')), TIMEOUT_MS);
      video.onloadeddata = () => {
        clearTimeout(timer);
        // A file with sound alone loads as well.
        if (video.videoWidth > 0) resolve(undefined);
        else reject(new Error('The video has no picture.'));
      };
      video.onerror = () => {
        clearTimeout(timer);
        reject(video.error ?? new Error('The video cannot be read.'));
      };
      video.muted = true;
      video.preload = 'auto';
      video.src = url;
    });
  } finally {
    // Without a source, load() makes the element let go of the file, also after a timeout.
    video.removeAttribute('src');
    video.load();
    URL.revokeObjectURL(url);
  }
}

/** Fails when the file has no frame that this browser can show. */
export async function decodeFirstFrame(file: Blob): Promise<void> {
  if (file.type.startsWith('video/')) await decodeVideo(file);
  else (await createImageBitmap(file)).close();
}
