/*
 * Checks, with a date field inside a form field, that the Persian date appears below a chosen day,
 * joins the description for screen readers and goes away with the value.
 */
import { useState } from 'react';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setLanguage } from '@/i18n/translate';
import { DateInput } from './DateInput';
import { FormField } from './FormField';

function Birthday() {
  const [day, setDay] = useState('');
  return (
    <FormField label="Birthday" hint="Others see it">
      <DateInput type="date" value={day} onChange={({ target }) => setDay(target.value)} />
    </FormField>
  );
}

// The language outlives a test, so the next one would start in Persian.
afterEach(() => void setLanguage('en'));

test('whoever reads Persian sees which day was chosen', async () => {
  setLanguage('fa');
  const screen = await render(<Birthday />);
  const field = screen.getByLabelText('Birthday');
  await expect.element(field).toHaveAccessibleDescription('Others see it');
  await field.fill('1996-07-02');
  await expect.element(screen.getByText('۱۲ تیر ۱۳۷۵')).toBeVisible();
  await expect.element(field).toHaveAccessibleDescription('۱۲ تیر ۱۳۷۵ Others see it');
  // Delete empties one part of the date, which makes the whole value an empty string. The field
  // must keep the focus meanwhile, or typing could not go on.
  await field.click();
  await userEvent.keyboard('{Delete}');
  await expect.element(field).toHaveFocus();
  await expect.element(screen.getByText('۱۲ تیر ۱۳۷۵')).not.toBeInTheDocument();
});
