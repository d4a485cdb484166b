import { translate } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { Button } from '@/ui/controls/Button';
import { CheckIcon, PaletteIcon } from '@/ui/icons';
import { chatColorChoices } from './chatAccent';

const firstColor = chatColorChoices[0];

interface ChatColorTabProps {
  color: string | null;
  isBusy: boolean;
  /** Only shows it. */
  onPick: (color: string) => void;
  /** Ends picking a colour of one's own. */
  onPicked: () => void;
  onSave: (color: string | null) => void;
}

export function ChatColorTab({ color, isBusy, onPick, onPicked, onSave }: ChatColorTabProps) {
  const isOwn =
    color !== null &&
    !chatColorChoices.some((choice) => choice.toLowerCase() === color.toLowerCase());
  return (
    <>
      <div className="chat-colors">
        {chatColorChoices.map((choice) => {
          const isChosen = choice.toLowerCase() === color?.toLowerCase();
          return (
            <button
              key={choice}
              type="button"
              className="chat-color"
              style={{ color: choice }}
              aria-label={translate('Chat color {0}', [choice])}
              aria-pressed={isChosen}
              disabled={isBusy}
              onClick={() => onSave(choice)}
            >
              {isChosen && <CheckIcon size={17} strokeWidth={3} />}
            </button>
          );
        })}
        <label
          className={classNames('chat-color', !isOwn && 'chat-color-open')}
          style={isOwn ? { color } : undefined}
          title={translate('Custom color')}
        >
          <PaletteIcon size={17} />
          <input
            type="color"
            aria-label={translate('Custom chat color')}
            value={color ?? firstColor}
            onChange={({ target }) => onPick(target.value)}
            onBlur={onPicked}
          />
        </label>
      </div>
      <Button variant="secondary" disabled={isBusy} onClick={() => onSave(null)}>
        {translate('Reset color to default')}
      </Button>
      <p className="text-muted text-sm">
        {translate('The color applies to this conversation for everyone in it.')}
      </p>
    </>
  );
}
