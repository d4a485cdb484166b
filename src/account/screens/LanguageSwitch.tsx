import { setLanguage, useLanguage } from '@/i18n/translate';
import { LanguageIcon } from '@/ui/icons';
import { quietLink } from './entranceStyles';

/** Names the other language in itself: whoever needs it may not read the one on the screen. */
export function LanguageSwitch() {
  const other = useLanguage() === 'fa' ? 'en' : 'fa';
  return (
    <button
      type="button"
      lang={other}
      className={`${quietLink} text-sm`}
      onClick={() => setLanguage(other)}
    >
      <LanguageIcon size={16} />
      {other === 'fa' ? 'فارسی' : 'English'}
    </button>
  );
}
