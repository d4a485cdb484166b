import type { ChatMessage } from '@/contract/messages';
import { createLocalMessage } from '@/messaging/store/localMessage';

const ada = {
  id: 1,
  username: 'ada',
  displayName: 'Ada',
  avatarUrl: null,
  platformRole: 'user',
} as const;

/** A plain text message of account 1 in conversation 7 as the server gives it. */
export function testMessage(fields: Partial<ChatMessage> = {}): ChatMessage {
  const { _tempId, _status, ...message } = createLocalMessage(ada, '', {
    id: 1,
    dialogId: 7,
    type: 'text',
    content: 'hello',
    createdAt: '2026-01-01T10:00:00.000Z',
    operationId: null,
    deliveredAt: null,
  });
  return { ...message, ...fields };
}
