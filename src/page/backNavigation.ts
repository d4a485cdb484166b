import { sendPageEvent } from '@/lib/pageEvents';

declare global {
  interface Window {
    /** One back action; false when the page had nothing to do. */
    __osmireBack?: () => boolean;
    __osmireCanGoBack?: boolean;
  }
}

interface BackHandler {
  id: number;
  priority: number;
  handler: () => void;
}

/** The page stands still while a transition waits for the new screen. */
const LONGEST_FREEZE_MS = 150;

/** Of screens with an address of their own. A browser goes back from them by itself. */
const PAGE_PRIORITY = 50;

const rootPaths = new Set(['/', '/chat', '/login', '/register']);

let handlers: readonly BackHandler[] = [];
let lastId = 0;
let isInstalled = false;
let watcher: CloseWatcher | undefined;

type PopGuard = (event: PopStateEvent) => void;
let popGuard: PopGuard | null = null;

// Browsers call the listeners of the window in the order in which they came, capturing or not: this one has to be
// there before the router's.
window.addEventListener('popstate', (event) => popGuard?.(event));

/** Hears first that the browser went back or forward, and can keep it from the router. */
export function setPopGuard(guard: PopGuard | null): void {
  popGuard = guard;
}

type LeaveGuard = (onward: () => void) => void;
let leaveGuard: LeaveGuard | null = null;

export function setLeaveGuard(guard: LeaveGuard | null): void {
  leaveGuard = guard;
}

/** For what ends a screen without going to another address, as signing out does: unsaved work asks first. */
export function leaveThen(onward: () => void): void {
  if (leaveGuard === null) onward();
  else leaveGuard(onward);
}

const isRootPath = () => rootPaths.has(location.pathname);

/** Tells the Android shell and the Telegram back button whether the page will take a back action. */
function publishBackState(): void {
  const canGoBack = handlers.length > 0 || !isRootPath();
  window.__osmireCanGoBack = canGoBack;
  sendPageEvent('osmire:back-state', { canGoBack });
}

/** The back gesture of a phone's browser comes to an open watcher. Without one it leaves the page below the overlay. */
function watchBackGesture(): void {
  const isWanted = isInstalled && handlers.some(({ priority }) => priority > PAGE_PRIORITY);
  if (!isWanted) {
    watcher?.destroy();
    watcher = undefined;
  } else if (watcher === undefined && 'CloseWatcher' in window) {
    watcher = new CloseWatcher();
    watcher.addEventListener('close', () => {
      // It serves once.
      watcher = undefined;
      runBack();
      watchBackGesture();
    });
  }
}

/** What back does while an overlay is open. The largest priority runs, the newest of equal ones. */
export function registerBackHandler(handler: () => void, priority = 100): () => void {
  lastId += 1;
  const id = lastId;
  handlers = [...handlers, { id, priority, handler }];
  watchBackGesture();
  publishBackState();
  return () => {
    if (!handlers.some((entry) => entry.id === id)) return;
    handlers = handlers.filter((entry) => entry.id !== id);
    watchBackGesture();
    publishBackState();
  };
}

function handlerToRun(): BackHandler | undefined {
  return handlers.toSorted((a, b) => b.priority - a.priority || b.id - a.id)[0];
}

/** The router numbers the entries of the history. */
export const entryNumber = (): number => history.state?.idx ?? 0;

/** Moves the router to a new history entry. */
export function pushRoute(path: string): void {
  history.pushState({ idx: entryNumber() + 1 }, '', path);
  window.dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
}

/** Moves the router without a new history entry. */
export function replaceRoute(path: string): void {
  history.replaceState(history.state, '', path);
  window.dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
}

/** What the browser stands at. */
let shown = { address: location.href, entry: entryNumber() };

function noteShown(): void {
  shown = { address: location.href, entry: entryNumber() };
}

/**
 * Whoever leaves a screen by its arrow writes the address of the list over it, often above that of the list itself. Back
 * and forward go past such entries, at which they would seem to do nothing.
 */
function passRepeated({ isTrusted }: PopStateEvent): void {
  const before = shown;
  noteShown();
  const steps = shown.entry - before.entry;
  // Who picks an entry further away from the browser's list gets that one, whatever it shows.
  if (isTrusted && Math.abs(steps) === 1 && shown.address === before.address) history.go(steps);
}

/** Settles when the page shows something else, so that a transition has a picture of it. */
function nextChange(): Promise<void> {
  return new Promise((resolve) => {
    const observer = new MutationObserver(finish);
    const timer = setTimeout(finish, LONGEST_FREEZE_MS);
    function finish() {
      observer.disconnect();
      clearTimeout(timer);
      resolve();
    }
    observer.observe(document.body, { childList: true, subtree: true });
  });
}

function withViewTransition(action: () => void): void {
  let hasRun = false;
  const runOnce = () => {
    if (hasRun) return;
    hasRun = true;
    action();
  };
  if (document.documentElement.dataset.motion !== 'off') {
    try {
      const { ready, finished } = document.startViewTransition(() => {
        const changed = nextChange();
        runOnce();
        return changed;
      });
      // A transition that the browser skips still runs the action; only its animation is refused.
      Promise.allSettled([ready, finished]);
      return;
    } catch {
      // No animated transitions here.
    }
  }
  runOnce();
}

export function runBack(): boolean {
  const entry = handlerToRun();
  if (entry) {
    entry.handler();
    return true;
  }
  const path = location.pathname;
  if (/^\/chat\/\d/.test(path)) {
    replaceRoute('/chat');
  } else if (path.startsWith('/settings')) {
    withViewTransition(() => replaceRoute('/chat'));
  } else if (!isRootPath()) {
    withViewTransition(() => {
      if (history.length > 1) history.back();
      else replaceRoute('/chat');
    });
  } else {
    return false;
  }
  return true;
}

function closeOnEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || handlers.length === 0) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  runBack();
}

export function installBackNavigation(): () => void {
  if (isInstalled) return () => undefined;
  isInstalled = true;

  // The location has changed only once the call is over.
  const publishSoon = () => queueMicrotask(publishBackState);
  noteShown();
  const { pushState, replaceState } = history;
  history.pushState = (...args) => {
    pushState.apply(history, args);
    noteShown();
    publishSoon();
  };
  history.replaceState = (...args) => {
    replaceState.apply(history, args);
    noteShown();
    publishSoon();
  };
  window.addEventListener('popstate', publishSoon);
  window.addEventListener('popstate', passRepeated);
  document.addEventListener('keydown', closeOnEscape, true);
  window.__osmireBack = runBack;
  watchBackGesture();
  publishBackState();

  let isMine = true;
  return () => {
    if (!isMine) return;
    isMine = false;
    isInstalled = false;
    watchBackGesture();
    history.pushState = pushState;
    history.replaceState = replaceState;
    window.removeEventListener('popstate', publishSoon);
    window.removeEventListener('popstate', passRepeated);
    document.removeEventListener('keydown', closeOnEscape, true);
    delete window.__osmireBack;
    delete window.__osmireCanGoBack;
  };
}
