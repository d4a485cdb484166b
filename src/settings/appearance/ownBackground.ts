/*
 * Turns a chosen photo into a JPEG data URL, makes it the background and keeps it only if it
 * really reached storage. The photo is set first and then looked up in what the theme store has
 * persisted; if it is not there, the former background returns. Each outcome ends in a notice, so
 * callers get no result to check.
 */
import { type ThemeSettings, useThemeStore } from '@/appearance/themeStore';
import { isRecord } from '@/lib/isRecord';
import { toast } from '@/ui/overlays/toast';

/**
 * Wraps the reader's events in a promise. readAsDataURL gives a string, which is why the cast on
 * the result holds.
 */
function toDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
}

/** Only the width is limited: a tall picture still fills the screen. */
async function downscaleToJpegDataUrl(file: File, maxWidth = 1600): Promise<string> {
  const bitmap = await createImageBitmap(file);
  try {
    // The 1 keeps small photos from being enlarged: 800 wide would give 2 and stays at 1, while
    // 4000 wide gives 0.4. The same factor serves both sides, so the proportions stay.
    const scale = Math.min(1, maxWidth / bitmap.width);
    const canvas = document.createElement('canvas');
    canvas.width = Math.round(bitmap.width * scale);
    canvas.height = Math.round(bitmap.height * scale);
    const context = canvas.getContext('2d');
    if (context === null) throw new Error('Canvas unavailable');
    context.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
    // toBlob reports through a callback and passes null when it cannot encode, which is turned
    // into an error below.
    const jpeg = await new Promise<Blob | null>((resolve) =>
      canvas.toBlob(resolve, 'image/jpeg', 0.82),
    );
    if (jpeg === null) throw new Error('Canvas unavailable');
    return await toDataUrl(jpeg);
  } finally {
    // Frees the decoded pixels at once, also after an error, without waiting for garbage
    // collection.
    bitmap.close();
  }
}

/**
 * Setting the photo returns nothing about the write, so the stored entry is read back and
 * compared. A missing storage, a missing entry or an older photo all count as not stored.
 */
function isStored(photo: string): boolean {
  const { name = '', storage } = useThemeStore.persist.getOptions();
  const stored: unknown = storage?.getItem(name);
  return isRecord(stored) && isRecord(stored.state) && stored.state.customBg === photo;
}

/** Makes a photo the background. One that this device has no room for would be gone with the next start. */
export async function keepOwnBackground(file: File): Promise<void> {
  let photo: string;
  try {
    photo = await downscaleToJpegDataUrl(file);
  } catch {
    toast.error('Could not load image', 'Try a different photo.');
    return;
  }
  // Read after the conversion, so that a background picked in the meantime is the one to return
  // to.
  const { customBg, background, setCustomBg } = useThemeStore.getState();
  const former: Pick<ThemeSettings, 'customBg' | 'background'> = { customBg, background };
  setCustomBg(photo);
  if (isStored(photo)) {
    toast.success('Background updated');
    return;
  }
  // Both values go back in one step, because setCustomBg also switches the background to 'custom'
  // and so could not restore a ready-made one.
  useThemeStore.setState(former);
  toast.error(
    'This photo could not be saved',
    'There is not enough room for it on this device. Try a smaller photo.',
  );
}
