/*
 * Splits a text into marked and plain pieces in one pass from left to right. Each match becomes an
 * element of its own, and the text between matches goes to the linkifier, so links are not looked
 * for inside marks.
 */
import './messageText.css';
import type { ReactNode } from 'react';
import { INLINE_MARKDOWN_PATTERN } from '@/tools/markdown/isMarkdownText';
import { linkifyText } from '@/tools/markdown/linkify';
import { SpoilerText } from './SpoilerText';

function renderMark(match: RegExpExecArray): ReactNode {
  const [, bold, italic, code, spoiler] = match;
  const key = match.index;
  if (bold) return <strong key={key}>{bold}</strong>;
  if (italic) return <em key={key}>{italic}</em>;
  if (code) {
    return (
      <code key={key} dir="ltr">
        {code}
      </code>
    );
  }
  return <SpoilerText key={key} text={spoiler ?? ''} />;
}

/** Plain text and captions with their bold, italic, code and spoilers; links and mentions in what is left. */
export function renderInlineMarkdown(text: string): ReactNode {
  if (!/[*`|]/.test(text)) return linkifyText(text);
  const pieces: ReactNode[] = [];
  let done = 0;
  const addPlain = (end: number) => {
    if (end > done) pieces.push(<span key={`t${done}`}>{linkifyText(text.slice(done, end))}</span>);
  };
  for (const match of text.matchAll(INLINE_MARKDOWN_PATTERN)) {
    addPlain(match.index);
    pieces.push(renderMark(match));
    done = match.index + match[0].length;
  }
  // Still zero only if nothing matched, as with the lone star in "a * b"; the text then needs no
  // wrapping spans.
  if (done === 0) return linkifyText(text);
  addPlain(text.length);
  return pieces;
}
