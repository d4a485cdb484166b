/*
 * Checks the viewport tracker and its test for text fields in a browser. For the tracker,
 * `window.visualViewport` is replaced by a fake that reads its numbers from the shared `visible`;
 * `show` changes them and waits until the tracker has written to the root element, where
 * `published` reads the result. The fake has to stand before the tracker is installed, which
 * listens to it and measures at once. One test gives up the fake and resizes the real page.
 */
import '@/appearance/styles.css';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installViewportTracker, isTextEntryElement } from './viewport';

const root = document.documentElement;
const screenHeight = window.innerHeight;
const visible = { height: screenHeight, scale: 1, offsetTop: 0, pageTop: 0, offsetLeft: 0 };
let stop = () => {};
let field: HTMLInputElement;

/** The visual viewport as a phone reports it, measured on the next frame. */
async function show(change: Partial<typeof visible>): Promise<void> {
  Object.assign(visible, change);
  window.dispatchEvent(new Event('resize'));
  // The resize listener has requested its frame by now, so its measurement runs ahead of this
  // callback.
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
}

const published = () => ({
  keyboard: root.dataset.keyboard,
  height: root.style.getPropertyValue('--osmire-viewport-height'),
  keyboardHeight: root.style.getPropertyValue('--osmire-keyboard-height'),
  fullHeight: root.style.getPropertyValue('--osmire-full-viewport-height'),
});

beforeEach(() => {
  Object.assign(visible, { height: screenHeight, scale: 1 });
  vi.spyOn(window, 'visualViewport', 'get').mockReturnValue(
    Object.assign(new EventTarget(), { width: window.innerWidth }) as VisualViewport,
  );
  for (const name of Object.keys(visible) as (keyof typeof visible)[]) {
    // Getters, so that a later change to `visible` shows without another fake.
    Object.defineProperty(window.visualViewport, name, { get: () => visible[name] });
  }
  field = document.body.appendChild(document.createElement('input'));
  stop = installViewportTracker();
});
afterEach(() => {
  stop();
  field.remove();
  vi.restoreAllMocks();
});

test('the keyboard shrinks the area to lay out, not the background', async () => {
  // Without a focused field the smaller height would not count as a keyboard.
  field.focus();
  await show({ height: screenHeight - 300 });
  expect(published()).toEqual({
    keyboard: 'open',
    height: `${screenHeight - 300}px`,
    keyboardHeight: '300px',
    fullHeight: `${screenHeight}px`,
  });
  // Pressing "send" takes the focus, while the keyboard stays up.
  field.blur();
  await show({});
  expect(root.dataset.keyboard).toBe('open');
  // 60 pixels are missing now, below the 80 that a keyboard must exceed, so it counts as closed.
  await show({ height: screenHeight - 60 });
  expect(published()).toMatchObject({ keyboard: 'closed', keyboardHeight: '0px' });
});

test('the background stays as it is when the keyboard opens', async () => {
  vi.restoreAllMocks();
  // The tracker listens to the fake until it is installed again.
  stop();
  await page.viewport(390, 844);
  stop = installViewportTracker();
  root.dataset.aurora = 'on';
  const background = () => {
    const { top, height, marginTop, backgroundImage } = getComputedStyle(document.body, '::before');
    return { top, height, marginTop, backgroundImage };
  };
  field.focus();
  const before = background();
  // The window shrinks along with the visible area here, so only the remembered height tells of
  // the keyboard: 844 - 500 = 344. The width stays, or that height would be forgotten.
  await page.viewport(390, 500);
  await expect.poll(() => root.dataset.keyboard).toBe('open');
  expect(background()).toEqual(before);
  // Later tests count on the height that `screenHeight` was read at.
  await page.viewport(innerWidth, screenHeight);
});

test('a smaller window without a focused field is no keyboard', async () => {
  await show({ height: screenHeight - 300 });
  expect(root.dataset.keyboard).toBe('closed');
});

test('a zoomed page keeps the last measures', async () => {
  const before = published();
  // Half the height would pass for a keyboard if the scale were not looked at first.
  await show({ height: screenHeight / 2, scale: 2 });
  expect(published()).toEqual(before);
});

test.each([
  ['<input>', true],
  ['<input type="email">', true],
  ['<input type="checkbox">', false],
  ['<input readonly>', false],
  ['<textarea disabled></textarea>', false],
  ['<select></select>', true],
  ['<div contenteditable></div>', true],
  ['<button></button>', false],
])('%s takes typed text: %s', (html, expected) => {
  const holder = document.body.appendChild(document.createElement('div'));
  holder.innerHTML = html;
  expect(isTextEntryElement(holder.firstElementChild)).toBe(expected);
  holder.remove();
});
