import { queryOptions, useQuery } from '@tanstack/react-query';
import { create } from 'zustand';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogWallpaper, WallpaperSettings } from '@/contract/wallpapers';
import { isPositiveId } from '@/lib/ids';
import { TaskChains } from '@/lib/taskChains';
import { currentSession } from '@/session/session';
import { downscalePicture } from '@/ui/downscalePicture';
import {
  deleteDialogWallpaper,
  getDialogWallpaper,
  putDialogWallpaper,
  uploadWallpaperFile,
} from './wallpaperApi';

const SAVE_MS = 450;
const photoSize = { maxW: 1920, maxH: 2600, quality: 0.92 };
const none: DialogWallpaper = { preset: null, imageUrl: null, settings: null };

const wallpaperQuery = (dialogId: number) =>
  queryOptions({
    queryKey: queryKeys.wallpaper(dialogId),
    queryFn: ({ signal }) => getDialogWallpaper(dialogId, signal),
    staleTime: 60_000,
  });

/**
 * What the sliders say until the server has it. Own saves come back as news while the finger still moves; read from the
 * answers alone, the sliders would jump back.
 */
const useMovedSettings = create<Record<number, WallpaperSettings | undefined>>(() => ({}));
const timers = new Map<number, ReturnType<typeof setTimeout>>();
const saves = new TaskChains<number>();

export function useDialogWallpaper(dialogId: number): DialogWallpaper | undefined {
  const { data } = useQuery({ ...wallpaperQuery(dialogId), enabled: isPositiveId(dialogId) });
  const settings = useMovedSettings((moved) => moved[dialogId]);
  return settings ? { ...none, ...data, settings } : data;
}

function showWallpaper(dialogId: number, change: Partial<DialogWallpaper>): void {
  queryClient.setQueryData(queryKeys.wallpaper(dialogId), (now) => ({
    ...none,
    ...now,
    ...change,
  }));
}

/** Shows a change at once. Whether it succeeds or fails, the server's record holds in the end. */
async function change(
  dialogId: number,
  shown: Partial<DialogWallpaper>,
  save: () => Promise<unknown>,
): Promise<void> {
  const ended = currentSession()?.ended;
  const queryKey = queryKeys.wallpaper(dialogId);
  // An answer that is on its way does not know of the change.
  await queryClient.cancelQueries({ queryKey });
  ended?.throwIfAborted();
  showWallpaper(dialogId, shown);
  try {
    await saves.run(dialogId, async () => {
      ended?.throwIfAborted();
      await save();
    });
  } finally {
    await queryClient.invalidateQueries({ queryKey });
  }
}

export function choosePreset(dialogId: number, preset: string, applyToBothSides: boolean) {
  const chosen = { preset, imageUrl: null };
  return change(dialogId, chosen, () =>
    putDialogWallpaper(dialogId, { ...chosen, applyToBothSides }),
  );
}

export async function uploadWallpaperImage(
  dialogId: number,
  file: File,
  settings: WallpaperSettings,
  applyToBothSides: boolean,
) {
  const signal = currentSession()?.ended;
  const imageUrl = await uploadWallpaperFile(await downscalePicture(file, photoSize), { signal });
  signal?.throwIfAborted();
  const chosen = { imageUrl, settings };
  await change(dialogId, { ...chosen, preset: null }, () =>
    putDialogWallpaper(dialogId, { ...chosen, applyToBothSides }),
  );
}

export function resetWallpaper(dialogId: number) {
  clearTimeout(timers.get(dialogId));
  useMovedSettings.setState({ [dialogId]: undefined });
  return change(dialogId, none, () => deleteDialogWallpaper(dialogId));
}

/**
 * Follows a slider, and saves when it rests, also after its dialog has closed. The photo is not sent along: one that
 * somebody has chosen for themselves would go to everybody, and a late save could bring it back over a preset.
 */
export function moveSettings(
  dialogId: number,
  settings: WallpaperSettings,
  applyToBothSides: boolean,
): void {
  const session = currentSession();
  if (session === null) return;
  useMovedSettings.setState({ [dialogId]: settings });
  const save = async () => {
    if (session.ended.aborted) return;
    await putDialogWallpaper(dialogId, { settings, applyToBothSides }).catch(() => undefined);
  };
  const finish = () => {
    // Moved again meanwhile: another save follows.
    if (useMovedSettings.getState()[dialogId] !== settings) return;
    if (!session.ended.aborted) showWallpaper(dialogId, { settings });
    useMovedSettings.setState({ [dialogId]: undefined });
  };
  clearTimeout(timers.get(dialogId));
  timers.set(
    dialogId,
    setTimeout(() => void saves.run(dialogId, save).then(finish), SAVE_MS),
  );
}
