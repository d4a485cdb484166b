/*
 * Runs the page on which a person completes the human check for signing up and gets a link back
 * with the token. start reads the request, fetches the site key, loads Turnstile and renders the
 * widget, in that order; from then on the widget's callbacks drive the page. They share deadline
 * with the link and the timer, and widget with the retry button. Failures end in report, which
 * withdraws the link and offers a retry.
 */
import '@/lib/olderBrowsers';
import { turnstileScript } from '@/account/human-check/turnstile';
import { humanCheckLocalOrigin, humanCheckTunnelDomains } from '@/lib/buildSettings';
import { isRecord } from '@/lib/isRecord';
import { loadScript } from '@/lib/loadScript';
import { HumanCheckError, handBackLink, isValidToken, readRequest } from './handBack';
import './page.css';

/** How long the server accepts a token, with a margin for the way back. */
const TOKEN_LIFETIME = 120_000;
/**
 * Milliseconds for the whole configuration request, reading the body included.
 */
const CONFIG_PATIENCE = 15_000;

function find<T extends HTMLElement>(id: string): T {
  return document.getElementById(id) as T;
}

const challenge = find('challenge');
const statusLine = find('status');
const returnLink = find<HTMLAnchorElement>('return');
const retryButton = find<HTMLButtonElement>('retry');

/**
 * Null until Turnstile has rendered; the retry button tells by this whether there is anything to
 * reset.
 */
let widget: string | null = null;
/**
 * The time in milliseconds at which the present token stops counting, or null while there is none.
 */
let deadline: number | null = null;

function say(message: string, isError = false): void {
  statusLine.textContent = message;
  statusLine.classList.toggle('error', isError);
}

function hideReturnLink(): void {
  returnLink.hidden = true;
  // Without its href, the hidden link no longer holds the old token.
  returnLink.removeAttribute('href');
}

function report(message: string): void {
  hideReturnLink();
  say(message, true);
  retryButton.hidden = false;
}

function invalidate(message: string): void {
  deadline = null;
  report(message);
}

/**
 * True also when there is no token, so the link leads nowhere without one.
 */
function hasExpired(): boolean {
  return deadline === null || Date.now() >= deadline;
}

const expire = () => invalidate('Verification expired. Complete a new check.');

async function fetchSiteKey(): Promise<string> {
  let config: unknown;
  try {
    const response = await fetch('/api/auth/signup-config', {
      credentials: 'omit',
      cache: 'no-store',
      signal: AbortSignal.timeout(CONFIG_PATIENCE),
    });
    // Thrown only to reach the catch below: a refusal, a timeout, a lost connection and unreadable
    // JSON give the same message.
    if (!response.ok) throw new Error(`Answered ${response.status}`);
    config = await response.json();
  } catch {
    throw new HumanCheckError(
      'Osmire could not load verification options. Try again.',
      'NO_OPTIONS',
    );
  }
  const siteKey = isRecord(config) ? config.turnstileSiteKey : null;
  if (typeof siteKey !== 'string' || siteKey === '') {
    throw new HumanCheckError(
      'Human verification is not available. Return to Osmire and try again.',
      'NOT_AVAILABLE',
    );
  }
  return siteKey;
}

async function start(): Promise<void> {
  // Comes before any request, so a page opened with a wrong query stops here. The throw becomes a
  // rejection of start and is shown by the handler at the end.
  const request = readRequest(new URLSearchParams(location.search), {
    ownOrigin: location.origin,
    tunnelDomains: humanCheckTunnelDomains,
    localOrigin: humanCheckLocalOrigin,
  });
  const siteKey = await fetchSiteKey();
  try {
    await loadScript(turnstileScript);
  } catch {
    report('Human verification could not load. Check your connection and retry.');
    return;
  }
  const { turnstile } = window;
  if (turnstile === undefined) {
    report('Human verification could not load. Try again.');
    return;
  }
  try {
    widget = turnstile.render(challenge, {
      sitekey: siteKey,
      action: 'signup',
      size: 'flexible',
      theme: 'auto',
      callback: (token) => {
        if (!isValidToken(token)) {
          invalidate('Verification did not return a valid result. Try again.');
          return;
        }
        returnLink.href = handBackLink(request, token);
        returnLink.hidden = false;
        retryButton.hidden = true;
        say('Verified. Return to Osmire to finish account creation.');
        // A token received at 12:00:00 serves until 12:02:00, by the clock of this device.
        deadline = Date.now() + TOKEN_LIFETIME;
      },
      'expired-callback': expire,
      'error-callback': () => invalidate('Human verification failed. Try again.'),
    });
  } catch {
    report('Human verification could not start. Try again.');
    return;
  }
  // Skipped if the callback has already delivered a token, whose message would be overwritten.
  if (deadline === null) say('Complete the human check.');
}

// Checks at the moment of the click, since browsers slow down timers in background tabs and the
// one below may be late.
returnLink.addEventListener('click', (event) => {
  if (!hasExpired()) return;
  event.preventDefault();
  expire();
});

retryButton.addEventListener('click', () => {
  // Without a widget, start failed before rendering, so the page begins anew. Otherwise a reset is
  // enough, and the request already read stays in use.
  if (window.turnstile === undefined || widget === null) {
    location.reload();
    return;
  }
  hideReturnLink();
  say('Complete the human check.');
  retryButton.hidden = true;
  window.turnstile.reset(widget);
});

setInterval(() => {
  // The null test matters: hasExpired is also true before the first token, and the page would
  // report an expiry every second.
  if (deadline !== null && hasExpired()) expire();
}, 1000);

start().catch((error: unknown) => {
  report(
    error instanceof Error && error.message !== ''
      ? error.message
      : 'Verification could not start. Try again.',
  );
});
