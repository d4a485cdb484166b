import type { Token, Tokens } from 'marked';
import { createElement, type ReactNode } from 'react';
import { textDirection } from '@/lib/texts';
import { CodeBlock } from './CodeBlock';
import { CollapsibleBlockquote } from './CollapsibleBlockquote';
import { InlineTokens } from './InlineTokens';
import type { ReadToken } from './parseMarkdown';
import { TaskListItem } from './TaskListItem';

function Paragraph({
  token,
  dir,
  end,
}: {
  token: { text?: string; tokens?: Token[] };
  dir: 'auto' | undefined;
  end: ReactNode;
}) {
  return (
    <p dir={dir}>
      {token.tokens ? <InlineTokens tokens={token.tokens} /> : token.text}
      {end}
    </p>
  );
}

function MarkdownTable({ token }: { token: Tokens.Table }) {
  const cell = ({ tokens, align }: Tokens.TableCell, tag: 'th' | 'td', index: number) =>
    createElement(
      tag,
      { key: index, 'data-align': align === 'left' ? undefined : align },
      <InlineTokens tokens={tokens} />,
    );
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll what has the focus
    <div className="markdown-table" tabIndex={0}>
      <table dir="auto">
        <thead>
          <tr>{token.header.map((head, index) => cell(head, 'th', index))}</tr>
        </thead>
        <tbody>
          {token.rows.map((row, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a text have no other name
            <tr key={index}>{row.map((data, column) => cell(data, 'td', column))}</tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

/** As they were written. A list of nothing but "1." wants to be counted, and one from 0 begins at 1. */
function writtenNumbers({ ordered, items }: Tokens.List): number[] | null {
  if (!ordered) return null;
  const numbers = items.map(({ raw }) => Number.parseInt(raw, 10));
  const isCounted = numbers[0] === 0 || numbers.every((number) => number === 1);
  return isCounted || numbers.some(Number.isNaN) ? null : numbers;
}

function ListItem({ item, number }: { item: Tokens.ListItem; number: number | undefined }) {
  const children = <BlockTokens tokens={item.tokens as ReadToken[]} isNested />;
  return item.task ? (
    <TaskListItem isChecked={item.checked === true}>{children}</TaskListItem>
  ) : (
    <li value={number}>{children}</li>
  );
}

function List({ token, dir }: { token: Tokens.List; dir: 'auto' | undefined }) {
  const numbers = writtenNumbers(token);
  const items = token.items.map((item, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the items of a text have no other name
    <ListItem key={index} item={item} number={numbers?.[index]} />
  ));
  return token.ordered ? (
    <ol dir={dir} start={Number(token.start) || 1}>
      {items}
    </ol>
  ) : (
    <ul dir={dir}>{items}</ul>
  );
}

function BlockToken({
  token,
  isNested,
  end,
}: {
  token: ReadToken;
  isNested: boolean;
  end: ReactNode;
}): ReactNode {
  // The browser takes the direction from the words within, but not from those of an element with a `dir` of its own.
  const dir = isNested ? undefined : 'auto';
  switch (token.type) {
    case 'heading':
      return createElement(`h${token.depth}`, null, <InlineTokens tokens={token.tokens} />);
    case 'table':
      return <MarkdownTable token={token} />;
    case 'code':
      return <CodeBlock code={token.text} language={token.lang} />;
    case 'blockquote':
      return (
        <CollapsibleBlockquote
          dir={dir}
          blocks={token.tokens.filter(({ type }) => type !== 'space').length}
        >
          <BlockTokens tokens={token.tokens as ReadToken[]} isNested />
        </CollapsibleBlockquote>
      );
    case 'list':
      return <List token={token} dir={dir} />;
    case 'hr':
      return <hr />;
    case 'space':
    case 'def':
    case 'checkbox':
      return null;
    default:
      return <Paragraph token={token as Tokens.Generic} dir={dir} end={end} />;
  }
}

type Title = Tokens.Heading | Tokens.Paragraph;

const isTitle = (token: ReadToken): token is Title =>
  token.type === 'heading' ||
  (token.type === 'paragraph' && token.tokens.length === 1 && token.tokens[0]?.type === 'strong');

/** A title over a list stands at its edge: names are often written in another script than what is said of them. */
function ListTitle({ title, list }: { title: Title; list: Tokens.List }) {
  // Without the "[x]" of a task.
  const words = list.items.map(({ text }) => text).join(' ');
  return createElement(
    title.type === 'heading' ? `h${title.depth}` : 'p',
    { dir: textDirection(words) ?? 'ltr', className: 'markdown-list-title' },
    <bdi>
      <InlineTokens tokens={title.tokens} />
    </bdi>,
  );
}

const isParagraph = ({ type }: ReadToken) => type === 'paragraph' || type === 'text';

export function BlockTokens({
  tokens,
  isNested = false,
  end,
}: {
  tokens: readonly ReadToken[];
  isNested?: boolean;
  /** Stands on the last line when that is one of a paragraph, and below otherwise. */
  end?: ReactNode;
}) {
  const last = tokens.findLast(({ type }) => type !== 'space' && type !== 'def');
  const endsInside = end !== undefined && last !== undefined && isParagraph(last);
  return (
    <>
      {tokens.map((token, index) => {
        const next = tokens[index + (tokens[index + 1]?.type === 'space' ? 2 : 1)];
        return !isNested && next?.type === 'list' && isTitle(token) ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text have no other name
          <ListTitle key={index} title={token} list={next} />
        ) : (
          <BlockToken
            // biome-ignore lint/suspicious/noArrayIndexKey: as above
            key={index}
            token={token}
            isNested={isNested}
            end={endsInside && token === last ? end : null}
          />
        );
      })}
      {!endsInside && end}
    </>
  );
}
