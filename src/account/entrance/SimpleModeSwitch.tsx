import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { SimpleModeIcon } from '@/ui/icons';
import { quietLink } from './entranceStyles';

export function SimpleModeSwitch() {
  useLanguage();
  const { enabled, toggle } = useEasyModeStore();
  return (
    <button type="button" aria-pressed={enabled} className={quietLink} onClick={toggle}>
      <SimpleModeIcon size={16} />
      {enabled ? translate('Turn off Simple Mode') : translate('Turn on Simple Mode')}
    </button>
  );
}
