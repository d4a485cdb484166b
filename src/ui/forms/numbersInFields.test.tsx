/*
 * Checks in a browser where the caret lands, with the app's styles loaded because presses are
 * aimed by pixels. One test covers card numbers inside a right-to-left page, the other a number
 * field whose 0 gives way to what is typed.
 */
import '@/appearance/styles.css';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NumberInput } from './NumberInput';
import { TextArea } from './TextArea';
import { TextInput } from './TextInput';
import { writingDirection } from './writingDirection';

const card = '۶۰۳۷ ۹۹۱۱ ۱۲۳۴ ۵۶۷۸';

// Digits are not letters, so the card alone gets no `dir` and inherits `rtl`; with a name below
// it, it gets `auto`.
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
  // Gives the caret's offset after a press `x` pixels from the left. 0 at the left edge and the
  // full length at the right one mean that the groups run from left to right.
  const press = async (x: number) => {
    await userEvent.click(field, { position: { x, y: 20 } });
    return (field.element() as HTMLInputElement).selectionStart;
  };
  expect(await press(2)).toBe(0);
  expect(await press(width - 2)).toBe(card.length);
});

function Budget() {
  const [value, setValue] = useState(0);
  return <NumberInput aria-label="Budget" value={value} min={0} max={999} onChange={setValue} />;
}

test('a number takes the place of the 0 that stood there, wherever the field was pressed', async () => {
  const screen = await render(<Budget />);
  const field = screen.getByLabelText('Budget');
  await userEvent.click(field, { position: { x: 3, y: 20 } });
  await userEvent.keyboard('80');
  await expect.element(field).toHaveValue('80');
  // This press puts the caret before `80`, so that `1` makes it 180.
  await userEvent.click(field, { position: { x: 3, y: 20 } });
  await userEvent.keyboard('1');
  await expect.element(field).toHaveValue('180');
});
