import { useEffect } from 'react';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { closeArticle, useArticleReaderStore } from './articleReaderStore';

const ArticleReader = lazyPart(async () => ({
  default: (await import('./ArticleReader')).ArticleReader,
}));

/** Shows the article that was opened from a card. Stands once in a screen that shows messages. */
export function ArticleReaderLayer() {
  const { article, isOpen } = useArticleReaderStore();
  useEffect(() => closeArticle, []);
  return article && <ArticleReader {...article} open={isOpen} onClose={closeArticle} />;
}
