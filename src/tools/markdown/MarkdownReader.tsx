import './markdown.css';
import { type ReactNode, useMemo } from 'react';
import { useLanguage } from '@/i18n/translate';
import { withGaps } from '@/lib/texts';
import { classNames } from '@/ui/classNames';
import { BlockTokens } from './BlockTokens';
import { parseMarkdown } from './parseMarkdown';
import { type ReaderSettings, ReaderSettingsContext, type RenderLink } from './readerSettings';

export interface MarkdownReaderProps {
  content?: string | null | undefined;
  className?: string | undefined;
  /** Takes width, size and colour of the message bubble around it. */
  isBubble?: boolean;
  /** Single line breaks join lines, task boxes are read-only, and spoilers and highlights stay text. */
  document?: boolean;
  /** Makes links to messages of the conversation buttons. */
  onSourceClick?: ((messageId: number) => void) | undefined;
  /** The messages that the text may lead to; links to others are only words. Without it, all of them. */
  sourceIds?: ReadonlySet<number> | undefined;
  /** The same function each time, or the whole text is drawn anew. */
  renderLink?: RenderLink | undefined;
  /** Off, a picture is a link: loading it would tell its server who reads, and when. */
  allowRemoteImages?: boolean;
  /** What follows the last word, such as the time of a message. */
  end?: ReactNode;
}

/** Markdown as elements of the page. HTML in it stays text. */
export function MarkdownReader({
  content,
  className,
  isBubble = false,
  document: isDocument = false,
  onSourceClick,
  sourceIds,
  renderLink,
  allowRemoteImages = true,
  end,
}: MarkdownReaderProps) {
  useLanguage();
  const words = useMemo(() => withGaps(content ?? ''), [content]);
  const tokens = useMemo(
    () => (words ? parseMarkdown(words, isDocument) : null),
    [words, isDocument],
  );
  const settings = useMemo<ReaderSettings>(
    () => ({ isDocument, allowRemoteImages, onSourceClick, sourceIds, renderLink }),
    [isDocument, allowRemoteImages, onSourceClick, sourceIds, renderLink],
  );
  if (!words) return null;
  return (
    <ReaderSettingsContext value={settings}>
      <div
        className={classNames(
          'markdown-reader',
          isBubble && 'markdown-bubble',
          isDocument && 'markdown-document',
          className,
        )}
      >
        {tokens ? (
          <BlockTokens tokens={tokens} end={end} />
        ) : (
          <p dir="auto" className="whitespace-pre-wrap">
            {words}
            {end}
          </p>
        )}
      </div>
    </ReaderSettingsContext>
  );
}
