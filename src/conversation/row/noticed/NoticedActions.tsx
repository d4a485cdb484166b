import './noticed.css';
import { memo, type SyntheticEvent, useRef, useState } from 'react';
import { useLanguage } from '@/i18n/translate';
import { BoardShortcutChipSlot } from './board/BoardShortcutChip';
import type { SourceMessage } from './board/boardCard';
import { MoreSuggestions } from './MoreSuggestions';
import { SmartReminderChipSlot } from './reminder/SmartReminderChip';
import { SharedMemoryLine, type SharedMemoryLineProps } from './SharedMemoryLine';
import { unquotedWords } from './unquotedWords';

const keepToItself = (event: SyntheticEvent) => event.stopPropagation();

interface NoticedActionsProps extends SourceMessage {
  onSharedMemory?: SharedMemoryLineProps['onSharedMemory'] | undefined;
}

/**
 * What the app noticed in a message, in one block under its bubble. What was saved has a line each; of the suggestions
 * the first one stands there, and the others come by a press.
 */
export const NoticedActions = memo(function NoticedActions(props: NoticedActionsProps) {
  const { onSharedMemory, ...message } = props;
  useLanguage();
  const place = useRef<HTMLDivElement>(null);
  const [showsAll, setShowsAll] = useState(false);
  const { messageId, text } = message;
  const words = unquotedWords(text);
  const more = <MoreSuggestions isOpen={showsAll} onToggle={() => setShowsAll(!showsAll)} />;
  return (
    // What is pressed here, and in the dialogs that open from here, is no gesture on the message.
    // biome-ignore lint/a11y/noStaticElementInteractions: it takes nothing, it only stops events
    <div
      ref={place}
      className="noticed"
      data-all={showsAll || undefined}
      onDoubleClick={keepToItself}
      onContextMenu={keepToItself}
    >
      <SmartReminderChipSlot {...message} words={words} place={place} more={more} />
      <BoardShortcutChipSlot {...message} words={words} more={more} />
      {onSharedMemory && (
        <SharedMemoryLine messageId={messageId} text={text} onSharedMemory={onSharedMemory} />
      )}
    </div>
  );
});
