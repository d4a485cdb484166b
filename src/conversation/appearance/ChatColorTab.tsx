/*
 * Offers the fixed chat colours, a colour of one's own and a reset. It keeps no state: the current
 * colour comes in from the parent, and choices go back through callbacks. A fixed colour goes
 * straight to saving, while a custom one is handed on separately as it is picked.
 */
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { ColorSwatches } from '@/ui/forms/ColorSwatches';
import { chatColorChoices } from './chatAccent';

interface ChatColorTabProps {
  color: string | null;
  isBusy: boolean;
  /** Only shows it. */
  onPick: (color: string) => void;
  /** Ends picking a colour of one's own. */
  onPicked: () => void;
  /**
   * Null takes the conversation's own colour away; the reset button sends it.
   */
  onSave: (color: string | null) => void;
}

export function ChatColorTab({ color, isBusy, onPick, onPicked, onSave }: ChatColorTabProps) {
  return (
    <>
      <ColorSwatches
        colors={chatColorChoices}
        value={color}
        nameOf={(choice) => translate('Chat color {0}', [choice])}
        ownName={translate('Custom chat color')}
        disabled={isBusy}
        onChoose={onSave}
        onPick={onPick}
        onPicked={onPicked}
      />
      <Button variant="secondary" disabled={isBusy} onClick={() => onSave(null)}>
        {translate('Reset color to default')}
      </Button>
      <p className="text-muted text-sm">
        {translate('The color applies to this conversation for everyone in it.')}
      </p>
    </>
  );
}
