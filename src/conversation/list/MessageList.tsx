import { translate } from '@/i18n/translate';
import { useActiveMessages } from '@/messaging/dialogs/dialogHooks';

export interface MessageListProps {
  dialogId: number;
  isDirect: boolean;
  /** The user is owner or admin here. */
  canModerate: boolean;
  savedMessages?: boolean;
  /** Whether there is a composer, under which the messages scroll. */
  composerReady?: boolean;
  onSharedMemory?: ((messageId: number, text: string) => void) | undefined;
  onBranch?: ((messageId: number) => void) | undefined;
}

/** The messages of one conversation. Mount it afresh for each: its place and its unread line belong to one visit. */
export function MessageList({ dialogId }: MessageListProps) {
  const { items } = useActiveMessages(dialogId);
  return (
    <section aria-label={translate('Messages')} className="min-h-0 flex-1 overflow-y-auto">
      {items.map(({ id, content }) => (
        <p key={id}>{content}</p>
      ))}
    </section>
  );
}
