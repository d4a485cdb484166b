/*
 * Shows a small icon for the type of the answered message, or renders nothing when
 * messageTypeIcons has no entry for it.
 */
import type { MessageType } from '@/contract/messages';
import { useLoadedMessage } from './loadedMessage';
import { messageTypeIcons } from './messageTypeIcons';

interface ReplyTypeIconProps {
  dialogId: number;
  messageId: number;
  type: MessageType;
  size?: number;
}

/** What kind of thing was answered; nothing for words. */
export function ReplyTypeIcon({ dialogId, messageId, type, size = 34 }: ReplyTypeIconProps) {
  // The type of the loaded message goes before the one given with the reply, which serves until a
  // message is loaded.
  const loadedType = useLoadedMessage(dialogId, messageId)?.type;
  const Icon = messageTypeIcons[loadedType ?? type];
  return (
    Icon && (
      <span aria-hidden="true" className="reply-type" style={{ width: size, height: size }}>
        <Icon size={15} />
      </span>
    )
  );
}
