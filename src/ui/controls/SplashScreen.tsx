/*
 * Fills the window with the logo, a spinner and one line of text while the app is not ready to
 * show more.
 */
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { Logo } from './Logo';
import { Spinner } from './Spinner';

/**
 * Stays untranslated here; `translate` runs at each render, so a change of language reaches it.
 */
const securing = text('Securing your session…');

export function SplashScreen({ label = securing }: { label?: string }) {
  useLanguage();
  return (
    <main className="app-viewport flex flex-col items-center justify-center gap-7">
      <span className="grid rounded-2xl shadow-[0_0_72px_10px_hsl(var(--accent)/0.35)]">
        <Logo size={48} withWordmark={false} />
      </span>
      <p className="flex items-center gap-2.5 text-muted text-sm">
        <Spinner size={16} />
        {translate(label)}
      </p>
    </main>
  );
}
