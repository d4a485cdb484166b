import { text } from '@/i18n/text';
import { downscaleImage } from '@/lib/downscaleImage';

/**
 * For what everybody is shown in its place and nobody opens as a file: faces, wallpapers, stories. What this browser
 * cannot read would leave that place empty, though its person was told that all went well.
 */
export const downscalePicture: typeof downscaleImage = async (file, options) => {
  const picture = await downscaleImage(file, options);
  const drawn = await createImageBitmap(picture).catch(() => null);
  if (drawn === null) throw new Error(text('This browser cannot read the picture. Choose a JPEG.'));
  drawn.close();
  return picture;
};
