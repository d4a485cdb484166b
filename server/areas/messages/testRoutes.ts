/*
 * Adds control routes that let tests set up conversations and fill them with messages. They call
 * the same functions as the real features for creating, storing and announcing, but skip the
 * checks on sent messages, so slow mode or a missing right to write does not get in the way.
 */
import { CONTROL_PATH } from '../../faults.ts';
import { type Api, answer, readBody } from '../../http.ts';
import { requireMembership } from '../../rows/conversations.ts';
import { createGroup, openDirectDialog } from '../dialogs/newDialogs.ts';
import {
  announceMessage,
  type NewMessage,
  protocolOf,
  readEncryptionFields,
  storeMessage,
} from './sending.ts';

export interface TestConversation {
  type: 'direct' | 'group' | 'channel';
  /** The first one owns a group or channel. */
  userIds: number[];
  title?: string;
}

export interface TestMessages {
  dialogId: number;
  senderId: number;
  messages: Partial<NewMessage>[];
}

/** Conversations and long histories in one call, where sending them one by one would take minutes. */
export function addMessagingTestRoutes(api: Api): void {
  api.post(`${CONTROL_PATH}/conversation`, async (call) => {
    const { type, userIds, title = 'Test' } = (await readBody(call)) as unknown as TestConversation;
    const world = call.get('world');
    // Only direct conversations use these two. A single id is used for both sides; groups and
    // channels get the whole list.
    const [first = 0, second = first] = userIds;
    const dialog =
      type === 'direct'
        ? openDirectDialog(world, first, second)
        : createGroup(world, userIds, { type, title });
    return answer(call, { dialogId: dialog.id });
  });

  api.post(`${CONTROL_PATH}/messages`, async (call) => {
    const { dialogId, senderId, messages } = (await readBody(call)) as unknown as TestMessages;
    const world = call.get('world');
    // The sender must be a member, and this is settled before the first message is stored.
    const { dialog } = requireMembership(world, dialogId, senderId);
    const e2eeProtocol = protocolOf[dialog.type];
    const ids = messages.map((message) => {
      // Each message may replace the defaults, its protocol included, but dialogId and senderId
      // come last and hold for all of them.
      const row = storeMessage(world, {
        ...readEncryptionFields({ e2eeProtocol }),
        content: '',
        type: 'text',
        fileUrl: null,
        fileName: null,
        fileSize: null,
        payload: null,
        replyToId: null,
        forwardedFromId: null,
        operationId: null,
        ...message,
        dialogId,
        senderId,
      });
      // Members who are connected receive each message live, which also marks it as delivered.
      announceMessage(world, row);
      return row.id;
    });
    return answer(call, { ids });
  });
}
