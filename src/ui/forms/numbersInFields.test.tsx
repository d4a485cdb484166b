import '@/appearance/styles.css';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { TextArea } from './TextArea';
import { TextInput } from './TextInput';
import { writingDirection } from './writingDirection';

const card = '۶۰۳۷ ۹۹۱۱ ۱۲۳۴ ۵۶۷۸';

test.each([
  ['a line', TextInput, card],
  ['an area', TextArea, card],
  ['a line of a Persian text', TextArea, `${card}\nمینا`],
])('the groups of a card number keep their order in %s', async (_, Field, text) => {
  const screen = await render(
    <div dir="rtl">
      <Field aria-label="Card" dir={writingDirection(text)} defaultValue={text} />
    </div>,
  );
  const field = screen.getByLabelText('Card');
  const { width } = field.element().getBoundingClientRect();
  const press = async (x: number) => {
    await userEvent.click(field, { position: { x, y: 20 } });
    return (field.element() as HTMLInputElement).selectionStart;
  };
  expect(await press(2)).toBe(0);
  expect(await press(width - 2)).toBe(card.length);
});
