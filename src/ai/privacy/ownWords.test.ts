import { expect, test } from 'vitest';
import { redactForAi } from '@/ai/redaction';
import { createOwnWords, lostDetails } from './ownWords';

test.for([
  ['Call +1 415 555 2671 or 020 7946 0958, or write to tom@mail.example', 3],
  ['رمز عبور: golabi7 است، ساعت ۹ و ۳۰ دقیقه به ۰۹۱۲۱۲۳۴۵۶۷ زنگ بزن', 2],
  ['۱. نان\n۲. ۳ لیتر شیر\n3. https://shop.example/3', 0],
] as const)('“%s” comes back as it was written', ([text, hidden]) => {
  const { hide, restore } = createOwnWords();
  const sent = hide(text);
  expect(sent).not.toMatch(/[۰-۹]|415|tom@|golabi/);
  expect(sent.match(/\[ENTITY/g)?.length ?? 0).toBe(hidden);
  // On its way out a request is redacted once more.
  expect(restore(redactForAi(sent))).toBe(text);
});

test('of an answer that grows, nobody sees half a mark', () => {
  const text = 'Call +1 415 555 2671, or write to tom@mail.example: tomorrow';
  const { hide, restore } = createOwnWords();
  const sent = hide(text);
  for (let length = 0; length <= sent.length; length += 1) {
    expect(text.startsWith(restore(sent.slice(0, length)))).toBe(true);
  }
});

test('numbers that change places are still those that they were', () => {
  const { hide, restore } = createOwnWords();
  const [home = '', work = ''] = hide('+1 415 555 2671, +1 415 555 9000').split(', ');
  expect(restore(`At work ${work}, at home ${home}`)).toBe(
    'At work +1 415 555 9000, at home +1 415 555 2671',
  );
  expect(restore(`At ${home.slice(0, -3)}]`)).toBe('At …');
});

test('what AI has left out is named', () => {
  const draft = 'Write to tom@mail.example or call ۰۹۱۲۱۲۳۴۵۶۷ at 9';
  expect(lostDetails(draft, 'Call ۰۹۱۲۱۲۳۴۵۶۷.')).toEqual(['tom@mail.example']);
  expect(lostDetails(draft, 'Call.')).toEqual(['tom@mail.example', '۰۹۱۲۱۲۳۴۵۶۷']);
  expect(lostDetails(draft, `Please: ${draft}`)).toEqual([]);
});
