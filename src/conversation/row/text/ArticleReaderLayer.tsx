import { useEffect } from 'react';
import { ArticleReader } from './ArticleReader';
import { closeArticle, useArticleReaderStore } from './articleReaderStore';

/** Shows the article that was opened from a card. Stands once in a screen that shows messages. */
export function ArticleReaderLayer() {
  const { article, isOpen } = useArticleReaderStore();
  useEffect(() => closeArticle, []);
  return article && <ArticleReader {...article} open={isOpen} onClose={closeArticle} />;
}
