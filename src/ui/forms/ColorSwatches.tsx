import './swatches.css';
import { translate } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { CheckIcon, PaletteIcon } from '@/ui/icons';

interface ColorSwatchesProps {
  /** `#` and six hexadecimal digits, as the next one. */
  colors: readonly string[];
  value: string | null;
  /** Names a choice for screen readers. */
  nameOf: (color: string) => string;
  /** Names the field for a colour of one's own. */
  ownName: string;
  disabled?: boolean;
  onChoose: (color: string) => void;
  /** Runs all the while somebody looks for a colour of their own. */
  onPick?: (color: string) => void;
  /** Ends that. */
  onPicked?: () => void;
}

/** Some colours, and one of one's own. */
export function ColorSwatches({
  colors,
  value,
  nameOf,
  ownName,
  disabled = false,
  onChoose,
  onPick = onChoose,
  onPicked,
}: ColorSwatchesProps) {
  const chosen = value?.toLowerCase();
  const isOwn = Boolean(chosen) && !colors.some((color) => color.toLowerCase() === chosen);
  return (
    <div className="swatches">
      {colors.map((color) => {
        const isChosen = color.toLowerCase() === chosen;
        return (
          <button
            key={color}
            type="button"
            className="swatch"
            style={{ color }}
            aria-label={nameOf(color)}
            aria-pressed={isChosen}
            disabled={disabled}
            onClick={() => onChoose(color)}
          >
            {isChosen && <CheckIcon size={17} strokeWidth={3} />}
          </button>
        );
      })}
      <label
        className={classNames('swatch', !isOwn && 'swatch-open')}
        style={isOwn && value ? { color: value } : undefined}
        title={translate('Custom color')}
      >
        <PaletteIcon size={17} />
        <input
          type="color"
          aria-label={ownName}
          value={value || colors[0]}
          onChange={({ target }) => onPick(target.value)}
          onBlur={onPicked}
        />
      </label>
    </div>
  );
}
