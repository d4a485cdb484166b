import './messageText.css';
import type { ReactNode } from 'react';
import { cutText, withGaps } from '@/lib/texts';
import { isArticleText } from '@/tools/articles/articleText';
import { isMarkdownText } from '@/tools/markdown/isMarkdownText';
import { LazyMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { ArticleCard, type ArticleCardProps } from './ArticleCard';
import { renderInlineMarkdown } from './renderInlineMarkdown';

/** Much more than the field takes. Only somebody who wants to stop the pages of others sends so much. */
const LONGEST_TEXT = 20_000;

interface MessageTextProps extends ArticleCardProps {
  /** The time: it stands on the last line of the text where there is room. */
  end?: ReactNode;
}

/** The words of a message: an article, formatted or plain. */
export function MessageText({ end, ...article }: MessageTextProps) {
  const { content } = article;
  if (isArticleText(content)) {
    return (
      <>
        <ArticleCard {...article} />
        {end}
      </>
    );
  }
  const words = cutText(content, LONGEST_TEXT);
  if (isMarkdownText(words)) {
    return <LazyMarkdownReader isBubble allowRemoteImages={false} content={words} end={end} />;
  }
  return (
    <div dir="auto" className="message-text">
      {renderInlineMarkdown(withGaps(words))}
      {end}
    </div>
  );
}
