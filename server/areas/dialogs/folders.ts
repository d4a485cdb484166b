/*
 * Keeps each user's chat folders and offers the calls to list, create, rename, fill and delete
 * them. Custom folders store a list of conversation ids, while smart ones store just a key.
 * Changes pass through a lookup that checks the owner, then a save that replaces the row, and
 * finally a journal entry for the owner with the folder as the answer. Rows are copied rather than
 * altered in place.
 */
import type { ChatFolder, SmartFolderKey } from '../../../src/contract/dialogs.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  Refusal,
  readBody,
  requireUserId,
  textField,
} from '../../http.ts';
import { addToJournal } from '../../journal.ts';
import { requireMembership } from '../../rows/conversations.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';

/**
 * Doubles as the list of accepted smart keys, so a new entry here is at once open for creation.
 */
const smartNames: Record<SmartFolderKey, string> = {
  personal: 'Personal',
  groups: 'Groups',
  channels: 'Channels',
};

/**
 * Stored folders have numeric ids. The built-in "all" folder has a string id and no row, so it
 * cannot be renamed or deleted.
 */
interface FolderRow extends ChatFolder {
  id: number;
  ownerId: number;
}

const foldersTable = defineTable<FolderRow>('folders');
const byOwner: Index<FolderRow> = (folder) => folder.ownerId;

/**
 * Drops ownerId, which is for internal use, before a folder leaves the server.
 */
const toFolder = ({ ownerId: _, ...folder }: FolderRow): ChatFolder => folder;

function readName(body: { name?: unknown }): string {
  const name = textField(body, 'name', 100).trim();
  // Checked after trimming, so a name of spaces is refused and "  Work " becomes "Work".
  if (name === '') throw new Refusal(400, 'Enter a name for the folder.');
  return name;
}

function requireFolder(call: Call): FolderRow {
  const folder = call.get('world').table(foldersTable).get(idParam(call, 'id'));
  // A missing folder and one of another user get the same answer, so ids reveal nothing about
  // other people's folders.
  if (folder?.ownerId === requireUserId(call)) return folder;
  throw new Refusal(404, 'This folder was not found.');
}

/**
 * Deletion uses this too, after the row is gone; the answer then shows the folder as it last was.
 */
function announceFolder(call: Call, folder: FolderRow): Response {
  addToJournal(call.get('world'), [folder.ownerId], {
    eventType: 'folder.updated',
    entityType: 'folder',
    entityId: folder.id,
    payload: {},
  });
  return answer(call, { folder: toFolder(folder) });
}

function saveFolder(call: Call, folder: FolderRow): Response {
  call.get('world').table(foldersTable).set(folder.id, folder);
  return announceFolder(call, folder);
}

export function foldersOf(world: World, userId: number): ChatFolder[] {
  const own = world.table(foldersTable).where(byOwner, userId);
  // The built-in folder is made anew for each call and comes first, even for a user with no
  // folders.
  return [{ id: 'all', name: 'All', type: 'all' }, ...own.map(toFolder)];
}

export function addFolderRoutes(api: Api): void {
  api.get('/api/chat/folders', (call) =>
    answer(call, { folders: foldersOf(call.get('world'), requireUserId(call)) }),
  );

  api.post('/api/chat/folders', async (call) => {
    const body = await readBody(call);
    const ownerId = requireUserId(call);
    const table = call.get('world').table(foldersTable);
    const smartKey = body.smartKey as SmartFolderKey;
    // The key comes unchecked from the body. Object.hasOwn also turns away inherited names such as
    // "toString". A smart folder with an unknown key falls through to the refusal below, because
    // its type is not "custom".
    if (body.type === 'smart' && Object.hasOwn(smartNames, smartKey)) {
      const name = smartNames[smartKey];
      return saveFolder(call, { id: table.nextId(), ownerId, name, type: 'smart', smartKey });
    }
    if (body.type !== 'custom') throw new Refusal(400, 'This kind of folder is not known.');
    const name = readName(body);
    return saveFolder(call, { id: table.nextId(), ownerId, name, type: 'custom', dialogIds: [] });
  });

  api.patch('/api/chat/folders/:id', async (call) => {
    const name = readName(await readBody(call));
    // The spread keeps the other fields, so a renamed smart folder still has its smartKey.
    return saveFolder(call, { ...requireFolder(call), name });
  });

  api.delete('/api/chat/folders/:id', (call) => {
    const folder = requireFolder(call);
    call.get('world').table(foldersTable).delete(folder.id);
    return announceFolder(call, folder);
  });

  api.post('/api/chat/folders/:id/dialogs', async (call) => {
    const dialogId = Number((await readBody(call)).dialogId);
    const folder = requireFolder(call);
    // Membership is checked when a conversation is added, but not when it is taken out, so one
    // that the owner has left can still be removed.
    requireMembership(call.get('world'), dialogId, folder.ownerId);
    if (folder.type !== 'custom') throw new Refusal(400, 'This folder fills itself.');
    // The set prevents duplicates and keeps the order: adding 9 to [4, 9] changes nothing, adding
    // 12 gives [4, 9, 12].
    const dialogIds = [...new Set(folder.dialogIds).add(dialogId)];
    return saveFolder(call, { ...folder, dialogIds });
  });

  api.delete('/api/chat/folders/:id/dialogs/:dialogId', (call) => {
    const folder = requireFolder(call);
    // A smart folder has no list, so dialogIds stays undefined here.
    const dialogIds = folder.dialogIds?.filter((id) => id !== idParam(call, 'dialogId'));
    return saveFolder(call, { ...folder, dialogIds });
  });
}

whenAccountDeleted((world, userId) => {
  world.table(foldersTable).deleteWhere((folder) => folder.ownerId === userId);
});
