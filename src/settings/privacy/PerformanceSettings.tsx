/*
 * Settings for visual effects, sounds and the automatic loading of media. Each switch shows a
 * value from the theme, performance or sound store and hands a change straight to its setter, so
 * there is no form state and no save button. The two presets are applied by imported functions,
 * and the switches follow as far as those change the stores.
 */
import { usePerfStore } from '@/appearance/perfStore';
import { applyFullEffectsPreset, applyLowPowerPreset } from '@/appearance/presets';
import { setSoundsEnabled, useSoundStore } from '@/appearance/sounds';
import { useThemeStore } from '@/appearance/themeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';
import { AiIcon, BatteryIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';

function chooseBestQuality(): void {
  applyFullEffectsPreset();
  toast.success('Best quality enabled');
}

/**
 * The toast spells out what the preset turns off. That text is not derived from
 * applyLowPowerPreset, so a change to the preset has to be repeated here by hand.
 */
function choosePowerSaver(): void {
  applyLowPowerPreset();
  toast.success('Power saver enabled', 'Liquid color, motion, sounds and media autoload are off.');
}

export function PerformanceSettings() {
  // Called for its effect alone. translate is a plain function and cannot make the component
  // render again when the language changes; a hook can.
  useLanguage();
  // Without a selector the component takes the whole store, values and setters together.
  const { aurora, setAurora } = useThemeStore();
  const { motion, setMotion, mediaAutoload, setMediaAutoload } = usePerfStore();
  // Selects the flag alone, so other changes in the sound store do not render this page again. Its
  // setter is a function of the sounds module instead of a member taken from the store.
  const hasSounds = useSoundStore(({ enabled }) => enabled);
  return (
    <>
      <SettingsSection
        title={translate('Quick presets')}
        description={translate('One tap to rebalance the whole app.')}
      >
        <div className="flex flex-wrap gap-2">
          <Button variant="secondary" leftIcon={<AiIcon />} onClick={chooseBestQuality}>
            {translate('Best quality')}
          </Button>
          <Button variant="secondary" leftIcon={<BatteryIcon />} onClick={choosePowerSaver}>
            {translate('Power saver')}
          </Button>
        </div>
      </SettingsSection>
      <SettingsSection
        title={translate('Rendering')}
        description={translate('Tune visual effects for this device.')}
      >
        <Switch
          label={translate('Liquid color')}
          description={translate('The optimized liquid mesh behind the app.')}
          checked={aurora}
          onChange={setAurora}
        />
        <Switch
          label={translate('Animations')}
          description={translate('All transitions and motion effects.')}
          checked={motion}
          onChange={setMotion}
        />
      </SettingsSection>
      <SettingsSection
        title={translate('Data & media')}
        description={translate('Control what loads automatically.')}
      >
        <Switch
          label={translate('Auto-load media')}
          description={translate(
            'When off, cached attachments still open instantly; new media waits for a tap.',
          )}
          checked={mediaAutoload}
          onChange={setMediaAutoload}
        />
        <Switch
          label={translate('Interface sounds')}
          description={translate('Synthesized send/receive ticks.')}
          checked={hasSounds}
          onChange={setSoundsEnabled}
        />
      </SettingsSection>
      <p className="set-detail px-4">
        {translate('Changes apply instantly and persist on this device.')}
      </p>
    </>
  );
}
