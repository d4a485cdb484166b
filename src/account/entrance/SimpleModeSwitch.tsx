/*
 * Draws a button whose label and pressed state follow the Simple Mode store; a press goes to
 * switchSimpleMode, and the button keeps no state of its own.
 */
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { SimpleModeIcon } from '@/ui/icons';
import { switchSimpleMode } from '@/ui/simpleMode';
import { quietLink } from './entranceStyles';

export function SimpleModeSwitch() {
  useLanguage();
  const enabled = useEasyModeStore((state) => state.enabled);
  return (
    <button type="button" aria-pressed={enabled} className={quietLink} onClick={switchSimpleMode}>
      <SimpleModeIcon size={16} />
      {enabled ? translate('Turn off Simple Mode') : translate('Turn on Simple Mode')}
    </button>
  );
}
