/*
 * Decodes, draws and encodes one photo for each message and posts back either the JPEG or a word
 * that names the step that failed.
 */
import type { RenderPhotoAnswer, RenderPhotoRequest } from './exportEditedImage';
import { renderEditedFrame } from './renderEditedFrame';

async function renderPhoto(request: RenderPhotoRequest): Promise<RenderPhotoAnswer> {
  const { source, info, edits, width, height, quality } = request;
  let picture: ImageBitmap;
  try {
    picture = source instanceof Blob ? await createImageBitmap(source) : source;
  } catch {
    return 'undecodable';
  }
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (context === null) return 'no-canvas';
  context.imageSmoothingQuality = 'high';
  renderEditedFrame(context, picture, info, edits);
  picture.close();
  // Returned without waiting: if the encoding fails, the rejection reaches the catch of the
  // listener below and is answered as 'not-encoded', not left without an answer.
  return canvas.convertToBlob({ type: 'image/jpeg', quality });
}

addEventListener('message', async ({ data }: MessageEvent<RenderPhotoRequest>) => {
  postMessage(await renderPhoto(data).catch((): RenderPhotoAnswer => 'not-encoded'));
});
