/*
 * Shows a waiting pane in place of the settings, with two switches that already work: the language
 * and the light or dark appearance. Each button names what a press leads to, not what is set now.
 * The choices live in the language and theme modules, so the pane keeps no state of its own.
 */
import { resolveThemeMode } from '@/appearance/applyTheme';
import { useThemeStore } from '@/appearance/themeStore';
import { text } from '@/i18n/text';
import { setLanguage, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { LanguageIcon, MoonIcon, SettingsIcon, SunIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { ComingPane } from './ComingPane';

/** Has what nobody can wait for until there are settings. */
export function SettingsPlace() {
  const language = useLanguage();
  const { mode, setMode } = useThemeStore();
  // Resolved first, so that the button turns round the appearance in effect; a press then stores a
  // plain 'light' or 'dark'.
  const isDark = resolveThemeMode(mode) === 'dark';

  function switchLanguage() {
    // Whatever is not 'fa' switches to 'fa'.
    const isSaved = setLanguage(language === 'fa' ? 'en' : 'fa');
    if (!isSaved) toast.error('The language could not be saved on this device.');
  }
  return (
    <ComingPane Icon={SettingsIcon} title={text('Settings are on their way')}>
      <div className="flex flex-wrap justify-center gap-2 p-4">
        <Button variant="secondary" leftIcon={<LanguageIcon />} onClick={switchLanguage}>
          {/* A language is named in itself, for those who read no other. */}
          {language === 'fa' ? 'English' : 'فارسی'}
        </Button>
        <Button
          variant="secondary"
          leftIcon={isDark ? <SunIcon /> : <MoonIcon />}
          onClick={() => setMode(isDark ? 'light' : 'dark')}
        >
          {isDark ? translate('Light appearance') : translate('Dark appearance')}
        </Button>
      </div>
    </ComingPane>
  );
}
