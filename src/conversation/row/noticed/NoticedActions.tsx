import './noticed.css';
import { memo, type SyntheticEvent, useRef } from 'react';
import { useLanguage } from '@/i18n/translate';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { BoardShortcutChipSlot } from './board/BoardShortcutChip';
import type { SourceMessage } from './board/boardCard';
import { SmartReminderChipSlot } from './reminder/SmartReminderChip';
import { SharedMemoryLine, type SharedMemoryLineProps } from './SharedMemoryLine';

const keepToItself = (event: SyntheticEvent) => event.stopPropagation();

interface NoticedActionsProps extends SourceMessage {
  onSharedMemory?: SharedMemoryLineProps['onSharedMemory'] | undefined;
}

/** What the app noticed in a message: a line each, in one block under its bubble. */
export const NoticedActions = memo(function NoticedActions(props: NoticedActionsProps) {
  const { onSharedMemory, ...message } = props;
  useLanguage();
  const place = useRef<HTMLDivElement>(null);
  const { dialogId, messageId, text, createdAt } = message;
  // Titles are made of it, which show no marks.
  const words = previewWords(text, text.length);
  return (
    // What is pressed here, and in the dialogs that open from here, is no gesture on the message.
    // biome-ignore lint/a11y/noStaticElementInteractions: it takes nothing, it only stops events
    <div ref={place} className="noticed" onDoubleClick={keepToItself} onContextMenu={keepToItself}>
      <BoardShortcutChipSlot {...message} text={words} />
      <SmartReminderChipSlot
        dialogId={dialogId}
        messageId={messageId}
        text={words}
        createdAt={createdAt}
        place={place}
      />
      {onSharedMemory && (
        <SharedMemoryLine messageId={messageId} text={text} onSharedMemory={onSharedMemory} />
      )}
    </div>
  );
});
