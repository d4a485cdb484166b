/*
 * Keeps a wallpaper for each person in each dialog, and the photos used in them. A photo is
 * uploaded first, which records its uploader, and is then chosen by its address in a separate
 * request. maySeePhoto guards both steps that follow, choosing an address and fetching the file.
 * Changes are partial and are laid over each person's own row, so one request can touch several
 * members without making them alike.
 */
import type { DialogWallpaper, WallpaperSettings } from '../../../src/contract/wallpapers.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { numberField, switchField } from '../../fields.ts';
import { keepFile, readPicture, sendFile } from '../../files.ts';
import { type Api, answer, Refusal, readBody, requireUserId, textField } from '../../http.ts';
import { memberIdsOf, permissionsOf, whenDialogDeleted } from '../../rows/conversations.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';
import { announceDialog } from '../dialogs/dialogNews.ts';

interface WallpaperRow extends DialogWallpaper {
  dialogId: number;
  userId: number;
}

/**
 * Keyed by rowKey. No row means no wallpaper, which reads as `none`.
 */
const wallpapersTable = defineTable<WallpaperRow>('wallpapers');
/** Who uploaded each photo, by its address. */
const photosTable = defineTable<number>('wallpaperPhotos');

const none: DialogWallpaper = { preset: null, imageUrl: null, settings: null };
/**
 * Dialog 7 and user 3 give "7:3". The colon keeps pairs such as 1 and 23 apart from 12 and 3.
 */
const rowKey = (dialogId: number, userId: number) => `${dialogId}:${userId}`;

/** A photo is for whoever uploaded it, and for those who got it as their wallpaper. */
function maySeePhoto(world: World, url: string, userId: number): boolean {
  // An address that was never uploaded has no uploader and is refused without a look at the
  // wallpapers. They are searched only for a known photo of somebody else.
  const uploader = world.table(photosTable).get(url);
  const isShown = () =>
    world.table(wallpapersTable).find((row) => row.imageUrl === url && row.userId === userId);
  return uploader === userId || (uploader !== undefined && isShown() !== undefined);
}

/**
 * Null takes the settings away. Otherwise a new object is built from these three fields, so
 * anything else that was sent is dropped.
 */
function readSettings(value: unknown): WallpaperSettings | null {
  if (value === null) return null;
  if (!isRecord(value)) throw new Refusal(400, 'The settings are not valid.');
  return {
    blur: numberField(value, 'blur', 0, 100),
    dim: numberField(value, 'dim', 0, 1),
    brightness: numberField(value, 'brightness', 0, 300),
  };
}

/** Only the fields that were sent. */
function readChange(
  world: World,
  userId: number,
  body: Record<string, unknown>,
): Partial<DialogWallpaper> {
  // A field that was not sent must stay out of this object altogether: a key holding undefined
  // would overwrite the stored value when the change is spread over it. Null is different, and
  // clears the field.
  const change: Partial<DialogWallpaper> = {};
  if (body.preset !== undefined) {
    change.preset = body.preset === null ? null : textField(body, 'preset', 60);
  }
  if (body.imageUrl !== undefined) {
    change.imageUrl = body.imageUrl === null ? null : textField(body, 'imageUrl', 200);
    // Any other address would make the app of the other person ask a foreign server.
    if (change.imageUrl !== null && !maySeePhoto(world, change.imageUrl, userId)) {
      throw new Refusal(400, 'Upload the photo first.');
    }
  }
  if (body.settings !== undefined) change.settings = readSettings(body.settings);
  return change;
}

export function addWallpapersArea(api: Api): void {
  api.get('/api/wallpaper/dialog/:id', (call) => {
    const { world, userId, dialog } = requireDialogCall(call);
    // Picks the three fields, so the ids of the row are not sent.
    const { preset, imageUrl, settings } =
      world.table(wallpapersTable).get(rowKey(dialog.id, userId)) ?? none;
    return answer(call, { preset, imageUrl, settings });
  });

  api.put('/api/wallpaper/dialog/:id', async (call) => {
    const body = await readBody(call);
    const { world, userId, dialog, member } = requireDialogCall(call);
    // The whole change is checked before the first row is written, so a refusal leaves everybody's
    // wallpaper as it was.
    const change = readChange(world, userId, body);
    // In a group only those who may change its look choose for everybody.
    const isForAll =
      switchField(body, 'applyToBothSides') && permissionsOf({ dialog, member }).changeInfo;
    // Without that permission the request still succeeds, but for the sender alone.
    const userIds = isForAll ? memberIdsOf(world, dialog.id) : [userId];
    for (const id of userIds) {
      const key = rowKey(dialog.id, id);
      const old = world.table(wallpapersTable).get(key) ?? none;
      // Starts from this member's own row, so fields that were not sent keep their own values for
      // each person. The ids come last and cannot be overridden.
      world.table(wallpapersTable).set(key, { ...old, ...change, dialogId: dialog.id, userId: id });
    }
    announceDialog(world, dialog.id, 'wallpaper_updated', userIds);
    return answer(call, {});
  });

  api.delete('/api/wallpaper/dialog/:id', (call) => {
    const { world, userId, dialog } = requireDialogCall(call);
    // Announced only if there was a row; the answer is 204 either way.
    if (world.table(wallpapersTable).delete(rowKey(dialog.id, userId))) {
      announceDialog(world, dialog.id, 'wallpaper_updated', [userId]);
    }
    return call.body(null, 204);
  });

  // Stores the photo without making it anyone's wallpaper; that takes a PUT with the returned
  // address.
  api.post('/api/wallpaper/upload', async (call) => {
    const userId = requireUserId(call);
    const { picture } = await readPicture(call, 'image');
    const imageUrl = await keepFile(call.get('world'), 'wallpapers', picture);
    // The download route looks photos up by its request path, so this address has to be exactly
    // that path.
    call.get('world').table(photosTable).set(imageUrl, userId);
    return answer(call, { imageUrl });
  });

  api.get('/uploads/wallpapers/:id', (call) => {
    // Unknown and forbidden photos give the same 404.
    if (!maySeePhoto(call.get('world'), call.req.path, requireUserId(call))) {
      throw new Refusal(404, 'Not found.');
    }
    return sendFile(call, true);
  });
}

whenDialogDeleted((world, dialogId) => {
  world.table(wallpapersTable).deleteWhere((row) => row.dialogId === dialogId);
});
whenAccountDeleted((world, userId) => {
  world.table(wallpapersTable).deleteWhere((row) => row.userId === userId);
});
