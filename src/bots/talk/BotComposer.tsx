/*
 * Draws the line for writing to a bot: a command button where there are commands, the text field
 * with a late character count, and the send button. The text belongs to the parent and returns to
 * it through `onChange`. One condition, `cannotSend`, governs both the Enter key and the button,
 * so the two cannot disagree.
 */
import type { KeyboardEvent, RefObject } from 'react';
import { FieldMirror } from '@/conversation/composer/FieldMirror';
import { SendTextButton } from '@/conversation/composer/SendTextButton';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { writingDirection } from '@/ui/forms/writingDirection';

const MAX_LENGTH = 4000;
/**
 * The count appears from 3601 characters on, for the last 400 before the field takes no more.
 */
const COUNTED_FROM = 3600;

/**
 * Without grouping, 3601 gets no thousands separator.
 */
const plainNumber = (value: number) => formatNumber(value, { useGrouping: false });

interface BotComposerProps {
  /**
   * Owned by the parent, which also focuses the field from the welcome.
   */
  field: RefObject<HTMLTextAreaElement | null>;
  text: string;
  onChange: (text: string) => void;
  onSend: () => void;
  /** Before the conversation has been read there is nothing to add to. */
  isReady: boolean;
  isSending: boolean;
  isBusy: boolean;
  isPaused: boolean;
  onlyUpdates: boolean;
  /** Absent for a bot without commands. */
  openCommands: (() => void) | undefined;
}

/**
 * The order decides which state is named: a paused bot that is still busy reads as working.
 */
function placeholderOf({ isBusy, isPaused, onlyUpdates }: BotComposerProps): string {
  if (isBusy) return translate('Bot is working…');
  if (isPaused) return translate('Bot paused');
  if (onlyUpdates) return translate('Updates from this bot appear here.');
  return translate('Message bot');
}

/** The field for writing to a bot. */
export function BotComposer(props: BotComposerProps) {
  const { field, text, onChange, onSend, isSending, openCommands } = props;
  useLanguage();
  // `isSending` is left out on purpose of this condition: during a sending the next text can be
  // typed, though not sent.
  const isClosed = props.isBusy || props.isPaused || props.onlyUpdates;
  const cannotSend = isClosed || !props.isReady || isSending || text.trim() === '';

  function onKeyDown(event: KeyboardEvent) {
    // Shift+Enter keeps its usual effect and starts a new line.
    if (event.key !== 'Enter' || event.shiftKey) return;
    // Stopped even when nothing can be sent, so a plain Enter does not slip a line break into the
    // text.
    event.preventDefault();
    if (!cannotSend) onSend();
  }

  return (
    <div className="writing-line">
      <div className="composer">
        {openCommands && (
          <span className="bot-menu">
            <i aria-hidden="true">/</i>
            <span aria-hidden="true">{translate('Menu')}</span>
            <button
              type="button"
              aria-label={translate('Bot commands')}
              aria-haspopup="dialog"
              disabled={props.isPaused}
              onClick={openCommands}
            />
          </span>
        )}
        <div className="composer-field bot-field">
          <textarea
            ref={field}
            rows={1}
            dir={writingDirection(text)}
            maxLength={MAX_LENGTH}
            enterKeyHint="send"
            aria-label={translate('Message bot')}
            placeholder={placeholderOf(props)}
            // Disabled, it would lose the focus, and phones would close their keyboard after every message.
            readOnly={isClosed}
            aria-disabled={isClosed}
            value={text}
            onChange={({ target }) => onChange(target.value)}
            onKeyDown={onKeyDown}
          />
          <FieldMirror text={text} />
        </div>
        {text.length > COUNTED_FROM && (
          <small className="bot-count">
            <bdi dir="ltr">
              {plainNumber(text.length)}/<wbr />
              {plainNumber(MAX_LENGTH)}
            </bdi>
          </small>
        )}
      </div>
      <SendTextButton
        label={translate('Send message')}
        cannotSend={cannotSend}
        isSending={isSending}
        onSend={onSend}
      />
    </div>
  );
}
