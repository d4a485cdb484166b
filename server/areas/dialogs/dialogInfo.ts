/*
 * Lets members with the right permission change how a group or channel presents itself, and serves
 * its pictures. The readers turn untrusted body values into storable ones or throw a Refusal, so a
 * handler can build its whole change before it touches the row. Changes then follow one path:
 * check the caller, alter the row in place, save it, announce it. Pictures take a separate upload
 * route, while the info route can merely remove one.
 */
import type { DialogInfoChange } from '../../../src/contract/dialogs.ts';
import { MAX_FACE_PIXELS } from '../../../src/lib/pictureSize.ts';
import { deleteFile, keepFile, readPicture, refuseLargePicture, sendFile } from '../../files.ts';
import { type Api, answer, type Call, Refusal, readBody, requireUserId } from '../../http.ts';
import {
  type DialogRow,
  dialogsTable,
  isManager,
  requirePermission,
  saveDialog,
} from '../../rows/conversations.ts';
import { findUserByName } from '../../rows/users.ts';
import type { World } from '../../world.ts';
import { type DialogCall, requireDialogCall } from './dialogCalls.ts';
import { announceDialog } from './dialogNews.ts';

export function findByHandle(world: World, handle: string): DialogRow | undefined {
  const name = handle.replace(/^@/, '').toLowerCase();
  return world.table(dialogsTable).find((dialog) => dialog.publicUsername?.toLowerCase() === name);
}

export function readTitle(value: unknown): string {
  // Anything but a string becomes empty and is refused with the blank titles. The limit applies
  // after trimming.
  const title = typeof value === 'string' ? value.trim() : '';
  if (title !== '' && title.length <= 100) return title;
  throw new Refusal(400, 'Enter a name of up to 100 characters.');
}

export function readDescription(value: unknown): string | null {
  // Missing, null and empty all mean no description. Other text is kept untrimmed.
  if (value === undefined || value === null || value === '') return null;
  if (typeof value === 'string' && value.length <= 500) return value;
  throw new Refusal(400, 'The description can have up to 500 characters.');
}

/** People, groups and channels share one set of handles. */
export function readHandle(world: World, value: unknown, dialogId?: number): string | null {
  if (value === undefined || value === null || value === '') return null;
  const handle = String(value).replace(/^@/, '');
  if (!/^\w{2,32}$/.test(handle)) {
    throw new Refusal(400, 'A handle has 2 to 32 letters, digits and underscores.');
  }
  const holder = findByHandle(world, handle);
  // A conversation may keep its own handle or change its case: if 7 holds "club" and asks for
  // "Club", the holder is 7 itself. Without a dialogId, any holder makes the handle taken.
  const taken = holder !== undefined && holder.id !== dialogId;
  if (taken || findUserByName(world, handle) !== undefined) {
    throw new Refusal(409, 'This handle is taken.');
  }
  return handle;
}

function requireGroup(call: Call): DialogCall {
  const found = requireDialogCall(call);
  if (found.dialog.type === 'direct') {
    throw new Refusal(400, 'Only groups and channels have a name and a picture.');
  }
  requirePermission(found, 'changeInfo');
  return found;
}

/**
 * Changes the row in memory, so the caller must save it afterwards. Removal of the old file is
 * started but not awaited.
 */
function replaceAvatar(world: World, dialog: DialogRow, avatarUrl: string | null): void {
  if (dialog.avatarUrl !== null) void deleteFile(world, dialog.avatarUrl);
  dialog.avatarUrl = avatarUrl;
}

export function addDialogInfoRoutes(api: Api): void {
  api.patch('/api/chat/dialogs/:id/info', async (call) => {
    // The body is awaited before the checks, so no other request can run between them and the
    // save.
    const body = await readBody<DialogInfoChange>(call);
    const { world, dialog, member } = requireGroup(call);
    const listing = body.publicUsername !== undefined || body.isPublic !== undefined;
    if (listing && !isManager(member)) {
      throw new Refusal(403, 'Only the owner and admins can change how this is found.');
    }
    const { publicUsername } = body;
    // Fields left out of the body add nothing here and keep their stored value. Since the readers
    // throw before Object.assign runs, one bad field leaves the row wholly unchanged.
    const change: Partial<DialogRow> = {
      ...(body.title !== undefined && { title: readTitle(body.title) }),
      ...(body.description !== undefined && { description: readDescription(body.description) }),
      ...(publicUsername !== undefined && {
        publicUsername: readHandle(world, publicUsername, dialog.id),
      }),
      ...(body.isPublic !== undefined && { isPublic: body.isPublic === true }),
    };
    Object.assign(dialog, change);
    if (body.avatarUrl === null) replaceAvatar(world, dialog, null);
    saveDialog(world, dialog);
    announceDialog(world, dialog.id, 'dialog_updated');
    return answer(call, {});
  });

  api.post('/api/chat/dialogs/:id/avatar', async (call) => {
    requireGroup(call);
    const { picture } = await readPicture(call);
    refuseLargePicture(picture, MAX_FACE_PIXELS);
    const avatarUrl = await keepFile(call.get('world'), 'rooms', picture);
    // Reading and storing the picture take time, in which the caller may have left or lost the
    // permission. The check is therefore repeated, and it also fetches the current row to change.
    const { world, dialog } = requireGroup(call);
    replaceAvatar(world, dialog, avatarUrl);
    saveDialog(world, dialog);
    announceDialog(world, dialog.id, 'dialog_updated');
    return answer(call, { avatarUrl });
  });

  // Also for people who are not members: search shows the pictures of public groups.
  api.get('/uploads/rooms/:id', (call) => {
    requireUserId(call);
    return sendFile(call);
  });
}
