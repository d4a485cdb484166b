/*
 * Tests the markdown reader in a real browser, from the typed text to the elements, focus and
 * layout that come out. Most tests render through `show` and compare text or attributes; those
 * that need clicks or a surrounding element render by themselves. `linkifyText`, `hiddenSite` and
 * `parseMarkdown` are also called directly, mainly to hold them to time limits on long input. The
 * limits are wall-clock times, so a heavily loaded machine can affect them.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { onPageEvent } from '@/lib/pageEvents';
import { hiddenSite } from './hiddenSite';
import { linkifyText } from './linkify';
import { MarkdownReader, type MarkdownReaderProps } from './MarkdownReader';
import { parseMarkdown } from './parseMarkdown';

async function show(props: MarkdownReaderProps): Promise<HTMLElement> {
  const { container } = await render(<MarkdownReader {...props} />);
  return container;
}

/**
 * Drops icons, classes, directions and titles, so that the expected HTML can be short.
 */
const html = (element: HTMLElement) =>
  element.innerHTML.replace(/<svg.*?<\/svg>/g, '').replace(/ (?:class|dir|title)="[^"]*"/g, '');

// Text that only resembles markup must come out whole. HTML is shown as typed and makes no
// elements, which is why the `img` of the first row is compared as words.
test.each([
  [
    'raw HTML',
    'a <b>bold</b> <img src=x onerror=alert(1)>',
    'a <b>bold</b> <img src=x onerror=alert(1)>',
  ],
  ['a block of HTML', '<div>\n**a**\n</div>', '<div>\n**a**\n</div>'],
  ['words that look like a link definition', '[Mina]: yes', '[Mina]: yes'],
  ['nothing but a link definition', '> [1]: https://a.example', '> [1]: https://a.example'],
  ['code with other marks', '`@mina **x** ||y||`', '@mina **x** ||y||'],
  ['a fence that holds nothing', '```see you', '```see you'],
  ['a sum with stars', '2*3*4=24, **then** ۲*۳*۴', '2*3*4=24, then ۲*۳*۴'],
  ['a code to dial', '*720*2*1#', '*720*2*1#'],
  ['empty spoilers', 'a |||| b', 'a |||| b'],
  ['a shrug between other marks', '**well** ¯\\_(ツ)_/¯ \\*so\\*', 'well ¯\\_(ツ)_/¯ *so*'],
])('%s keeps its words', async (_, content, words) => {
  expect((await show({ content })).textContent.trim()).toBe(words);
});

test.each([
  ['1. B\n3. A\n4. C', [1, 3, 4]],
  ['10. C\n9. B\n8. A', [10, 9, 8]],
  ['1. A\n1. B\n1. C', [0, 0, 0]],
  ['0. A\n1. B', [0, 0]],
])('the numbers of %j are those that were written, or counted (0)', async (content, numbers) => {
  // `value` of an `li` is 0 when the attribute is absent, so 0 in the table means that the browser
  // counts. That is expected for a list of nothing but "1." and for one that starts at 0.
  const items = (await show({ content })).querySelectorAll('li');
  expect([...items].map(({ value }) => value)).toEqual(numbers);
});

test('spoilers and highlights are marks of messages, not of documents', async () => {
  const content = '||one|| two ||three *four*|| ==five==';
  const message = await show({ content });
  expect([...message.querySelectorAll('.spoiler-text')].map((part) => part.textContent)).toEqual([
    'one',
    'three four',
  ]);
  expect(message.querySelector('mark')?.textContent).toBe('five');
  // With `document` the bars and equals signs stay as text, but emphasis still works: the stars
  // around "four" are gone in both cases.
  const page = await show({ content, document: true });
  expect(page.textContent).toBe('||one|| two ||three four|| ==five==');
});

// A null address means an `a` without `href`: the words stay but lead nowhere. The element must
// still exist, since `rel` is checked for those rows too.
test.each([
  ['[a](https://a.example/b)', 'https://a.example/b'],
  ['[a](mailto:a@b.example)', 'mailto:a@b.example'],
  ['www.a.example', 'https://www.a.example/'],
  ['**لینک** https://a.example/b؟', 'https://a.example/b'],
  ['[a](/chat/3)', `${location.origin}/chat/3`],
  ['[a](javascript:alert(1))', null],
  ['[a](data:text/html,x)', null],
  ['[a](file:///etc/passwd)', null],
])('%s leads to %s', async (content, address) => {
  const link = (await show({ content })).querySelector('a');
  expect(link?.getAttribute('href')).toBe(address);
  expect(link?.rel).toBe('noopener noreferrer');
});

// The second value is the whole text of the link. A site in brackets is expected when the words
// seem to name another site than the one that opens. A subdomain counts as the same site, so
// "bank.example" may open docs.bank.example, but mybank.example is another one and gets named. The
// long list at the end holds spellings that people could read as an address, with other dots,
// scripts or writing directions; each must be followed by the real site.
test.each<readonly [string, string]>([
  ['[https://bank.example](https://evil.example/a)', 'https://bank.example (evil.example)'],
  [
    '[**Bank**\u200b.example/login](https://evil.example)',
    'Bank\u200b.example/login (evil.example)',
  ],
  ['![bank.example](https://evil.example/a.png)', 'bank.example (evil.example)'],
  ['[bank&#46;example](https://evil.example)', 'bank.example (evil.example)'],
  ['[help@bank.example](mailto:me@evil.example)', 'help@bank.example (me@evil.example)'],
  ['[Jo.Li@bank.example](mailto:Jo.Li@bank.example?subject=Hello)', 'Jo.Li@bank.example'],
  ['[a_b.example/c](https://a_b.example/c)', 'a_b.example/c'],
  ['[http://intranet:80/a.b/c, there](http://intranet/)', 'http://intranet:80/a.b/c, there'],
  [
    '[https://a.example/https://b.example](https://a.example)',
    'https://a.example/https://b.example',
  ],
  ['[bank.example/help](https://www.bank.example/)', 'bank.example/help'],
  ['[bank.example](https://docs.bank.example/)', 'bank.example'],
  ['[bank.example](https://mybank.example/)', 'bank.example (mybank.example)'],
  ['[Our bank, at last.](https://bank.example)', 'Our bank, at last.'],
  ['[Milk · eggs, 3·5 kg or ۳٫۵](https://shop.example)', 'Milk · eggs, 3·5 kg or ۳٫۵'],
  ['[Log in at bank.example, now](https://bank.example)', 'Log in at bank.example, now'],
  ['[bank.example/a.php?u=b.example](https://bank.example)', 'bank.example/a.php?u=b.example'],
  ...[
    '🔒 https://bank.example/login',
    'Visit:https://bank.example',
    'evil.example or bank.example',
    'bank.example.',
    'bank.example,',
    '…bank.example',
    'bank.example.1',
    'bank .example',
    'bank. example',
    'bank．example',
    '192.0.2.1',
    'bank.xn--p1ai',
    'بانک.ایران',
    'bankꓸexample',
    'https://intranet/login',
    'http://[2001:db8::1]/',
    'https://evil.example@bank.example',
    '(evil.example)https://bank.example',
    'bank۔example',
    'bank·example/login',
    'bank‧example',
    'bankꞏexample',
    'bank٫example',
    'bank[.]example',
    // Seen as "bank.example/elpmaxe.live".
    '\u202eevil.example/elpmaxe.knab',
    'evil.example/ا/bank.example',
  ].map((words) => [`[${words}](https://evil.example/x)`, `${words} (evil.example)`] as const),
])('%s says which site it opens', async (content, words) => {
  // Pictures are turned off so that the row with a picture gives a link as well.
  const link = (await show({ content, allowRemoteImages: false })).querySelector('a');
  expect(link?.textContent).toBe(words);
});

test('pictures load only where the caller allows it, and only from the web', async () => {
  const content = '![](https://a.invalid/b.png) ![x](data:image/png;base64,AA)';
  const open = await show({ content });
  // One picture is expected from two: the `data:` address is refused and leaves nothing behind.
  // The empty description is replaced by "Image".
  expect([...open.querySelectorAll('img')].map(({ src, alt }) => [src, alt])).toEqual([
    ['https://a.invalid/b.png', 'Image'],
  ]);
  const closed = await show({ content, allowRemoteImages: false });
  expect(closed.querySelector('img')).toBeNull();
  // With pictures off both are links. The refused one keeps its description "x" but has no `href`.
  expect(
    [...closed.querySelectorAll('a')].map((link) => [link.textContent, link.getAttribute('href')]),
  ).toEqual([
    ['Open image', 'https://a.invalid/b.png'],
    ['x', null],
  ]);
});

// Four links cover the four outcomes. 42 is in `sourceIds` and becomes a button; 042 and 0 are no
// message numbers and stay ordinary links; 7 is a valid number outside the set and leaves only its
// words. That makes one button and two `a` elements.
test('a link to a message calls its handler and leaves the row alone', async () => {
  const onSourceClick = vi.fn();
  const onRow = vi.fn();
  const screen = await render(
    // biome-ignore lint/a11y/noStaticElementInteractions: it stands for a message row
    // biome-ignore lint/a11y/useKeyWithClickEvents: it stands for a message row
    <div onClick={onRow}>
      <MarkdownReader
        content="[1](#osmire-message-42) [2](#osmire-message-042) [3](#osmire-message-0) [4](#osmire-message-7)"
        onSourceClick={onSourceClick}
        sourceIds={new Set([42])}
      />
    </div>,
  );
  await screen.getByRole('button', { name: 'Message #42' }).click();
  expect(onSourceClick.mock.calls).toEqual([[42]]);
  // The row around the reader has a click handler of its own, which must not run when the message
  // button is pressed.
  expect(onRow).not.toHaveBeenCalled();
  expect(screen.container.querySelectorAll('a')).toHaveLength(2);
  expect(screen.container.querySelectorAll('button')).toHaveLength(1);
});

test.each([
  ['quotes', '> '.repeat(400), 'blockquote'],
  ['lists', '- '.repeat(400), 'ul'],
  ['emphasis', '*a **b '.repeat(700), 'em, strong'],
])('%s nest 32 levels, and deeper ones are shown as typed', async (_, opening, levels) => {
  // Emphasis needs closing marks, in the reverse order of the opening ones. Quotes and lists need
  // none.
  const closing = opening.startsWith('*') ? '** c*'.repeat(700) : '';
  const started = performance.now();
  const container = await show({ content: `${opening}end${closing}` });
  // Bounds the time as well as the depth: 700 repeats open 1,400 levels of emphasis, of which 32
  // become elements.
  expect(performance.now() - started).toBeLessThan(3000);
  expect(container.querySelectorAll(levels)).toHaveLength(32);
  expect(container.textContent).toContain('end');
});

test('a spoiler is read, selected and reached by keyboard only once it is shown', async () => {
  const screen = await render(<MarkdownReader content="||see [this](https://a.example)||" />);
  const link = screen.container.querySelector('a');
  // An ancestor with `inert` takes the link out of focus, selection and reading while the spoiler
  // is hidden.
  expect(link?.closest('[inert]')).not.toBeNull();
  // The first Tab lands on the spoiler's own control, since the link inside cannot take the focus
  // yet. Enter then reveals it.
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('button', { name: 'Hide spoiler' })).toBeVisible();
  expect(link?.closest('[inert]')).toBeNull();
  // A click on the revealed words hides them again, and the link becomes inert once more.
  await screen.getByText('see').click();
  expect(link?.closest('[inert]')).not.toBeNull();
});

// The direction comes from the list and not from the title: an English name over Persian items
// goes to the right, a Persian name over English items to the left. The last row checks that the
// "x" of a task is not taken for a Latin word.
test.each([
  ['**Omid Karimi**\n\n- شما: فردا', 'right'],
  ['### سارا احمدی\n- You: tomorrow', 'left'],
  ['**Omid Karimi**\n\n- [x] فردا', 'right'],
] as const)('the title of %j stands at the edge of its list', async (content, edge) => {
  const container = await show({ content });
  const [title, list] = ['.markdown-reader > :first-child', 'li'].map((selector) => {
    // Measures the words by a range, because the boxes of block elements can fill the whole width
    // whichever side the text is on.
    const words = document.createRange();
    words.selectNodeContents(container.querySelector(selector) as Element);
    return words.getBoundingClientRect()[edge];
  });
  expect(Math.abs((title ?? 0) - (list ?? 0))).toBeLessThan(40);
});

test('lists keep their numbers and tasks, and long quotes fold', async () => {
  const screen = await render(
    <MarkdownReader
      content={
        '3. a\n\n0) b\n\n- [x] done\n- [ ] open\n\n> 1\n>\n> 2\n>\n> 3\n\ntext\n\n> 1\n>\n> 2\n>\n> 3\n>\n> 4'
      }
    />,
  );
  // The first list keeps its 3. The second was written from 0 and begins at 1.
  expect([...screen.container.querySelectorAll('ol')].map(({ start }) => start)).toEqual([3, 1]);
  const tasks = screen.getByRole('button', { name: 'Task status' });
  // The second task starts open, so one click makes both pressed.
  await tasks.nth(1).click();
  expect(tasks.elements().map((task) => task.getAttribute('aria-pressed'))).toEqual([
    'true',
    'true',
  ]);
  const toggle = screen.getByRole('button', { name: 'Collapse quote' });
  // Of the two quotes only the one with four blocks has a button; three blocks are still shown
  // plainly. The line "text" between them keeps them from becoming one quote.
  expect(toggle.elements()).toHaveLength(1);
  await toggle.click();
  await expect.element(screen.getByRole('button', { name: 'Expand quote' })).toBeVisible();
});

test.each([
  ['https://a.example/b_(c).', '<a href="https://a.example/b_(c)">https://a.example/b_(c)</a>.'],
  [
    'لینک https://a.example/b، ببین',
    'لینک <a href="https://a.example/b">https://a.example/b</a>، ببین',
  ],
  [
    '\u2068https://a.example/b\u2069',
    '\u2068<a href="https://a.example/b">https://a.example/b</a>\u2069',
  ],
  ['(https://a.example)', '(<a href="https://a.example">https://a.example</a>)'],
  ['http WWW.a.example', 'http <a href="https://WWW.a.example">WWW.a.example</a>'],
  ['WWW.a.example', 'WWW.a.example'],
  ['a@b.example (@mina_1) @x', 'a@b.example (<button>@mina_1</button>) @x'],
  [`@${'a'.repeat(40)}`, `<button>@${'a'.repeat(32)}</button>aaaaaaaa`],
  ['شماره +98 912 123 4567 و -5', 'شماره <bdo>+98 912 123 4567</bdo> و <bdo>-5</bdo>'],
  ['https:// www.', 'https:// www.'],
  [
    'https://bank.example@evil.example',
    '<a href="https://bank.example@evil.example">https://bank.example@evil.example (evil.example)</a>',
  ],
])('the links of %s', async (text, expected) => {
  const { container } = await render(<p>{linkifyText(text)}</p>);
  // Attributes that are the same for every link or button are removed, which leaves `href` as the
  // one that is compared.
  const shown = html(container).replace(/ (?:target|rel|type)="[^"]*"/g, '');
  expect(shown).toBe(`<p>${expected}</p>`);
});

// Each unit opens a mark that is not closed, or repeats a character that the searches have to
// consider. If every start led to a search through the rest of the text, the time would grow with
// the square of the length.
test.each([
  ...[
    '_',
    '_a',
    '_a=',
    '*a',
    '*a=',
    '*1',
    '!',
    '~a',
    '~a=',
    '`a',
    '[a](',
    '>',
    '|a|b|\n',
    '<a b=',
    '||a',
    '- a\n',
  ],
  ...['1', '۱', 'و ', '\u200c', 'بِ', 'https://a.b/ '],
])('a hundred thousand characters of %j are read at once', (unit) => {
  // `repeat` drops the fraction: a unit of 3 characters is repeated 33,333 times.
  const text = unit.repeat(100_000 / unit.length);
  const begin = performance.now();
  parseMarkdown(text, false);
  linkifyText(`${text} 1`);
  hiddenSite(text, 'https://a.example');
  // An idle machine takes a tenth of this. It took many times as long while each mark was looked for to the end.
  expect(performance.now() - begin).toBeLessThan(3000);
});

test('a long laugh in Persian is drawn at once', async () => {
  const reader = await show({ content: 'خ'.repeat(60_000) });
  reader.style.width = '400px';
  const begin = performance.now();
  // Reading `offsetHeight` makes the browser lay out the text at once, so the time measured
  // includes it. The narrow width forces one unbroken word of 60,000 letters onto many lines.
  expect(reader.offsetHeight).toBeGreaterThan(1000);
  expect(performance.now() - begin).toBeLessThan(3000);
});

// Missing cells of a short row are filled up, so 100 columns over 2,000 lines would mean 200,000
// cells from a small text. Such a text must stay without a table. An ordinary one is still filled:
// 3 rows of two written cells under 8 columns give 24, and the wide text after it adds none.
test('a wide head above thousands of short lines is no table', async () => {
  const cells = (count: number, cell: string) => `${cell.repeat(count)}|\n`;
  const content = `${cells(100, '|a')}${cells(100, '|-')}${'b\n'.repeat(2000)}`;
  expect((await show({ content })).querySelector('table')).toBeNull();
  const table = `${cells(8, '|a')}${cells(8, '|-')}${'|b|c|\n'.repeat(3)}\n${content}`;
  expect((await show({ content: table })).querySelectorAll('td')).toHaveLength(24);
});

test('a mention opens its conversation', async () => {
  const opened = vi.fn();
  const stop = onPageEvent('osmire:open-mention', opened);
  const screen = await render(<MarkdownReader content="**@mina** hello" />);
  await screen.getByRole('button', { name: '@mina' }).click();
  // Stops listening before the check, so that a failed expectation does not leave the listener
  // behind for other tests.
  stop();
  // The handle is sent without its "@", and the mention is found although it stands inside bold
  // text.
  expect(opened).toHaveBeenCalledWith({ handle: 'mina' });
});
