/*
 * Renders the strip over the message field: a bar for the message that is edited or answered, and
 * a bar of formats while words are selected. Both can stand there at once; with neither, nothing
 * is rendered.
 */
import { FormatBar } from '@/conversation/composer/text/FormatBar';
import { styleSelection } from '@/conversation/composer/text/styleSelection';
import { type MessageField, useFieldState } from '@/conversation/composer/text/useMessageField';
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { EditBar, ReplyBar } from './TargetBar';
import type { ChosenMessage } from './useChosenMessage';

interface AboveTextProps {
  field: MessageField;
  chosen: ChosenMessage;
}

/** What is answered or edited, and what can be done with the selection. */
export function AboveText({ field, chosen }: AboveTextProps) {
  const { message, isEditing, cancel } = chosen;
  // With "Meet at five" and a selection from 0 to 4 this is "Meet"; a bare caret gives an empty
  // text, which hides the formats.
  const selected = useFieldState(field, ({ text, selection }) =>
    text.slice(selection.start, selection.end),
  );
  if (message === null && selected === '') return null;
  return (
    <div className="composer-above">
      {isEditing ? <EditBar /> : message && <ReplyBar message={message} />}
      {selected && (
        <FormatBar selected={selected} onStyle={(marker) => styleSelection(field, marker)} />
      )}
      {message && (
        <IconButton
          label={translate('Cancel')}
          onMouseDown={(event) => event.preventDefault()}
          onClick={({ currentTarget }) => {
            // Read before `cancel`, which may take this button and its focus away. After a mouse
            // click the focus needs no return, as the button never took it.
            const isByKey = currentTarget.matches(':focus-visible');
            cancel();
            if (isByKey) field.ref.current?.focus();
          }}
        >
          <XIcon />
        </IconButton>
      )}
    </div>
  );
}
