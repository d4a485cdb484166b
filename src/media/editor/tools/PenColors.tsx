import { translate, useLanguage } from '@/i18n/translate';

export const penColors = [
  '#ffffff',
  '#111827',
  '#ff5278',
  '#ffcc55',
  '#4ade80',
  '#4b9fff',
  '#b38bff',
] as const;

export interface Pen {
  color: string;
  /** Fraction of the shorter side. */
  width: number;
}

/** The colour in which somebody draws and writes. */
export function PenColors({ pen, onPen }: { pen: Pen; onPen: (pen: Pen) => void }) {
  useLanguage();
  return (
    // biome-ignore lint/a11y/useSemanticElements: it looks like the other groups of buttons
    <div className="pen-colors" role="group" aria-label={translate('Color')}>
      {penColors.map((color) => (
        <button
          key={color}
          type="button"
          aria-label={color}
          aria-pressed={pen.color === color}
          style={{ color }}
          onClick={() => onPen({ ...pen, color })}
        />
      ))}
    </div>
  );
}
