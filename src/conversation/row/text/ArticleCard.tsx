/*
 * Shows a long message as a single button with its title, reading time and an excerpt. Title and
 * excerpt come from the split text, while the minutes are reckoned from the whole. A click hands
 * the undivided content, with the sender's name and the date, to the reader's store.
 */
import './messageText.css';
import { translate } from '@/i18n/translate';
import { splitArticle } from '@/tools/articles/articleText';
import { classNames } from '@/ui/classNames';
import { BookIcon, ClockIcon, ForwardArrowIcon } from '@/ui/icons';
import { openArticle, type ShownArticle } from './articleReaderStore';
import { articleExcerpt, readingMinutes } from './describeArticle';

export interface ArticleCardProps extends ShownArticle {
  isOwn: boolean;
}

/** A long text at a glance: what it is about, how long it takes, and the way into the reader. */
export function ArticleCard({ content, senderName, date, isOwn }: ArticleCardProps) {
  const { title, body } = splitArticle(content);
  // When this comes back empty, the card leaves the excerpt's element out.
  const excerpt = articleExcerpt(body);
  return (
    <button
      type="button"
      className={classNames('article-card', isOwn && 'article-card-own')}
      onClick={(event) => {
        // Keeps the click from the handlers of elements around the card, which would otherwise
        // react to the same click that opens the reader.
        event.stopPropagation();
        openArticle({ content, senderName, date });
      }}
    >
      <span className="article-card-top">
        <span>
          <BookIcon size={14} />
          {translate('ARTICLE')}
        </span>
        <span>
          <ClockIcon size={14} />
          {translate('{0} MIN', [readingMinutes(content)])}
        </span>
      </span>
      <b dir="auto">{title}</b>
      {excerpt && (
        <span dir="auto" className="article-card-excerpt">
          {excerpt}
        </span>
      )}
      <span className="article-card-foot">
        <bdi>{senderName || translate('Open the reading room')}</bdi>
        <span className="article-card-open">
          {translate('Read article')}
          <ForwardArrowIcon size={15} />
        </span>
      </span>
    </button>
  );
}
