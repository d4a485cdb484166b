import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';

const penColors = {
  '#ffffff': text('White'),
  '#111827': text('Black'),
  '#ff5278': text('Red'),
  '#ffcc55': text('Yellow'),
  '#4ade80': text('Green'),
  '#4b9fff': text('Blue'),
  '#b38bff': text('Violet'),
};

export interface Pen {
  color: string;
  /** Fraction of the shorter side. */
  width: number;
}

export const newPen: Pen = { color: '#ffffff', width: 0.012 };

/** The colour in which somebody draws and writes. */
export function PenColors({ pen, onPen }: { pen: Pen; onPen: (pen: Pen) => void }) {
  useLanguage();
  return (
    // biome-ignore lint/a11y/useSemanticElements: it looks like the other groups of buttons
    <div className="pen-colors" role="group" aria-label={translate('Color')}>
      {Object.entries(penColors).map(([color, name]) => (
        <button
          key={color}
          type="button"
          aria-label={translate(name)}
          aria-pressed={pen.color === color}
          style={{ color }}
          onClick={() => onPen({ ...pen, color })}
        />
      ))}
    </div>
  );
}
