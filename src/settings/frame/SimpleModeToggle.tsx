import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';

export function SimpleModeToggle() {
  useLanguage();
  const { enabled, setEnabled } = useEasyModeStore();
  return (
    <SettingsSection title={translate('Simple Mode')}>
      <Switch
        label={enabled ? translate('Simple Mode is on') : translate('Simple Mode is off')}
        ariaLabel={translate('Use Simple Mode')}
        checked={enabled}
        onChange={setEnabled}
      />
    </SettingsSection>
  );
}
