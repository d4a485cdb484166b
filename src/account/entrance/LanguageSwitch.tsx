import { setLanguage, useLanguage } from '@/i18n/translate';
import { LanguageIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { quietLink } from './entranceStyles';

/** Names the other language in itself: whoever needs it may not read the one on the screen. */
export function LanguageSwitch() {
  const other = useLanguage() === 'fa' ? 'en' : 'fa';
  const change = () => {
    if (!setLanguage(other)) toast.error('The language could not be saved on this device.');
  };
  return (
    <button type="button" lang={other} className={`${quietLink} text-sm`} onClick={change}>
      <LanguageIcon size={16} />
      {other === 'fa' ? 'فارسی' : 'English'}
    </button>
  );
}
