/*
 * Checks in a browser how numbers inside right-to-left text are really drawn. `onScreen` measures
 * where each character stands, and the first table compares a piece of that with what a reader
 * should see. The second table holds the time for long, monotonous texts under a limit.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { quickest } from '@/testing/quickest';
import { isolateNumbers } from './isolateNumbers';

/** The characters from left to right, as they stand on the screen. */
function onScreen(element: HTMLElement): string {
  const places: [number, string][] = [];
  // Visits the text nodes in the order of the document, whether or not a number has been wrapped
  // in an element of its own.
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node !== null; node = walker.nextNode()) {
    const text = node.textContent ?? '';
    for (let at = 0; at < text.length; at += 1) {
      // A range around a single character gives the place of that character, which its element
      // could not tell.
      const range = document.createRange();
      range.setStart(node, at);
      range.setEnd(node, at + 1);
      places.push([range.getBoundingClientRect().left, text.charAt(at)]);
    }
  }
  // Sorting by the left edge turns the order of the text into the order on the screen. The sort is
  // stable, so characters with the same left edge stay in the order of the text.
  return places
    .sort(([a], [b]) => a - b)
    .map(([, character]) => character)
    .join('');
}

// Each row has the text as it is stored and a piece that must appear when the screen is read from
// the left. Words come out reversed that way: "کووید-19" is drawn from the right, so it reads as
// "19-دیووک".
test.each([
  ['کارت: 6037-9911-1234-5678', '6037-9911-1234-5678'],
  ['کارت ۶۰۳۷ ۹۹۱۱ ۱۲۳۴ ۵۶۷۸ به نام مینا', '۶۰۳۷ ۹۹۱۱ ۱۲۳۴ ۵۶۷۸'],
  ['کارت ٦٠٣٧-٩٩١١-١٢٣٤-٥٦٧٨ مینا', '٦٠٣٧-٩٩١١-١٢٣٤-٥٦٧٨'],
  ['تلفن ٠٩١٢ ١٢٣ ٤٥٦٧ مینا', '٠٩١٢ ١٢٣ ٤٥٦٧'],
  ['شبا IR١٢ ٠١٧٠ ٠٠٠٠ ٠٠١٢ ٣٤٥٦ ٧٨٩٠ ١٢', 'IR١٢ ٠١٧٠ ٠٠٠٠ ٠٠١٢ ٣٤٥٦ ٧٨٩٠ ١٢'],
  ['کارت6037 - 9911 - 1234 - 5678', '6037 - 9911 - 1234 - 5678'],
  ['شبا IR12 0170 0000 0012 3456 7890 12 است', 'IR12 0170 0000 0012 3456 7890 12'],
  ['شبا IR12 0170 0000 / 6037-9911-1234', '6037-9911-1234'],
  ['کارت 6037  9911  1234  5678 مینا', '6037  9911  1234  5678'],
  ['شبا: IR۱۲-۰۱۷۰-۰۰۰۰-۰۰۱۲-۳۴۵۶-۷۸۹۰-۱۲', 'IR۱۲-۰۱۷۰-۰۰۰۰-۰۰۱۲-۳۴۵۶-۷۸۹۰-۱۲'],
  ['تلفن 0912 123 4567 یا +98 21 1234 5678', '0912 123 4567'],
  ['مبلغ 1 250 000 تومان', '1 250 000'],
  ['و ۲ + ۳ × ۴ = ۱۴ تا', 'ات ۲ + ۳ × ۴ = ۱۴ و'],
  ['جمعش (2+3)*4=20 شد', '(2+3)*4=20'],
  // Its brackets are drawn the other way round.
  ['جمعش (2+3=5) شد', ')2+3=5('],
  ['چند می‌شود؟ 12/4=؟', '12/4=؟'],
  ['کد *720*2*1# را بگیر', '*720*2*1#'],
  ['دمای -5 درجه', '-5'],
  ['دلار (+۲٫۵٪) گران شد', '+۲٫۵٪'],
  ['تلفن 021-88776655,0912 345 6789', '0912 345 6789,021-88776655'],
  // Digits belong to the Latin letters before them.
  ['سفارش INV-2026-01-123 را بفرست', 'INV-2026-01-123'],
  ['آدرس https://shop.example/12-34-56 را ببین', 'https://shop.example/12-34-56'],
  ['شماره tel:6037 9911 1234 5678 است', 'tel:6037 9911 1234 5678'],
  // Read from right to left, as words are.
  ['پرسپولیس 2-1 برد', '1-2'],
  ['ساعت 8:30-12:00 بیا', '12:00-8:30'],
  ['ساعت 8:00 - 10:00 بیا', '10:00 - 8:00'],
  ['ساعت ۸ -۱۰ بیا', '۱۰- ۸'],
  ['قیمت 250,000 - 300,000 تومان', '300,000 - 250,000'],
  ['-۲ کیلو برنج', '۲-'],
  ['سایزهای 38 40 42 هست', '42 40 38'],
  ['هر 90000 = 1 دلار', '1 = 90000'],
  ['کووید-19 گرفتم', '19-دیووک'],
])('%s shows %s', async (text, shown) => {
  const { container } = await render(<p dir="rtl">{isolateNumbers(text)}</p>);
  expect(onScreen(container)).toContain(shown);
  // Isolating may add elements, but no character may be added, lost or moved in the text itself.
  expect(container.textContent).toBe(text);
});

// Each piece is repeated 20,000 times and closed with a letter, so "1 " makes 40,001 characters.
// Work that starts over at each position would grow with the square of that length.
test.each(['1 ', '11-', '0(', '1,', '1+', '(1', '1', 'ab12 ', '1='])(
  'a long text of %j is read at once',
  (piece) => {
    const text = `${piece.repeat(20_000)}x`;
    expect(quickest(() => isolateNumbers(text))).toBeLessThan(200);
  },
);
