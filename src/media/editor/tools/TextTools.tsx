/*
 * Writes words onto the picture and moves or removes those already there. Unfinished words and
 * their size stay in `typed`, outside the edits, until `add` turns them into a label in the pen's
 * colour. From then on the label belongs to `edits.texts` and is addressed by its index.
 */
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import type { EditTextLabel } from '@/media/editor/mediaEdits';
import { addTypedText, type TypedText } from '@/media/editor/typedText';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { FormField } from '@/ui/forms/FormField';
import { RangeSlider } from '@/ui/forms/RangeSlider';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { TrashIcon } from '@/ui/icons';
import type { PenToolsProps } from './DrawTools';
import { PenColors } from './PenColors';

/**
 * Handed to the field as `maxLength`; `addTypedText` itself looks only at blank text and the
 * number of texts.
 */
const LONGEST_TEXT = 160;

interface TextToolsProps extends PenToolsProps {
  typed: TypedText;
  onType: (typed: TypedText) => void;
}

export function TextTools({ edits, pen, onPen, change, typed, onType }: TextToolsProps) {
  useLanguage();
  // A trial run whose result is dropped: `addTypedText` returns the very same object when it adds
  // nothing. Three spaces, or a thirteenth text, therefore make this false.
  const canAdd = addTypedText(edits, typed, pen.color) !== edits;

  function add() {
    // Enter gets here even while the button is disabled. Without this check the field would be
    // emptied although nothing was added.
    if (!canAdd) return;
    // Runs again on the latest edits, since those of this render may be outdated by then.
    change((now) => addTypedText(now, typed, pen.color));
    // The size stays for the next text.
    onType({ ...typed, value: '' });
  }

  // Replaces one label and keeps the order, on which the indexes depend. `update(1, { x: 0.3 })`
  // moves the second label sideways and leaves its height, words and colour alone.
  const update = (index: number, moved: Partial<EditTextLabel>) =>
    change((now) => ({
      ...now,
      texts: now.texts.map((label, at) => (at === index ? { ...label, ...moved } : label)),
    }));
  // Takes a fraction: 0.07 is shown as 7%.
  const percent = (share: number) => formatNumber(share, { style: 'percent' });

  return (
    <>
      <PenColors pen={pen} onPen={onPen} />
      <FormField label={translate('Text overlay')}>
        <TextInput
          value={typed.value}
          maxLength={LONGEST_TEXT}
          dir={writingDirection(typed.value)}
          placeholder={translate('Write something…')}
          autoComplete="off"
          onChange={({ target }) => onType({ ...typed, value: target.value })}
          onKeyDown={({ key }) => key === 'Enter' && add()}
        />
      </FormField>
      <RangeSlider
        label={translate('Text size')}
        value={typed.size}
        shown={percent(typed.size)}
        min={0.02}
        max={0.18}
        step={0.01}
        onChange={(size) => onType({ ...typed, size })}
      />
      <Button variant="secondary" disabled={!canAdd} onClick={add}>
        {translate('Add text')}
      </Button>
      {edits.texts.map((label, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: texts can be alike, and nothing of their own state is kept
        <section key={index} className="tool-text" aria-label={label.value}>
          <div className="tool-row">
            <b dir="auto">{label.value}</b>
            <IconButton
              data-once
              label={translate('Remove text')}
              onClick={() =>
                change((now) => ({ ...now, texts: now.texts.filter((_, at) => at !== index) }))
              }
            >
              <TrashIcon />
            </IconButton>
          </div>
          <RangeSlider
            label={translate('Horizontal position')}
            value={label.x}
            shown={percent(label.x)}
            min={0.05}
            max={0.95}
            step={0.01}
            onChange={(x) => update(index, { x })}
          />
          <RangeSlider
            label={translate('Vertical position')}
            value={label.y}
            shown={percent(label.y)}
            min={0.05}
            max={0.95}
            step={0.01}
            onChange={(y) => update(index, { y })}
          />
        </section>
      ))}
    </>
  );
}
