import { translate, useLanguage } from '@/i18n/translate';

/** Without it, an empty list looks as if the search was still going on. */
export function NoResults({ query }: { query: string }) {
  useLanguage();
  return (
    <p role="status" className="py-6 text-center text-muted">
      {translate('No results for “{0}”.', [query])}
    </p>
  );
}
