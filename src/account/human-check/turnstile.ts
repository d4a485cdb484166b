/*
 * Describes the part of Turnstile's browser API used here and loads its script on demand.
 * loadTurnstile returns the global object that the script sets, at once if it is already there.
 */
import { translate } from '@/i18n/translate';
import { loadScript } from '@/lib/loadScript';

export type HumanCheckAction = 'login' | 'signup';

interface TurnstileOptions {
  sitekey: string;
  action: HumanCheckAction;
  callback: (token: string) => void;
  'expired-callback': () => void;
  'error-callback': () => void;
  theme: 'auto';
  size?: 'flexible';
}

export interface Turnstile {
  /**
   * Returns the id of the widget, which reset and remove take.
   */
  render: (container: HTMLElement, options: TurnstileOptions) => string;
  reset: (widget: string) => void;
  remove: (widget: string) => void;
}

declare global {
  interface Window {
    turnstile?: Turnstile;
  }
}

/**
 * With explicit rendering the script draws nothing until render is called.
 */
export const turnstileScript =
  'https://challenges.cloudflare.com/turnstile/v0/api.js?render=explicit';

class TurnstileError extends Error {
  override readonly name = 'TurnstileError';
  readonly code = 'TURNSTILE_NOT_LOADED';
}

export async function loadTurnstile(): Promise<Turnstile> {
  if (window.turnstile === undefined) {
    // A failed load is swallowed because the check below covers it, together with a script that
    // loaded but set no global.
    await loadScript(turnstileScript, 'cf-turnstile-script').catch(() => undefined);
  }
  if (window.turnstile === undefined) {
    throw new TurnstileError(translate('Turnstile failed to load'));
  }
  return window.turnstile;
}
