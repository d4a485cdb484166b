/*
 * Shows a static page in place of the app when the boot finds itself in Telegram's web frame. It
 * is rendered straight into the root, without the app's providers or router, so it can rely on
 * neither, and the way out is a plain anchor. That anchor opens a new tab, outside the frame.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { Logo } from '@/ui/controls/Logo';

/** All that Telegram's web client gets to see. */
export function TelegramWebFrameNotice() {
  // The result is not needed; the call renders the texts anew when the language changes.
  useLanguage();
  return (
    <main className="app-viewport grid justify-items-center overflow-y-auto px-6 py-8">
      <div className="m-auto grid max-w-[26rem] justify-items-center text-balance text-center">
        <span className="grid rounded-2xl shadow-[0_0_72px_10px_hsl(var(--accent)/0.35)]">
          <Logo size={48} withWordmark={false} />
        </span>
        <h1 className="mt-9 font-bold text-2xl tracking-tight">
          {translate('Open Osmire in your browser')}
        </h1>
        <p className="mt-3 text-pretty text-muted">
          {translate(
            "Telegram Web runs mini apps inside a frame, and Osmire's session is deliberately locked to its own site — it will not travel into another page's frame. The Telegram apps for Android, iOS and desktop open Osmire in full, end inside Telegram.",
          )}
        </p>
        <a
          href="/chat"
          target="_blank"
          rel="noopener noreferrer"
          className="button button-primary button-lg mt-7 w-full"
        >
          {translate('Open Osmire')}
        </a>
        <p className="mt-4 text-faint text-sm">
          {translate(
            'Your keys and messages never leave your device — which is exactly why this frame cannot borrow them.',
          )}
        </p>
      </div>
    </main>
  );
}
