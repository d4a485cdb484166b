import { create } from 'zustand';
import { whenAccountLeaves } from '@/session/accounts';

export interface ShownArticle {
  content: string;
  senderName?: string | undefined;
  date?: string | undefined;
}

interface ArticleReaderState {
  /** What the reader showed last stays for its way out. */
  article: ShownArticle | null;
  isOpen: boolean;
}

/**
 * The reader is not part of the row that opens it: a row leaves the page while messages arrive, and would take
 * the article away from whoever is reading.
 */
export const useArticleReaderStore = create<ArticleReaderState>()(() => ({
  article: null,
  isOpen: false,
}));

export const openArticle = (article: ShownArticle) =>
  useArticleReaderStore.setState({ article, isOpen: true });

export const closeArticle = () => useArticleReaderStore.setState({ isOpen: false });

whenAccountLeaves(() => useArticleReaderStore.setState({ article: null, isOpen: false }));
