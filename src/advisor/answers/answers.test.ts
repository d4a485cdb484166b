/*
 * Fixes what the functions for answers promise: proposals are taken out, sources become links, and
 * long text falls into blocks that add up to the original. Growing answers are imitated by cutting
 * one answer at many lengths and calling the same function on each beginning.
 */
import { expect, test } from 'vitest';
import { splitIntoBlocks } from './answerBlocks';
import { linkSources, sourcePath, withoutSources } from './linkSources';
import { parseAdvisorActions, shownWhileGrowing } from './parseAdvisorActions';

const reminder = 'ACTION:CREATE_REMINDER:{"title":"Call","dueAt":"2027-01-02T09:00:00Z"}';
const block = '```reminder\n{"title":"Pay","dueAt":"2027-01-03T09:00:00Z","priority":"high"}\n```';
const draft = 'ACTION:DRAFT_MESSAGE:{"draft":"On my way","targetChat":"Club"}';

// The tag is tried before the block, so with both present the block stays in the text. In lower
// case the tag still matches, but its key has become dueat and the proposal is refused. With
// {"a":{}} the match ends at the first brace, which leaves broken JSON.
test.each([
  [`Sure. ${reminder}`, 'Sure.', 'Call', 'normal'],
  [`Sure.\n\n${block}`, 'Sure.', 'Pay', 'high'],
  [`${reminder} ${block}`, block, 'Call', 'normal'],
  [`Sure. ${reminder.toLowerCase()}`, `Sure. ${reminder.toLowerCase()}`, undefined, undefined],
  ['ACTION:CREATE_REMINDER:{"a":{}}', 'ACTION:CREATE_REMINDER:{"a":{}}', undefined, undefined],
  ['', '', undefined, undefined],
])('“%s” proposes what can be read', (answer, clean, title, priority) => {
  const { cleanContent, reminderAction } = parseAdvisorActions(answer);
  expect([cleanContent, reminderAction?.title, reminderAction?.priority]).toEqual([
    clean,
    title,
    priority,
  ]);
});

test('at no moment anything of a proposal, a link or a mask flashes up', () => {
  const link = '[Club](/chat/4?message=9)';
  const answer = `Go at nine ${link} soon.\n\n${reminder}\n\n${block}\n\nAct now.\n\n${draft}`;
  for (let length = 0; length <= answer.length; length += 1) {
    // The whole link may be shown, so it is taken out first; any bracket left over is then a piece
    // of an unfinished one.
    const shown = shownWhileGrowing(answer.slice(0, length)).replace(link, '');
    expect(shown).not.toMatch(/ACTION|A$|AC$|[`{[\]]|reminder/);
  }
  // Only the ends are trimmed: the three pairs of line breaks around the two removed proposals
  // stay.
  expect(shownWhileGrowing(answer)).toBe(`Go at nine ${link} soon.\n\n\n\n\n\nAct now.`);
});

test('no answer of the longest kind holds the page, whatever somebody has made the model write', () => {
  const begun = performance.now();
  // Each piece opens something that is never closed, thousands of times over, which is where a
  // pattern that searches anew from every opening becomes slow.
  for (const piece of ['ACTION:DRAFT_MESSAGE:{', '[', '[\n', '[a](']) {
    const answer = `${piece.repeat(190_000 / piece.length)})]x`;
    expect(parseAdvisorActions(answer).cleanContent).toBe(answer);
    expect(shownWhileGrowing(answer).length).toBeLessThanOrEqual(answer.length);
    expect(splitIntoBlocks(answer).join('')).toBe(answer);
  }
  expect(performance.now() - begun).toBeLessThan(3000);
});

test('what has come of an answer stays as it is while more arrives', () => {
  // About 2,070 characters, so the list is split once past 1,200. That makes seven blocks; without
  // the split there would be six.
  const list = Array.from({ length: 80 }, (_, place) => `- point ${place} of a long list`).join(
    '\n',
  );
  const answer = `# Plan\n\nFirst.\nStill first.\n\n\`\`\`js\na\n\nb\n\`\`\`\n\n1. one\n\n   more of one\n\n${list}\n\nEnd`;
  const all = splitIntoBlocks(answer);
  expect(all.join('')).toBe(answer);
  expect(all.length).toBeGreaterThan(6);
  expect(all).toContain('```js\na\n\nb\n```\n\n');
  expect(all).toContain('1. one\n\n   more of one\n\n');
  for (let length = 1; length < answer.length; length += 7) {
    // The last block may still change as text arrives, so it is left out of the comparison.
    const growing = splitIntoBlocks(answer.slice(0, length));
    expect(all.slice(0, growing.length - 1)).toEqual(growing.slice(0, -1));
  }
});

test.each([
  ['At nine [source: /chat/4?message=9].', 'At nine [↗](/chat/4?message=9).'],
  ['See /chat/boards/a1-b2.', 'See [↗](/chat/boards/a1-b2).'],
  [
    '[Club](/chat/4) and https://shop.example/chat/4',
    '[Club](/chat/4) and https://shop.example/chat/4',
  ],
])('“%s” leads to its source', (answer, linked) => expect(linkSources(answer)).toBe(linked));

test.each([
  ['At nine [source: /chat/4?message=9].', 'At nine.'],
  ['- **Tea** [↗](/chat/4?message=9), [↗](/chat/boards/a1)\n- Milk', '- **Tea**\n- Milk'],
  ['In [Club](/chat/4): [a list](https://shop.example)', 'In Club: [a list](https://shop.example)'],
])('“%s” is copied as “%s”', (answer, copied) => expect(withoutSources(answer)).toBe(copied));

test('only places of the app itself are opened in it', () => {
  expect(sourcePath(`${location.origin}/chat/4?message=9`)).toBe('/chat/4?message=9');
  expect(sourcePath('https://shop.example/chat/4')).toBe(null);
  expect(sourcePath('/settings')).toBe(null);
});
