import type { UploadedFile } from '../../../src/contract/messages.ts';
import { deleteFile, fileField, keepFile, readForm, sendFile } from '../../files.ts';
import { type Api, answer, idParam, Refusal, requireUserId } from '../../http.ts';
import type { UploadedFile as FormFile } from '../../multipart.ts';
import { findMember, permissionsOf, requireMembership } from '../../rows/conversations.ts';
import { messagesTable, whenMessagesDeleted } from '../../rows/messages.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';

export const LONGEST_ATTACHMENT = 209_715_216;

/** The conversations in which each uploaded file has been sent, by its address. */
const attachmentsTable = defineTable<number[]>('attachments');

function fileIsReadable(world: World, fileUrl: string, userId: number): boolean {
  const dialogIds = world.table(attachmentsTable).get(fileUrl) ?? [];
  return dialogIds.some((dialogId) => findMember(world, dialogId, userId) !== undefined);
}

/** Whoever can read a file may send it on; the members of that conversation can read it from then on. */
export function shareFile(world: World, fileUrl: string, senderId: number, dialogId: number): void {
  if (!fileIsReadable(world, fileUrl, senderId)) {
    throw new Refusal(404, 'The attached file was not found.');
  }
  const dialogIds = world.table(attachmentsTable).get(fileUrl) ?? [];
  if (!dialogIds.includes(dialogId)) {
    world.table(attachmentsTable).set(fileUrl, [...dialogIds, dialogId]);
  }
}

/** Keeps a file that the members of this conversation can read; gives its address. */
export async function keepAttachment(
  world: World,
  dialogId: number,
  file: FormFile,
): Promise<string> {
  const fileUrl = await keepFile(world, 'chat', file);
  world.table(attachmentsTable).set(fileUrl, [dialogId]);
  return fileUrl;
}

export function addAttachmentRoutes(api: Api): void {
  api.post('/api/chat/dialogs/:id/upload', async (call) => {
    const world = call.get('world');
    const membership = requireMembership(world, idParam(call, 'id'), requireUserId(call));
    const { sendMessages, sendMedia } = permissionsOf(membership);
    if (!sendMessages || !sendMedia) throw new Refusal(403, 'You cannot send files here.');
    const file = fileField(await readForm(call, LONGEST_ATTACHMENT), 'file', LONGEST_ATTACHMENT);
    const fileUrl = await keepAttachment(world, membership.dialog.id, file);
    return answer<UploadedFile>(call, { fileUrl, fileName: file.name, fileSize: file.size });
  });

  api.get('/uploads/chat/:id', (call) => {
    if (!fileIsReadable(call.get('world'), call.req.path, requireUserId(call))) {
      throw new Refusal(404, 'Not found.');
    }
    return sendFile(call, true);
  });
}

/** A file goes with the last message that holds it: it may have been forwarded. */
whenMessagesDeleted((world, deleted) => {
  const fileUrls = deleted.map(({ fileUrl }) => fileUrl).filter((fileUrl) => fileUrl !== null);
  if (fileUrls.length === 0) return;
  const messages = world.table(messagesTable).all();
  const used = new Set(messages.map(({ fileUrl }) => fileUrl));
  for (const fileUrl of fileUrls) {
    if (used.has(fileUrl)) continue;
    world.table(attachmentsTable).delete(fileUrl);
    void deleteFile(world, fileUrl);
  }
});
