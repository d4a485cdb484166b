import './messageText.css';
import type { ReactNode } from 'react';
import { isArticleText } from '@/tools/articles/articleText';
import { isMarkdownText } from '@/tools/markdown/isMarkdownText';
import { LazyMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { ArticleCard, type ArticleCardProps } from './ArticleCard';
import { renderInlineMarkdown } from './renderInlineMarkdown';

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
  if (isMarkdownText(content)) {
    return <LazyMarkdownReader isBubble allowRemoteImages={false} content={content} end={end} />;
  }
  return (
    <div dir="auto" className="message-text">
      {renderInlineMarkdown(content)}
      {end}
    </div>
  );
}
