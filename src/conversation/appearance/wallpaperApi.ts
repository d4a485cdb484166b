/*
 * Speaks to the server about wallpapers: one address per dialog for reading, changing and
 * deleting, and a shared one for uploading photos. Writes go through the repeat helper, reads do
 * not. An upload alone changes no dialog; the address it returns has to be put into one.
 */
import { repeatIfLost } from '@/api/askAgain';
import { apiDelete, apiGet, apiPut, apiUpload, type UploadOptions } from '@/api/client';
import type { DialogWallpaper, WallpaperChange } from '@/contract/wallpapers';

const path = (dialogId: number) => `/api/wallpaper/dialog/${dialogId}`;

export function getDialogWallpaper(
  dialogId: number,
  signal?: AbortSignal,
): Promise<DialogWallpaper> {
  return apiGet(path(dialogId), { signal });
}

export function putDialogWallpaper(dialogId: number, change: WallpaperChange): Promise<unknown> {
  return repeatIfLost(() => apiPut(path(dialogId), change));
}

export function deleteDialogWallpaper(dialogId: number): Promise<unknown> {
  return repeatIfLost(() => apiDelete(path(dialogId)));
}

/** Answers the address under which the photo is kept. */
export async function uploadWallpaperFile(file: File, options?: UploadOptions): Promise<string> {
  const form = new FormData();
  form.append('image', file);
  // Wrapped in a function so that the helper starts the request itself; the form is built once,
  // outside it.
  const upload = () => apiUpload<{ imageUrl: string }>('/api/wallpaper/upload', form, options);
  const answer = await repeatIfLost(upload);
  // An answer without an address counts as a failure, so that no caller stores a photo that cannot
  // be found.
  if (!answer?.imageUrl) throw new Error('The server did not say where the photo is.');
  return answer.imageUrl;
}
