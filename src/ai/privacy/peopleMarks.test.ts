/*
 * Checks that a question and the lines of context still point to the same person once names are
 * marks. `namePeopleFor` writes a person's names with regard to the question, and one tokenizer,
 * or one `createOwnWords`, then turns both texts into marks; only within the same instance does a
 * name have the same mark in both. On the way back a person appears under the first of their
 * names.
 */
import { expect, test } from 'vitest';
import { namePeopleFor } from '@/ai/personForAi';
import { createEntityTokenizer } from './entityTokenizer';
import { createNameFinder } from './knownNames';
import { createOwnWords } from './ownWords';

const zahra = ['Mama', 'Zahra Rahimi', 'zahra_r'];
const brother = ['Ali Reza Rahimi', 'علی‌رضا رحیمی'];
const cousin = ['Zahra Karimi'];
const may = ['May'];
const hope = ['امید'];
const aunt = ['خاله شیرین'];
const stranger = ['Olaf "X" Lind'];
const people = [zahra, brother, cousin, may, hope, aunt, stranger];
/**
 * The last person is left out, so the finder does not know him, yet his line must come out hidden
 * like the others.
 */
const known = { people: people.slice(0, -1).flat(), titles: ['zahra_r'] };

const marksIn = (text = ''): string[] => text.match(/\[ENTITY_\w+\]/g) ?? [];

test.for([
  ['What did Mama say?', [zahra]],
  ['What did zahra say?', [zahra, cousin]],
  ['What did zahra_r say?', [zahra]],
  ['What did Zahra Karimi say?', [cousin]],
  ['What did ali reza rahimi want?', [brother]],
  ['علی رضا چی گفت؟', [brother]],
  ['what did may say?', [may]],
  ['امیدجان چی گفت؟', [hope]],
  ['امید چی گفت؟', [hope]],
  ['خاله شیرین چی گفت؟', [aunt]],
] as const)('“%s” finds whom it names, and nobody else', ([question, asked]) => {
  const { tokenizeQuestion, tokenizeContext, restore } = createEntityTokenizer(known);
  const nameFor = namePeopleFor(question);
  const lines = people.map((names) => `${nameFor(names)}: it may rain, امید دارم`);
  const sent: string[] = JSON.parse(tokenizeContext(JSON.stringify(lines)));
  const wanted = marksIn(tokenizeQuestion(question));
  // Without this a question with no marks would pass for one that names everybody, as `every` is
  // true of an empty list.
  expect(wanted).not.toEqual([]);
  const found = people.filter((_, place) =>
    wanted.every((mark) => marksIn(sent[place]).includes(mark)),
  );
  expect(found).toEqual(asked);
  for (const line of sent) {
    // Before the colon only marks, separators, spaces and the quotes of "X" may remain; behind it
    // "may" and «امید» are ordinary words and must stay readable.
    expect(line.replace(/\[ENTITY_\w+\]/g, '#')).toMatch(/^[#≡ "]+: it may rain, امید دارم$/);
  }
  expect(sent.map(restore)).toEqual(people.map(([name]) => `${name}: it may rain, امید دارم`));
});

test('a line that was cut within a name hides the rest of it, and keeps its source', () => {
  // The leading 9 becomes a mark too, but the digits of the source must survive.
  const cut = `9: ${namePeopleFor('Zahra')(zahra).slice(0, 10)} [source: /chat/3?message=7]`;
  const { tokenize } = createEntityTokenizer(known);
  expect(tokenize(cut).replace(/\[ENTITY_\w+\]/g, '#')).toBe('#: #≡# [source: /chat/3?message=7]');
});

test('of the names of one person an answer shows the first, also while it grows', () => {
  const { hide, hideAsked, restore } = createOwnWords(createNameFinder(known));
  const question = 'What did Zahra say about x≡y?';
  const sent = `${hide(namePeopleFor(question)(zahra))}: ${hide('x≡y at 9')}`;
  expect(sent).toMatch(/^\[ENTITY_\w+\](?:≡\[ENTITY_\w+\]){3}: x≡y at 9$/);
  expect(sent).toContain(marksIn(hideAsked(question))[0]);
  // A "≡" at the very end is held back, as another name may follow: "x≡" shows as "x" until the
  // "y" arrives.
  for (let length = 0; length <= sent.length; length += 1) {
    expect('Mama: x≡y at 9'.startsWith(restore(sent.slice(0, length)))).toBe(true);
  }
});
