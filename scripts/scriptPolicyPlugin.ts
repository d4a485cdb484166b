import { createHash } from 'node:crypto';
import type { Plugin, ResolvedConfig } from 'vite';

/** Whose scripts the app loads: those of the human check and of Google's sign-in. */
const services = ['https://challenges.cloudflare.com', 'https://accounts.google.com'];

const INLINE_SCRIPT = /<script>([\s\S]*?)<\/script>/g;

/**
 * Lets pages run the scripts of the release and of its services, and no others. A file that somebody has sent,
 * opened as a page, would otherwise run its own with access to the keys of the account.
 */
export function scriptPolicy(): Plugin {
  let config: ResolvedConfig;
  return {
    name: 'osmire-script-policy',
    apply: 'build',
    configResolved: (resolved) => {
      config = resolved;
    },
    transformIndexHtml: {
      order: 'post',
      handler(html) {
        const inline = [...html.matchAll(INLINE_SCRIPT)].map(
          ([, script = '']) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`,
        );
        const telegramScript = String(config.env.VITE_TELEGRAM_SCRIPT ?? '');
        const elsewhere = URL.canParse(telegramScript) ? [new URL(telegramScript).origin] : [];
        const sources = ["'self'", ...inline, ...services, ...elsewhere].join(' ');
        const content = `script-src ${sources}; object-src 'none'; base-uri 'self'`;
        // In front: it holds only for what follows it.
        const attrs = { 'http-equiv': 'Content-Security-Policy', content };
        return [{ tag: 'meta', attrs, injectTo: 'head-prepend' }];
      },
    },
  };
}
