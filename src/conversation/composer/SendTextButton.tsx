import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { SendIcon } from '@/ui/icons';

interface SendTextButtonProps {
  /** Translated. */
  label: string;
  cannotSend: boolean;
  isSending?: boolean;
  onSend: () => void;
}

/** Stands beside a field and sends what is written there. */
export function SendTextButton(props: SendTextButtonProps) {
  const { label, cannotSend, isSending = false, onSend } = props;
  return (
    <IconButton
      variant="accent"
      className="composer-send"
      label={label}
      // What is sent after a saved edit is another text.
      value={label}
      // Disabled, it would take the focus from who sends by keyboard.
      aria-disabled={cannotSend}
      // The caret stays in the field.
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => {
        if (!cannotSend) onSend();
      }}
    >
      {isSending ? <Spinner /> : <SendIcon />}
    </IconButton>
  );
}
