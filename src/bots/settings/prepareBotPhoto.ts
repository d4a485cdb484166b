import { CodedError } from '@/lib/codedError';

export const photoTypes = ['image/png', 'image/jpeg', 'image/webp'];
const MOST_BYTES = 10 * 1024 * 1024;
const SIDE = 256;
/** What the server stores of a photo at most. */
const MOST_CHARACTERS = 90_000;

class BotPhotoError extends CodedError<'UNFIT_FILE' | 'NO_CANVAS' | 'TOO_DETAILED'> {
  override name = 'BotPhotoError';
}

/** The middle of a picture as a small square JPEG, in a data URL. */
export async function prepareBotPhoto(file: File): Promise<string> {
  if (!photoTypes.includes(file.type) || file.size > MOST_BYTES) {
    throw new BotPhotoError('A photo is a PNG, JPEG or WebP of 10 MB at most', 'UNFIT_FILE');
  }
  const picture = await createImageBitmap(file);
  try {
    const canvas = document.createElement('canvas');
    canvas.width = SIDE;
    canvas.height = SIDE;
    const context = canvas.getContext('2d');
    if (context === null) throw new BotPhotoError('Nothing can be drawn here', 'NO_CANVAS');
    // A JPEG has no transparency: what is clear in a logo would turn black.
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, SIDE, SIDE);
    const { width, height } = picture;
    const side = Math.min(width, height);
    context.imageSmoothingQuality = 'high';
    context.drawImage(
      picture,
      (width - side) / 2,
      (height - side) / 2,
      side,
      side,
      0,
      0,
      SIDE,
      SIDE,
    );
    const photo = canvas.toDataURL('image/jpeg', 0.82);
    if (photo.length > MOST_CHARACTERS) {
      throw new BotPhotoError('The server takes no photo as large as this', 'TOO_DETAILED');
    }
    return photo;
  } finally {
    picture.close();
  }
}
