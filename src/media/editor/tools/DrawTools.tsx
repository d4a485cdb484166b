/*
 * Gives the drawing panel its colours, its brush width and a button that empties the picture of
 * strokes. The pen lives with the parent, so colour and width each hand a whole new pen to
 * `onPen`. Clearing alone goes through `change`, which makes it part of the edit history.
 */
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import type { MediaEdits } from '@/media/editor/mediaEdits';
import type { ChangeEdits } from '@/media/editor/useEditHistory';
import { Button } from '@/ui/controls/Button';
import { RangeSlider } from '@/ui/forms/RangeSlider';
import { type Pen, PenColors } from './PenColors';

export interface PenToolsProps {
  edits: MediaEdits;
  /**
   * Kept apart from `edits`, so choosing another colour or width adds nothing to undo.
   */
  pen: Pen;
  onPen: (pen: Pen) => void;
  change: ChangeEdits;
}

export function DrawTools({ edits, pen, onPen, change }: PenToolsProps) {
  useLanguage();
  return (
    <>
      <PenColors pen={pen} onPen={onPen} />
      <RangeSlider
        label={translate('Brush size')}
        value={pen.width}
        shown={formatNumber(pen.width, { style: 'percent', maximumFractionDigits: 1 })}
        min={0.002}
        max={0.06}
        step={0.002}
        onChange={(width) => onPen({ ...pen, width })}
      />
      <div className="tool-row">
        <p className="tool-hint">{translate('Draw directly on the preview.')}</p>
        <Button
          variant="secondary"
          disabled={edits.strokes.length === 0}
          onClick={() => change((now) => ({ ...now, strokes: [] }))}
        >
          {translate('Clear drawing')}
        </Button>
      </div>
    </>
  );
}
