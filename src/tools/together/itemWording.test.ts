/*
 * Measures where the parts of a line from describeOption land on screen, since their order in the
 * string does not show how mixed directions are laid out.
 */
import { afterEach, expect, test } from 'vitest';
import { loadPersian, setLanguage } from '@/i18n/translate';
import { describeOption } from './itemWording';

afterEach(() => void setLanguage('en'));

test('in Persian, a price in dollars stands before the day', async () => {
  await loadPersian();
  setLanguage('fa');
  const line = document.createElement('p');
  line.textContent = describeOption({ cost: 90, at: '2027-01-08T12:00:00Z' }, 'USD');
  document.body.append(line);
  const startOf = (words: string) => {
    const range = document.createRange();
    const at = line.textContent.indexOf(words);
    if (line.firstChild === null || at < 0) throw new Error(`“${words}” is missing.`);
    range.setStart(line.firstChild, at);
    range.setEnd(line.firstChild, at + words.length);
    return range.getBoundingClientRect().right;
  };
  const places = ['۹۰', 'USD', '۱۸', 'دی'].map(startOf);
  // Persian runs from right to left, so right edges that fall from part to part prove the reading
  // order.
  expect(places).toEqual(places.toSorted((a, b) => b - a));
  line.remove();
});
