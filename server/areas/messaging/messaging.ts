import type { Api } from '../../http.ts';
import type { SocketArea } from '../../sockets.ts';
import { addAttachmentRoutes } from './attachments.ts';
import { addDialogInfoRoutes } from './dialogInfo.ts';
import { addDialogRoutes } from './dialogRoutes.ts';
import { addFolderRoutes } from './folders.ts';
import { addGroupRoutes } from './groups.ts';
import { addJoiningRoutes } from './joining.ts';
import { addMediaRoutes } from './media.ts';
import { addMessageRoutes } from './messageRoutes.ts';
import { addPeopleRoutes } from './peopleRoutes.ts';
import { receiptSockets } from './receipts.ts';
import { addSearchRoutes } from './search.ts';
import { sendingSockets } from './sending.ts';
import { addSyncRoutes } from './sync.ts';
import { typingSockets } from './typing.ts';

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

export const messagingSockets: readonly SocketArea[] = [
  sendingSockets,
  receiptSockets,
  typingSockets,
];
