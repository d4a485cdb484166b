/*
 * Draws the text field of the composer and shares out its events among mentions, styles, the ghost
 * text and sending. A change goes to field.read first, and the others hear of it only if that
 * accepts it. A key is offered to an open mention list before anything else; after that the first
 * matching branch takes it, and a key that none matches is left to the browser. The mirror behind
 * the field is drawn for the ghost text, or where the field cannot grow by itself.
 */
import { type ChangeEvent, type KeyboardEvent, useEffect } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { pasteFiles } from '@/conversation/composer/attach/useWaitingFiles';
import type { ChosenMessage } from '@/conversation/composer/chosen/useChosenMessage';
import { FieldMirror, growsByItself } from '@/conversation/composer/FieldMirror';
import type { Sending } from '@/conversation/composer/send/useSending';
import { translate } from '@/i18n/translate';
import { shortcutKey } from '@/page/shortcutKey';
import { isTextEntryElement } from '@/page/viewport';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import type { MarkdownMarker } from '@/tools/markdown/markdownStyles';
import { writingDirection } from '@/ui/forms/writingDirection';
import { mentionListProps } from './MentionList';
import { styleSelection } from './styleSelection';
import type { GhostText } from './useGhostText';
import type { Mentions } from './useMentions';
import { composerMaxLength, type MessageField, useFieldState } from './useMessageField';
import { WithText } from './WithText';

/**
 * A bare caret has equal start and end and counts as no selection.
 */
const hasSelection = ({ selectionStart, selectionEnd }: HTMLTextAreaElement) =>
  selectionStart < selectionEnd;

interface WritingFieldProps {
  field: MessageField;
  chosen: ChosenMessage;
  mentions: Mentions;
  ghost: GhostText;
  sending: Sending;
  picker: { isOpen: boolean; hide: () => void };
}

/** Where somebody writes. Each key goes to the part that it is for. */
export function WritingField(props: WritingFieldProps) {
  const { field, chosen, mentions, ghost, sending, picker } = props;
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const enterSends = useChatPrefsStore((state) => state.enterSends);
  const isBlank = useFieldState(field, ({ text }) => text.trim() === '');
  const direction = useFieldState(field, ({ text }) => writingDirection(text));
  const endsWithLine = useFieldState(field, ({ text }) => text.endsWith('\n'));

  // With a real keyboard one writes at once; on a touch screen this would open the keyboard.
  useEffect(() => {
    // The search that led here may still be on its way out.
    const dialog = document.querySelector('[role="dialog"]:not([data-closing] *)');
    // An open dialog keeps the focus; one that is closing does not count. Without a fine pointer,
    // such as a mouse, nothing is focused.
    if (dialog !== null || !matchMedia('(pointer: fine)').matches) return;
    if (!isTextEntryElement(document.activeElement)) {
      field.ref.current?.focus({ preventScroll: true });
    }
  }, [field.ref]);

  function onChange(event: ChangeEvent<HTMLTextAreaElement>) {
    // When the field turns the change down, nobody is told: no typing event leaves for it.
    if (!field.read(event)) return;
    chosen.noteTyping();
    mentions.reopen();
    sending.noteTyping();
  }

  function onKeyDown(event: KeyboardEvent<HTMLTextAreaElement>) {
    const { key, code, shiftKey } = event;
    // Blanks count as text here, unlike for isBlank: ArrowUp in a field with one space just moves
    // the caret.
    const isEmpty = event.currentTarget.value === '';
    const isCommand = event.ctrlKey || event.metaKey;
    // Stands before the mention list, which may take the key and return; the browser would
    // otherwise still put a blank into the text.
    if (isCommand && code === 'Space') event.preventDefault();
    // These keys move the caret without changing the text, so onChange would not notice that it
    // may now stand in another mention.
    if (['ArrowLeft', 'ArrowRight', 'Home', 'End'].includes(key)) mentions.reopen();
    if (mentions.isOpen && mentions.takeKey(event)) return;

    // Undefined for every key but these two, which the cast leaves in the type.
    const style = { b: '**', i: '*' }[shortcutKey(event)] as MarkdownMarker | undefined;
    // With nothing selected, Ctrl+B is not held back and falls through to the browser.
    if (isCommand && style && hasSelection(event.currentTarget)) {
      event.preventDefault();
      styleSelection(field, style);
    } else if (key === 'Tab' && !shiftKey && ghost.text !== null) {
      // Tab is held back only while a ghost text is shown; otherwise it moves the focus on as
      // usual, so that nobody is trapped in the field.
      event.preventDefault();
      ghost.accept();
    } else if (isCommand && code === 'Space') {
      ghost.ask();
    } else if (key === 'Enter' && (enterSends ? !shiftKey : isCommand)) {
      // Keeps the line break out of the text. If enterSends is on, Enter sends and Shift+Enter
      // breaks the line; if it is off, Enter breaks the line and Ctrl or Cmd with Enter sends.
      event.preventDefault();
      void sending.sendComposerMessage();
    } else if (key === 'ArrowUp' && isEmpty && chosen.message === null && chosen.editLast()) {
      // editLast is the last condition because it acts: it may run only once the field is empty
      // and no message is chosen. If it finds nothing to edit, the key keeps its usual effect.
      event.preventDefault();
    }
  }

  const label = chosen.isEditing ? translate('Edit message') : translate('Message');
  // The first that applies wins: thinking hides the hint for an edit, and that one the hint of
  // easy mode.
  const placeholder =
    (sending.thinking && translate('Osmire AI is thinking…')) ||
    (chosen.isEditing && translate('Edit your message…')) ||
    (isSimple && translate('Write a message…')) ||
    label;

  return (
    <div className="composer-field">
      <textarea
        {...mentionListProps(mentions)}
        ref={field.ref}
        rows={1}
        dir={direction}
        maxLength={composerMaxLength}
        // The picker takes the place of the on-screen keyboard.
        inputMode={picker.isOpen ? 'none' : undefined}
        enterKeyHint={enterSends ? 'send' : 'enter'}
        aria-label={label}
        // Behind a text nobody sees it, but each key would look up its style.
        placeholder={isBlank ? placeholder : undefined}
        disabled={sending.thinking}
        onChange={onChange}
        onFocus={() => mentions.setFocused(true)}
        onBlur={() => mentions.setFocused(false)}
        onKeyDown={onKeyDown}
        onPaste={pasteFiles}
        onPointerDown={() => {
          mentions.reopen();
          // Hiding the picker also lifts inputMode "none", so that a tap brings the on-screen
          // keyboard back.
          picker.hide();
        }}
      />
      {/* Whoever expected Enter to send looks at the empty line that they have got instead. */}
      {!enterSends && endsWithLine && (
        <small className="composer-key">{translate('Ctrl+Enter sends')}</small>
      )}
      {(ghost.text !== null || !growsByItself) && (
        <WithText field={field}>
          {(text) => <FieldMirror text={text} ghost={ghost.text} />}
        </WithText>
      )}
    </div>
  );
}
