/*
 * Shows one switch whose position and label both come from the easy mode store; a flip goes to
 * `switchSimpleMode`, and nothing is kept here, so the switch follows the store.
 */
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';
import { switchSimpleMode } from '@/ui/simpleMode';

export function SimpleModeToggle() {
  useLanguage();
  const enabled = useEasyModeStore((state) => state.enabled);
  return (
    <SettingsSection title={translate('Simple Mode')}>
      <Switch
        label={enabled ? translate('Simple Mode is on') : translate('Simple Mode is off')}
        ariaLabel={translate('Use Simple Mode')}
        checked={enabled}
        onChange={switchSimpleMode}
      />
    </SettingsSection>
  );
}
