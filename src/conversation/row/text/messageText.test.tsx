/*
 * Checks the words of messages in a real browser, from single marks up to the article reader. The
 * app's styles are loaded first, because the screenshots, the focus and the scrolling depend on
 * real layout. Small cases call the helpers directly, while the article cases render a message
 * together with the reader layer, since the two meet only through the shared store. Each of those
 * cases therefore needs both on the page.
 */
import '@/appearance/styles.css';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { findBarriers } from '@/testing/findBarriers';
import { loadMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { useToastStore } from '@/ui/overlays/toast';
import { ArticleReaderLayer } from './ArticleReaderLayer';
import { articleExcerpt, readingMinutes } from './describeArticle';
import { MessageText } from './MessageText';
import { renderInlineMarkdown } from './renderInlineMarkdown';

// A lone star stays a star, a link inside bold or a mention inside code stays plain words, and a
// mark does not reach over a line break.
test.each([
  ['a * b @mina', 'a * b <button>@mina</button>'],
  ['**www.a.example** *b* `@mina`', '<strong>www.a.example</strong> <em>b</em> <code>@mina</code>'],
  ['see www.a.example *now*', 'see <a>www.a.example</a> <em>now</em>'],
  ['**a\nb**', '**a\nb**'],
])('%j shows its marks and links', async (text, expected) => {
  const { container } = await render(<p>{renderInlineMarkdown(text)}</p>);
  // The spans around plain pieces and the outer paragraph are dropped, then the attributes of the
  // other tags, so that only the kinds of element and their order are compared.
  const shown = container.innerHTML
    .replace(/<\/?(?:span|p)[^>]*>/g, '')
    .replace(/<(\w+) [^>]*>/g, '<$1>');
  expect(shown).toBe(expected);
});

test.each(['A', '**A**\n\n- b'])(
  'hundreds of marks on a letter of %j cover no neighbour',
  async (text) => {
    // Loaded beforehand, so that the screenshot of the formatted case does not catch the page
    // while the reader is still on its way.
    await loadMarkdownReader();
    const pictures: string[] = [];
    // The second letter carries 300 combining marks, 150 pairs. The black box is painted over the
    // message and reaches 10 pixels past it above and below, so only marks that escape further
    // could change the picture.
    for (const letter of ['A', `A${'\u0305\u0332'.repeat(150)}`]) {
      const screen = await render(
        // The colours behind the page move.
        <div style={{ position: 'fixed', inset: 0, background: 'white' }}>
          <div style={{ position: 'relative', paddingBlock: 150 }}>
            <MessageText content={text.replace('A', letter)} isOwn={false} senderName="Mina" />
            <div style={{ position: 'absolute', inset: '140px 0', background: 'black' }} />
          </div>
        </div>,
      );
      pictures.push(await page.screenshot({ save: false }));
      await screen.unmount();
    }
    // Compared as a boolean, so that a failure does not print two whole encoded pictures.
    expect(pictures[1] === pictures[0]).toBe(true);
  },
);

test('a spoiler opens by keyboard, stays open and leaves the row alone', async () => {
  const onRow = vi.fn();
  const screen = await render(
    // biome-ignore lint/a11y/noStaticElementInteractions: it stands for a message row
    <div onKeyDown={onRow}>{renderInlineMarkdown('||secret||')}</div>,
  );
  await expect.element(screen.getByRole('button')).toHaveAccessibleName('Spoiler — tap to reveal');
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  // Hidden and shown words are both a span in the same place, so React keeps the element and its
  // focus; the tab index of -1 lets it stay focusable.
  await expect.element(screen.getByText('secret')).toHaveFocus();
  expect(screen.getByRole('button').elements()).toEqual([]);
  expect(onRow.mock.calls.filter(([event]) => event.key === 'Enter')).toEqual([]);
});

// Removed code leaves the spaces on both sides of it, hence two in the first row. In the last row
// 209 letters and an emoji of two code units make 211, one over the limit of 210: the emoji goes
// as a whole instead of being halved.
test.each([
  ['a ```\nlet b\n``` ||c\nd|| e', 'a  [Spoiler] e'],
  ['## Head\n**a** [b](https://c.example) ![d](e)', 'a b'],
  ['a\n```\nnever closed', 'a'],
  ['- [x] Plates\n- [ ] Cups - two', '✓ Plates\n○ Cups - two'],
  ['Cups\n| :--- | --- |\nPlates\n\n---', 'Cups\n\nPlates'],
  [`${'a'.repeat(209)}😀`, 'a'.repeat(209)],
])('the excerpt of %j', (body, expected) => {
  expect(articleExcerpt(body)).toBe(expected);
});

// 10 words are raised to the minimum of one minute, 200 fill exactly one, and 401 / 200 = 2.005 is
// rounded up to three.
test('an article is read in whole minutes', () => {
  expect([10, 200, 401].map((words) => readingMinutes('a '.repeat(words)))).toEqual([1, 1, 3]);
});

/**
 * The eighty paragraphs push the second heading far down, so that a jump to it has to move the
 * progress.
 */
const article = `# A day\n\nWords to read.\n\n## First\n\n${'More words.\n\n'.repeat(80)}## Second\n\nEnd.`;

test('an article opens from its card, follows its reader and forgets the preferences', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  document.documentElement.dataset.motion = 'off';
  await render(
    <>
      <MessageText content={article} isOwn={false} senderName="Mina" />
      <ArticleReaderLayer />
    </>,
  );
  const card = page.getByRole('button', { name: /Read article/ });
  await card.click();
  const reader = page.getByRole('dialog', { name: 'A day' });
  await expect.element(reader.getByRole('button', { name: 'Back to chat' })).toHaveFocus();

  const larger = reader.getByRole('button', { name: 'Increase font size' });
  // Eight steps lead from 18 to 26, where the button must stop.
  for (let size = 18; size < 26; size += 1) await larger.click();
  await expect.element(larger).toBeDisabled();

  const progress = reader.getByRole('progressbar');
  await expect.element(progress).toHaveValue(0);
  await reader.getByRole('button', { name: 'Contents' }).click();
  await reader.getByRole('button', { name: '02 Second' }).click();
  await expect.element(reader.getByRole('heading', { name: 'Second' })).toBeInViewport();
  expect((progress.element() as HTMLProgressElement).value).toBeGreaterThan(80);
  expect(await findBarriers()).toEqual([]);

  await userEvent.keyboard('{Escape}');
  await expect.element(reader).not.toBeInTheDocument();
  await expect.element(card).toHaveFocus();
  // Opened again, the reader shows 18 and not the 26 reached before: the size does not outlive a
  // closing.
  await card.click();
  await expect.element(reader.getByText('18', { exact: true })).toBeVisible();
});

test('sharing an article copies it where the device cannot share, and says when neither works', async () => {
  vi.spyOn(useToastStore.getState(), 'push');
  // Taken after the spy is set, so this is the watched function and not the one it wraps.
  const { push } = useToastStore.getState();
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  // An own property hides the one that navigator inherits; it has to be configurable because it is
  // defined three times here.
  const setShare = (share: unknown) =>
    Object.defineProperty(navigator, 'share', { value: share, configurable: true });
  await render(
    <>
      <MessageText content={article} isOwn />
      <ArticleReaderLayer />
    </>,
  );
  await page.getByRole('button', { name: /Read article/ }).click();
  const share = page.getByRole('button', { name: 'Share article' });

  setShare(undefined);
  await share.click();
  expect(writeText).toHaveBeenCalledWith(article);
  await vi.waitFor(() => expect(push).toHaveBeenCalledTimes(1));

  // Browsers report a share sheet that was dismissed as an AbortError. That must bring no message,
  // so the count goes from one to two only through the plain error after it.
  setShare(() => Promise.reject(new DOMException('', 'AbortError')));
  await share.click();
  setShare(() => Promise.reject(new Error('No')));
  await share.click();
  await vi.waitFor(() => expect(push).toHaveBeenCalledTimes(2));
  expect(push).toHaveBeenLastCalledWith({ variant: 'error', title: 'Unable to share article' });
});
