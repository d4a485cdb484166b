/*
 * Checks articles at two levels. The first tests call the Markdown and text functions directly,
 * mostly by reading a text into blocks and writing it out again. The later ones render the block
 * editor or the composer in a real browser, act through buttons and keys, and look at the Markdown
 * that reaches onChange or onSendArticle. English names and placeholders find the controls, so a
 * changed label breaks these tests too.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useToastStore } from '@/ui/overlays/toast';
import { ArticleBlockEditor } from './ArticleBlockEditor';
import { ArticleComposerModal } from './ArticleComposerModal';
import { articleBlocksToMarkdown, markdownToArticleBlocks } from './articleMarkdown';
import { isArticleText, splitArticle } from './articleText';

/**
 * Once through the editor's model and back, without rendering the editor.
 */
const rewrite = (markdown: string) => {
  const { title, blocks } = markdownToArticleBlocks(markdown);
  return articleBlocksToMarkdown(title, blocks);
};

// Texts already in the writer's own form, which must come back unchanged to the last character, as
// an article would otherwise alter merely by being opened and edited.
test.each([
  '# Title\n\n## Part\n\n### Section\n\nWords\non two lines',
  '> a\n> \n> > b',
  '```rust\n  let a = 1;\n\n# no heading\n```',
  '- [x] done\n- [ ] open',
  '| a | b |\n| :--- | :--- |\n| 1 |   |',
  'a\n\n---\n\n#### Deep\n\n- a list\n- [a](b)',
  // What would end a block too early is kept from doing so.
  '````\n```\ncode\n```\n````',
  '| a \\| b | c |\n| :--- | :--- |\n| 1 | 2 |',
])('the editor writes %j back as it was', (markdown) => {
  expect(rewrite(markdown)).toBe(markdown);
});

// Texts that are evened out, or that look like a block and are not. *** is a divider at the start
// of a block but stays words inside a paragraph, a single line between bars is no table, and a
// fence that was never closed gets its end.
test.each([
  ['* [X] done', '- [x] done'],
  ['a\n***\nb', 'a\n***\nb'],
  ['***\n\n\n\nb', '---\n\nb'],
  ['|a|b|\n|:-:|-|', '| a | b |\n| :--- | :--- |\n|   |   |'],
  ['|a|\nb', '|a|\nb'],
  ['|a|b|\n|1|2|', '| a | b |\n| :--- | :--- |\n| 1 | 2 |'],
  ['```\n```ts\n```', '````\n```ts\n````'],
  ['```a``` b', '```a``` b'],
  ['```\nnever closed\n# a', '```\nnever closed\n# a\n```'],
  ['#\n>\n- [ ] ', '#'],
])('%j becomes %j', (markdown, expected) => {
  expect(rewrite(markdown)).toBe(expected);
});

test('an empty text is one empty paragraph', () => {
  const { title, blocks } = markdownToArticleBlocks(' \n ');
  expect([title, blocks.map(({ type, content }) => [type, content])]).toEqual([
    '',
    [['paragraph', '']],
  ]);
});

// Either length or a blank line is enough after "# ": the first title is over 100 characters, the
// second is short but goes on after a blank line. The last has both but lacks the space after the
// #.
test.each([
  [`# Title ${'a'.repeat(600)}`, true],
  ['# Short\n\nword', true],
  ['# Short title', false],
  [`#Title\n\n${'a'.repeat(600)}`, false],
])('%s is an article: %s', (text, expected) => {
  expect(isArticleText(text)).toBe(expected);
});

test('an article has a title and a body', () => {
  expect(splitArticle(' #  A day \n\nWords\n')).toEqual({ title: 'A day', body: 'Words' });
  expect(splitArticle('Words')).toEqual({ title: 'Article', body: 'Words' });
});

/**
 * Feeds each change back as initialMarkdown, as the composer does, so the tests also show that the
 * editor keeps its field and selection when its own text returns.
 */
function Editor({ start, onChange }: { start: string; onChange: (markdown: string) => void }) {
  const [markdown, setMarkdown] = useState(start);
  return (
    <ArticleBlockEditor
      initialMarkdown={markdown}
      onChange={(next) => {
        setMarkdown(next);
        onChange(next);
      }}
    />
  );
}

test('formatting keeps the selection, and undo takes it back', async () => {
  const onChange = vi.fn();
  await render(<Editor start="one two" onChange={onChange} />);
  expect(onChange).not.toHaveBeenCalled();
  const field = page.getByText('one two').element() as HTMLTextAreaElement;
  field.focus();
  // Selects "two". With two asterisks on each side the selection grows from 4–7 to 4–11, and the
  // field must still be the same element with the focus.
  field.setSelectionRange(4, 7);
  await page.getByRole('button', { name: 'Bold' }).click();
  expect(onChange).toHaveBeenLastCalledWith('one **two**');
  expect([document.activeElement, field.selectionStart, field.selectionEnd]).toEqual([
    field,
    4,
    11,
  ]);
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(onChange).toHaveBeenLastCalledWith('one two');
});

test('without a selection, formatting adds a word to replace', async () => {
  const onChange = vi.fn();
  await render(<Editor start="one" onChange={onChange} />);
  await page.getByRole('button', { name: 'Spoiler' }).click();
  expect(onChange).toHaveBeenLastCalledWith('one ||text||');
});

// The word "two" is typed without another click, so it lands in the second task only if Enter has
// moved the focus there.
test('Enter adds a task', async () => {
  const onChange = vi.fn();
  await render(<Editor start="- [ ] one" onChange={onChange} />);
  await userEvent.type(page.getByPlaceholder(/Task description/).first(), '{Enter}two');
  expect(onChange).toHaveBeenLastCalledWith('- [ ] one\n- [ ] two');
});

test('what is typed into a new checklist takes the place of its example', async () => {
  const onChange = vi.fn();
  await render(<Editor start="" onChange={onChange} />);
  await page.getByRole('button', { name: 'Add Checklist' }).click();
  await userEvent.keyboard('Plates');
  // The first example task starts ticked, hence the [x]; the line break after Plates shows that
  // the second example is still there.
  await expect.poll(() => onChange.mock.lastCall?.[0]).toMatch(/^- \[x\] Plates\n/);
});

// After the first press the next row or column slides under the pointer, and the second press
// would hit its delete button. Two rows or two columns must be left, not one.
test.each([
  ['row', '| a | b | c |\n| :--- | :--- | :--- |\n| 4 | 5 | 6 |\n| 7 | 8 | 9 |'],
  ['column', '| b | c |\n| :--- | :--- |\n| 2 | 3 |\n| 5 | 6 |\n| 8 | 9 |'],
])('a double press deletes one %s of a table', async (part, left) => {
  const onChange = vi.fn();
  const rows = [
    '| a | b | c |',
    '| --- | --- | --- |',
    '| 1 | 2 | 3 |',
    '| 4 | 5 | 6 |',
    '| 7 | 8 | 9 |',
  ];
  await render(<Editor start={rows.join('\n')} onChange={onChange} />);
  await page
    .getByRole('button', { name: `Delete ${part}` })
    .first()
    .dblClick();
  expect(onChange).toHaveBeenLastCalledWith(left);
});

test('an article stays in the editor until it is sent', async () => {
  vi.spyOn(useToastStore.getState(), 'push');
  const { push } = useToastStore.getState();
  // Holds the resolve function of each sending, so the test decides when and how a sending ends
  // and can look at the button in between.
  const answers: ((isSent: boolean) => void)[] = [];
  const onClose = vi.fn();
  const onSendArticle = vi.fn(
    (_: string) => new Promise<boolean>((resolve) => answers.push(resolve)),
  );
  await render(<ArticleComposerModal open onClose={onClose} onSendArticle={onSendArticle} />);
  const publish = page.getByRole('button', { name: 'Publish' });
  await publish.click();
  expect(push).toHaveBeenLastCalledWith(expect.objectContaining({ variant: 'error' }));

  const title = page.getByPlaceholder('Article Title...');
  await title.fill('A day');
  await publish.click();
  expect(onSendArticle.mock.calls).toEqual([['# A day']]);
  await expect.element(publish).toBeDisabled();
  answers[0]?.(false);
  await expect.element(publish).toBeEnabled();
  expect(onClose).not.toHaveBeenCalled();
  // Still the one toast from the empty article: the composer itself says nothing about a failed
  // sending.
  expect(push).toHaveBeenCalledTimes(1);

  await publish.click();
  answers[1]?.(true);
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(push).toHaveBeenLastCalledWith(expect.objectContaining({ variant: 'success' }));
  // Publishing does not clear the composer's own text; this modal stays mounted and open because
  // onClose is a mock.
  await expect.element(title).toHaveValue('A day');
});
