/*
 * Gathers the routes and socket events of conversations, messages, groups and people into one
 * area. The routes are added to the api when addMessagingArea is called, while the socket handlers
 * are exported as a list for other code to connect. A new part has to be entered here to take
 * effect, in the function for HTTP or in the list for sockets.
 */
import type { Api } from '../../http.ts';
import type { SocketArea } from '../../sockets.ts';
import { addDialogInfoRoutes } from '../dialogs/dialogInfo.ts';
import { addDialogRoutes } from '../dialogs/dialogRoutes.ts';
import { addFolderRoutes } from '../dialogs/folders.ts';
import { addGroupRoutes } from '../groups/groups.ts';
import { addJoiningRoutes } from '../groups/joining.ts';
import { addAttachmentRoutes } from '../messages/attachments.ts';
import { addMediaRoutes } from '../messages/media.ts';
import { addMessageRoutes } from '../messages/messageRoutes.ts';
import { receiptSockets } from '../messages/receipts.ts';
import { addSearchRoutes } from '../messages/search.ts';
import { sendingSockets } from '../messages/sending.ts';
import { addSyncRoutes } from '../messages/sync.ts';
import { typingSockets } from '../messages/typing.ts';
import { addPeopleRoutes } from '../people/peopleRoutes.ts';

export function addMessagingArea(api: Api): void {
  addDialogRoutes(api);
  addDialogInfoRoutes(api);
  addMediaRoutes(api);
  addMessageRoutes(api);
  addAttachmentRoutes(api);
  addGroupRoutes(api);
  addJoiningRoutes(api);
  addPeopleRoutes(api);
  addFolderRoutes(api);
  addSearchRoutes(api);
  addSyncRoutes(api);
}

/**
 * Each entry brings its own map of event names to handlers.
 */
export const messagingSockets: readonly SocketArea[] = [
  sendingSockets,
  receiptSockets,
  typingSockets,
];
