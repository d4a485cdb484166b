/*
 * Shows the signed-in person's avatar as a button that opens a small menu for language, appearance
 * and signing out. Language and theme are changed right here through their own modules, while
 * signing out is handed to the caller. Each label names what a choice leads to, not what is set
 * now.
 */
import { resolveThemeMode } from '@/appearance/applyTheme';
import { useThemeStore } from '@/appearance/themeStore';
import { setLanguage, translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { Avatar } from '@/ui/controls/Avatar';
import { displayNameOf } from '@/ui/format';
import { LanguageIcon, MoonIcon, SignOutIcon, SunIcon } from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import { toast } from '@/ui/overlays/toast';

/** Stands in for the settings until there are some. */
export function AccountMenu({ onSignOut }: { onSignOut: () => void }) {
  const language = useLanguage();
  const user = useAuthStore((state) => state.user);
  const { mode, setMode } = useThemeStore();
  // The stored mode is resolved to the look in effect first, so the entry offers the opposite of
  // what is on the screen.
  const isDark = resolveThemeMode(mode) === 'dark';

  function switchLanguage() {
    // Toggles between two languages: 'fa' leads to 'en', and anything else to 'fa'. The result
    // tells whether the choice could be stored.
    const isSaved = setLanguage(language === 'fa' ? 'en' : 'fa');
    if (!isSaved) toast.error('The language could not be saved on this device.');
  }

  return (
    <DropdownMenu
      align="end"
      trigger={({ ref, toggle, triggerProps }) => (
        <button
          {...triggerProps}
          ref={ref}
          type="button"
          aria-label={translate('Your account')}
          className="rounded-full p-1"
          onClick={toggle}
        >
          <Avatar src={user?.avatarUrl} name={user && displayNameOf(user)} size={38} />
        </button>
      )}
      items={[
        {
          // A language is named in itself, for those who read no other.
          label: language === 'fa' ? 'English' : 'فارسی',
          icon: <LanguageIcon />,
          onSelect: switchLanguage,
        },
        {
          label: isDark ? translate('Light appearance') : translate('Dark appearance'),
          icon: isDark ? <SunIcon /> : <MoonIcon />,
          // Picking an entry stores an explicit 'light' or 'dark' in place of whatever mode was
          // set before.
          onSelect: () => setMode(isDark ? 'light' : 'dark'),
        },
        'separator',
        {
          label: translate('Sign out'),
          icon: <SignOutIcon />,
          danger: true,
          onSelect: onSignOut,
        },
      ]}
    />
  );
}
