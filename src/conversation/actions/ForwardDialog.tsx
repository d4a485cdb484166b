import type { ChatMessage } from '@/contract/messages';

export interface ForwardItem {
  message: ChatMessage;
  /** The words that people read. */
  text: string;
}

export interface ForwardDialogProps {
  open: boolean;
  onClose: () => void;
  items: readonly ForwardItem[];
}

/** Not built yet: the menu of a message leaves "Forward" out until `canForward` is true. */
export const canForward = false;

export function ForwardDialog(_: ForwardDialogProps) {
  return null;
}
