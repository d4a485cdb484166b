/*
 * Draws the header that stays above the signed-in screens, with the routed screen scrolling
 * beneath it. The three buttons keep their own logic: language and theme go to shared settings,
 * and signing out starts the account's logout. Components that call useLanguage without using its
 * result do so to render again when the language changes, because translate is called while they
 * render.
 */
import { Suspense, useState } from 'react';
import { Outlet } from 'react-router';
import { useAuthStore } from '@/account/authStore';
import { logout } from '@/account/logout';
import { Logo } from '@/app/Logo';
import { RouteFallback } from '@/app/RouteFallback';
import { resolveThemeMode } from '@/appearance/applyTheme';
import { useThemeStore } from '@/appearance/themeStore';
import { setLanguage, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/Button';
import { IconButton } from '@/ui/IconButton';
import { MoonIcon, SignOutIcon, SunIcon } from '@/ui/icons';
import { toast } from '@/ui/toast';

function LanguageButton() {
  const language = useLanguage();
  const next = language === 'fa' ? 'en' : 'fa';
  const switchLanguage = () => {
    // A false result means that the choice could not be saved, so the user is told.
    if (!setLanguage(next)) toast.error('The language could not be saved on this device.');
  };
  // A language is always named in itself, so that those who need it can read it.
  return (
    <Button variant="ghost" lang={next} onClick={switchLanguage}>
      {next === 'fa' ? 'فارسی' : 'English'}
    </Button>
  );
}

function ThemeButton() {
  useLanguage();
  const { mode, setMode } = useThemeStore();
  // The click stores the opposite of what is resolved here, so a mode that is neither light nor
  // dark gives way to an explicit one.
  const isDark = resolveThemeMode(mode) === 'dark';
  return (
    <IconButton
      size="lg"
      label={isDark ? translate('Switch to light') : translate('Switch to dark')}
      onClick={() => setMode(isDark ? 'light' : 'dark')}
    >
      {isDark ? <SunIcon /> : <MoonIcon />}
    </IconButton>
  );
}

function SignOutButton() {
  useLanguage();
  const [isLeaving, setLeaving] = useState(false);
  const leave = () => {
    // Set before logout starts, so the button shows at once that it is working.
    setLeaving(true);
    void logout();
  };
  return (
    <Button variant="secondary" loading={isLeaving} leftIcon={<SignOutIcon />} onClick={leave}>
      {translate('Sign out')}
    </Button>
  );
}

/** The frame around every signed-in screen. */
export function AuthedShell() {
  useLanguage();
  // An empty displayName is still shown as it is, since only null or undefined falls back to the
  // username.
  const user = useAuthStore((state) => state.user);
  return (
    <div className="app-viewport flex flex-col">
      <header className="flex items-center gap-1 px-4 py-3">
        <Logo size={36} withWordmark={false} />
        <p className="min-w-0 flex-1 truncate ps-2 font-semibold">
          {user?.displayName ?? user?.username}
        </p>
        <LanguageButton />
        <ThemeButton />
        <SignOutButton />
      </header>
      <main className="min-h-0 flex-1 overflow-y-auto">
        <Suspense fallback={<RouteFallback label={translate('Loading…')} />}>
          <Outlet />
        </Suspense>
      </main>
    </div>
  );
}
