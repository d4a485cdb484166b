import { useState } from 'react';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import type { EditTextLabel } from '@/media/editor/mediaEdits';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { FormField } from '@/ui/forms/FormField';
import { RangeSlider } from '@/ui/forms/RangeSlider';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { TrashIcon } from '@/ui/icons';
import type { PenToolsProps } from './DrawTools';
import { PenColors } from './PenColors';

const MOST_TEXTS = 12;
const LONGEST_TEXT = 160;

export function TextTools({ edits, pen, onPen, change }: PenToolsProps) {
  useLanguage();
  const [typed, setTyped] = useState('');
  const [size, setSize] = useState(0.07);
  const value = typed.trim();

  function add() {
    if (value === '' || edits.texts.length >= MOST_TEXTS) return;
    const label: EditTextLabel = { value, x: 0.5, y: 0.5, size, color: pen.color };
    change((now) => ({ ...now, texts: [...now.texts, label] }));
    setTyped('');
  }

  const update = (index: number, moved: Partial<EditTextLabel>) =>
    change((now) => ({
      ...now,
      texts: now.texts.map((label, at) => (at === index ? { ...label, ...moved } : label)),
    }));
  const percent = (share: number) => formatNumber(share, { style: 'percent' });

  return (
    <>
      <PenColors pen={pen} onPen={onPen} />
      <FormField label={translate('Text overlay')}>
        <TextInput
          value={typed}
          maxLength={LONGEST_TEXT}
          dir={writingDirection(typed)}
          placeholder={translate('Write something…')}
          autoComplete="off"
          onChange={({ target }) => setTyped(target.value)}
          onKeyDown={({ key }) => key === 'Enter' && add()}
        />
      </FormField>
      <RangeSlider
        label={translate('Text size')}
        value={size}
        shown={percent(size)}
        min={0.02}
        max={0.18}
        step={0.01}
        onChange={setSize}
      />
      <Button
        variant="secondary"
        disabled={value === '' || edits.texts.length >= MOST_TEXTS}
        onClick={add}
      >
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
