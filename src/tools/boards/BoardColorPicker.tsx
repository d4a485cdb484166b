/*
 * Draws one button for each board color and reports a click through `onChange`. It keeps no choice
 * of its own: the pressed state and the check mark come from comparing each color with `value`, so
 * a click shows only when the parent passes the new color back.
 */
import './boardColors.css';
import { type BoardColor, boardColors } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import { CheckIcon } from '@/ui/icons';
import { boardColorNames } from './boardWording';

interface BoardColorPickerProps {
  value: BoardColor;
  onChange: (color: BoardColor) => void;
  /** Stands above the colors; without one, only screen readers hear what they are for. */
  legend?: string;
  /**
   * Set on the fieldset, which disables all the color buttons inside it at once.
   */
  disabled?: boolean;
}

export function BoardColorPicker({ value, onChange, legend, disabled }: BoardColorPickerProps) {
  useLanguage();
  return (
    <fieldset
      className="board-colors"
      disabled={disabled}
      aria-label={legend === undefined ? translate('Board color') : undefined}
    >
      {legend !== undefined && <legend className="form-label">{legend}</legend>}
      {boardColors.map((color) => (
        <button
          key={color}
          type="button"
          data-board-color={color}
          aria-label={translate(boardColorNames[color])}
          title={translate(boardColorNames[color])}
          aria-pressed={color === value}
          onClick={() => onChange(color)}
        >
          <span>{color === value && <CheckIcon size={18} strokeWidth={3} />}</span>
        </button>
      ))}
    </fieldset>
  );
}
