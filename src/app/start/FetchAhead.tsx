import { useEffect } from 'react';
import { authedShell, chatLayout, conversationScreen, registerPage } from '@/app/shell/lazyScreens';
import { loadPersian } from '@/i18n/translate';
import { registerServiceWorker } from './serviceWorker';

function fetchAhead(): void {
  authedShell.preload();
  chatLayout.preload();
  conversationScreen.preload();
  registerPage.preload();
  // Nobody who switches to Persian should see English in between.
  loadPersian().catch(() => undefined);
  import('@/crypto/identity/keyService').catch(() => undefined);
  import('@/app/shell/SignedInParts').catch(() => undefined);
  if (import.meta.env.PROD) void registerServiceWorker();
}

/**
 * Brings what comes next for most people before they ask for it. Stands beside the first screen, whose
 * own code it must not hold up: React runs the effect when that screen is there.
 */
export function FetchAhead(): null {
  useEffect(() => {
    if ('requestIdleCallback' in window) requestIdleCallback(fetchAhead);
    else setTimeout(fetchAhead, 2000);
  }, []);
  return null;
}
