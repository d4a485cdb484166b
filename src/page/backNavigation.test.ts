/*
 * Runs back navigation against the real history and key events of a browser. Each test starts
 * installed at /chat, with transitions off so that back acts at once, and overlays note their
 * names in a shared list when back closes them. Afterwards the uninstaller runs before the address
 * is restored, so the patched history methods are gone by then.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { installBackNavigation, registerBackHandler, runBack } from './backNavigation';

const startPath = location.href;
let uninstall = () => {};
let closed: string[] = [];

/** An overlay that back closes. */
function open(name: string, priority?: number): () => void {
  // The handler takes itself out, so the next back reaches the one below it.
  const remove = registerBackHandler(() => {
    closed.push(name);
    remove();
  }, priority);
  return remove;
}

function visit(path: string): void {
  history.replaceState({ kept: true }, '', path);
}

function pressEscape(): KeyboardEvent {
  // Unless the event is cancelable, preventDefault does nothing and defaultPrevented stays false.
  const event = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
  document.body.dispatchEvent(event);
  return event;
}

beforeEach(() => {
  closed = [];
  document.documentElement.dataset.motion = 'off';
  visit('/chat');
  uninstall = installBackNavigation();
});
afterEach(() => {
  uninstall();
  history.replaceState(null, '', startPath);
});

test('back runs one handler: the largest priority, then the newest', () => {
  open('older dialog', 200);
  open('newer dialog', 200);
  open('menu', 300);
  // Without a priority it gets 100, so it comes after both dialogs though it is the newest.
  open('panel');
  const outcomes = Array.from({ length: 5 }, runBack);
  expect(closed).toEqual(['menu', 'newer dialog', 'older dialog', 'panel']);
  expect(outcomes).toEqual([true, true, true, true, false]);
});

test.each([
  ['/chat/42', '/chat'],
  ['/settings/profile', '/chat'],
])('back leads from %s to %s without growing the history', (from, to) => {
  visit(from);
  const routed = vi.fn();
  // replaceRoute sends this event itself, since replaceState fires none.
  addEventListener('popstate', routed, { once: true });
  const { length } = history;
  expect(runBack()).toBe(true);
  expect(location.pathname).toBe(to);
  expect(history.length).toBe(length);
  expect(history.state).toEqual({ kept: true });
  expect(routed).toHaveBeenCalledOnce();
});

test('with nothing to close on a root path, back and Escape are left to the platform', () => {
  expect(runBack()).toBe(false);
  expect(window.__osmireCanGoBack).toBe(false);
  expect(pressEscape().defaultPrevented).toBe(false);
});

test('Escape closes an overlay before anyone else hears it', () => {
  open('dialog', 200);
  const other = vi.fn();
  // The key is caught on the document in the capture phase, which comes before listeners on the
  // body.
  document.body.addEventListener('keydown', other);
  expect(pressEscape().defaultPrevented).toBe(true);
  document.body.removeEventListener('keydown', other);
  expect(closed).toEqual(['dialog']);
  expect(other).not.toHaveBeenCalled();
});

test('the platform hears whether the page takes a back action', async () => {
  const states: boolean[] = [];
  const note = (event: Event) => states.push((event as CustomEvent).detail.canGoBack);
  addEventListener('osmire:back-state', note);
  open('dialog')();
  history.pushState(null, '', '/chat/7');
  // A changed history publishes in a microtask, queued before this wait, so the third state is in
  // by then. The first two came at once, from opening and closing the dialog.
  await Promise.resolve();
  removeEventListener('osmire:back-state', note);
  expect(states).toEqual([true, false, true]);
});

test('back and forward go past entries that show the same once more', async () => {
  for (const [at, path] of ['/chat/7', '/chat', '/chat', '/chat', '/chat/8'].entries()) {
    history.pushState({ idx: at + 1 }, '', path);
  }
  history.back();
  await expect.poll(() => location.pathname).toBe('/chat');
  // From entry 4 to 3 the address stays /chat, so one more step leads to 2 and another to 1, which
  // shows /chat/7.
  history.back();
  await expect.poll(() => location.pathname).toBe('/chat/7');
  // Entry 2 differs from /chat/7, so it stays there. The next forward runs through 3 and 4 to 5.
  history.forward();
  await expect.poll(() => location.pathname).toBe('/chat');
  history.forward();
  await expect.poll(() => location.pathname).toBe('/chat/8');
});

test('an entry that was picked further back stays, though it shows the same', async () => {
  for (const [at, path] of ['/chat/7', '/chat/8', '/chat/7'].entries()) {
    history.pushState({ idx: at + 1 }, '', path);
  }
  // From entry 3 to 1 is two steps, and only a single step onto the same address is carried
  // further.
  history.go(-2);
  await expect.poll(() => history.state.idx).toBe(1);
  history.forward();
  await expect.poll(() => location.pathname).toBe('/chat/8');
});

test('a second installation changes nothing, and the first uninstaller restores the page', () => {
  const own = history.pushState;
  const second = installBackNavigation();
  expect(history.pushState).toBe(own);
  uninstall();
  expect(history.pushState).not.toBe(own);
  expect(window.__osmireBack).toBeUndefined();
  // This uninstaller does nothing. The page is installed anew below, so that afterEach has
  // something to undo.
  second();
  uninstall = installBackNavigation();
  expect(window.__osmireBack).toBe(runBack);
});

test('the back gesture of a browser closes one overlay after the other', async () => {
  open('viewer');
  open('menu');
  // On a desktop the browser takes Escape for that gesture, unless the page has answered the key itself.
  const hold = (event: KeyboardEvent) => event.stopImmediatePropagation();
  // The window's capture phase comes before the document's, so closeOnEscape does not get the key
  // and the browser gives it to the CloseWatcher.
  addEventListener('keydown', hold, { capture: true });
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => closed).toEqual(['menu']);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => closed).toEqual(['menu', 'viewer']);
  removeEventListener('keydown', hold, { capture: true });
});
