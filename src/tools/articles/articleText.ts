import { translate } from '@/i18n/translate';

const LONGEST_HEADLINE = 100;

/** A message that begins with a title and goes on is an article: nothing else marks one. */
export function isArticleText(text: string): boolean {
  const article = text.trim();
  return (
    article.startsWith('# ') && (article.length > LONGEST_HEADLINE || article.includes('\n\n'))
  );
}

export function splitArticle(text: string): { title: string; body: string } {
  const article = text.trim();
  if (!article.startsWith('# ')) return { title: translate('Article'), body: article };
  const [headline = '', ...lines] = article.split('\n');
  return {
    title: headline.slice(1).trim() || translate('Article'),
    body: lines.join('\n').trim(),
  };
}
