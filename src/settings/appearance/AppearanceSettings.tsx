/*
 * Lays out the appearance page: a live preview beside a column that runs from complete presets to
 * single settings. The controls write straight to shared stores and there is no save step, so a
 * change made in one section shows in the others through the store. Presets come first because
 * they overwrite several of the values that the sections below them edit. The small sections here
 * translate while rendering but do not listen for the language themselves; they follow the page
 * component, which does.
 */
import './appearanceSettings.css';
import type { CSSProperties } from 'react';
import { resolveThemeMode } from '@/appearance/applyTheme';
import { type AppFont, type ThemeMode, useThemeStore } from '@/appearance/themeStore';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { Button } from '@/ui/controls/Button';
import { type Segment, SegmentedControl } from '@/ui/forms/SegmentedControl';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';
import { DisplayIcon, MoonIcon, SleepIcon, SunIcon } from '@/ui/icons';
import { AccentSettings } from './AccentSettings';
import { AppearancePreview } from './AppearancePreview';
import { BackgroundSettings } from './BackgroundSettings';
import { ChatStyleSettings } from './ChatStyleSettings';
import { SurfaceSettings } from './SurfaceSettings';
import { ThemeCodeButtons } from './ThemeCodeButtons';
import { applyThemePreset, themePresets } from './themePresets';

/**
 * Built once when the module loads, so the labels go through text() and not translate(), which
 * would fix them in the language of that moment. The keys are the stored mode values, and the
 * Segment<ThemeMode> type rejects a key that the store does not know.
 */
const themeModeOptions: readonly Segment<ThemeMode>[] = [
  { key: 'system', label: text('System'), Icon: DisplayIcon },
  { key: 'light', label: text('Light'), Icon: SunIcon },
  { key: 'dark', label: text('Dark'), Icon: MoonIcon },
  { key: 'amoled', label: text('AMOLED'), Icon: SleepIcon },
];
const fonts: readonly Segment<AppFont>[] = [
  { key: 'inter', label: text('Osmire') },
  { key: 'system', label: text('System') },
  { key: 'serif', label: text('Serif') },
  { key: 'mono', label: text('Mono') },
];

/**
 * One button for each preset. The click hands the whole preset to applyThemePreset, which writes
 * its look to the store and shows a notice. No button is marked as chosen, since the store keeps
 * the resulting values and not the preset they came from.
 */
function PresetSettings() {
  return (
    <SettingsSection
      title={translate('Theme presets')}
      description={translate('Start with a complete look, then customize every detail below.')}
    >
      <div className="theme-presets">
        {themePresets.map((preset) => {
          // The picture is read by position: ground, incoming, outgoing. The two message colours
          // travel as the custom properties --in and --out, which CSSProperties does not list,
          // hence the cast.
          const [ground, incoming, outgoing] = preset.picture;
          return (
            <button key={preset.key} type="button" onClick={() => applyThemePreset(preset)}>
              <span
                style={{ background: ground, '--in': incoming, '--out': outgoing } as CSSProperties}
              />
              {translate(preset.name)}
              <small>{translate(preset.description)}</small>
            </button>
          );
        })}
      </div>
    </SettingsSection>
  );
}

/**
 * Two stores meet here. Font and night mode belong to the theme store and travel in a theme code,
 * though a preset leaves them alone. The privacy screen belongs to the chat preferences, so
 * neither a preset nor a theme code changes it.
 */
function TypographySettings() {
  const { font, setFont, autoNight, setAutoNight } = useThemeStore();
  const { privacyScreen, setPrivacyScreen } = useChatPrefsStore();
  return (
    <SettingsSection
      title={translate('Typography & schedule')}
      description={translate('The app font and when dark mode takes over.')}
    >
      <SettingsRow label={translate('App font')}>
        <SegmentedControl
          label={translate('App font')}
          options={fonts}
          value={font}
          onChange={setFont}
        />
      </SettingsRow>
      <Switch
        label={translate('Automatic night mode')}
        description={translate(
          'Force dark theme from 19:00 to 07:00, whatever the mode above says.',
        )}
        checked={autoNight}
        onChange={setAutoNight}
      />
      <Switch
        label={translate('Privacy screen')}
        description={translate('Blur the whole app whenever the window loses focus.')}
        checked={privacyScreen}
        onChange={setPrivacyScreen}
      />
    </SettingsSection>
  );
}

export function AppearanceSettings() {
  // Called for its subscription alone: a change of language renders this page again, and with it
  // the sections that call translate() without listening themselves.
  useLanguage();
  // Without a selector this listens to the whole theme store, so a change to another theme value
  // also renders the page again. The preview gets the resolved mode, because 'system' names a
  // choice and not a look that could be drawn.
  const { mode, setMode, reset } = useThemeStore();
  return (
    <div className="look-settings">
      <AppearancePreview effective={resolveThemeMode(mode)} />
      <div>
        <PresetSettings />
        <SettingsSection
          title={translate('Mode')}
          description={translate('Choose how Osmire looks. System follows your device.')}
        >
          <SegmentedControl
            label={translate('Mode')}
            options={themeModeOptions}
            value={mode}
            onChange={setMode}
          />
        </SettingsSection>
        <AccentSettings />
        <BackgroundSettings />
        <SurfaceSettings />
        <ChatStyleSettings />
        <TypographySettings />
        <footer>
          <Button variant="ghost" onClick={reset}>
            {translate('Reset appearance to defaults')}
          </Button>
          <div>
            <ThemeCodeButtons />
          </div>
        </footer>
      </div>
    </div>
  );
}
