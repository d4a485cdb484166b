import { translate, useLanguage } from '@/i18n/translate';

/** Stands between the ways in that need no typing and the form. */
export function OrDivider() {
  useLanguage();
  return (
    <div className="flex items-center gap-3 text-faint text-sm">
      <span className="h-px flex-1 bg-border" />
      {translate('or')}
      <span className="h-px flex-1 bg-border" />
    </div>
  );
}
