import type { ChatMessage, MessageReactions } from '@/contract/messages';

export interface MessageRowProps {
  message: ChatMessage;
  isOwn: boolean;
  myId: number;
  /** The reactions that travelled encrypted. */
  privateReactions?: MessageReactions | undefined;
  /** Not a conversation of two. */
  isGroup: boolean;
  /** Others can read none of the messages here. One that they can read says so. */
  isPrivate?: boolean | undefined;
  /** The last of several messages that one person sent in a row. */
  showAvatar: boolean;
  /** The first of them. */
  showName: boolean;
  canModerate: boolean;
  /** Nobody answers or edits here: only others may write. */
  isReadOnly?: boolean | undefined;
  animateEntrance?: boolean;
  onSharedMemory?: ((messageId: number, text: string) => void) | undefined;
  onBranch?: ((messageId: number) => void) | undefined;
}
