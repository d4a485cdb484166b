import { countPixels, HEAD, MAX_PIXELS } from './pictureSize';

/** As the browser itself finds it; that takes no memory before the picture is seen. */
async function measure(picture: Blob): Promise<number> {
  const image = new Image();
  const address = URL.createObjectURL(picture);
  await new Promise((resolve) => {
    image.onload = resolve;
    image.onerror = resolve;
    image.src = address;
  });
  URL.revokeObjectURL(address);
  return image.naturalWidth * image.naturalHeight;
}

/** Any file may claim to be no picture, and an element would draw it all the same: `isPicture` says that one will. */
export async function isTooLargeToDraw(
  file: Blob,
  isPicture = file.type.startsWith('image/'),
): Promise<boolean> {
  const told = countPixels(await file.slice(0, HEAD).arrayBuffer());
  return (told === 0 && isPicture ? await measure(file) : told) > MAX_PIXELS;
}
