/*
 * Checks the guards against what a browser would do to the whole page: zooming, opening dropped
 * things, acting on the keys of an unfinished word, and showing the app while its window is left.
 * Each test installs one guard and keeps its remover in a shared variable, which runs afterwards
 * even if an expectation fails. Whether an event was refused is read from dispatchEvent, which
 * returns false once a cancelable event has been prevented.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { refuseDroppedFiles } from './fileDropGuard';
import { keepWordKeys } from './inputMethodGuard';
import { watchPrivacyScreen } from './privacyScreen';
import { blockZoomGestures } from './zoomGuard';

let stop = () => {};
afterEach(() => stop());

test('two fingers or Ctrl and the wheel do not zoom; one finger and the wheel scroll', () => {
  stop = blockZoomGestures();
  const isCancelled = (event: Event) => !document.dispatchEvent(event);
  const touch = (fingers: number) => {
    const touches = Array.from(
      { length: fingers },
      (_, identifier) => new Touch({ identifier, target: document.body }),
    );
    return new TouchEvent('touchmove', { cancelable: true, touches });
  };
  expect([touch(1), touch(2)].map(isCancelled)).toEqual([false, true]);
  const wheel = (ctrlKey: boolean) => new WheelEvent('wheel', { cancelable: true, ctrlKey });
  expect([wheel(false), wheel(true)].map(isCancelled)).toEqual([false, true]);
});

test('no dropped file or link takes the place of the app; a field takes text and links', () => {
  stop = refuseDroppedFiles();
  const field = document.createElement('textarea');
  document.body.append(field);
  const link = new DataTransfer();
  link.setData('text/uri-list', 'https://example.org/');
  const text = new DataTransfer();
  text.setData('text/plain', 'Words');
  const file = new DataTransfer();
  file.items.add(new File(['%PDF'], 'map.pdf'));
  // Gives one verdict for dragover and one for drop, true where the default was prevented.
  const isRefused = (dataTransfer: DataTransfer, target: Element) =>
    ['dragover', 'drop'].map(
      (type) =>
        !target.dispatchEvent(
          new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }),
        ),
    );
  const refused = [link, text, file].map((dropped) => [
    isRefused(dropped, document.body),
    isRefused(dropped, field),
  ]);
  field.remove();
  const [yes, no] = [
    [true, true],
    [false, false],
  ];
  // The rows are link, text and file, the columns body and field. A file is refused in the field
  // too, since the exception for fields covers links alone.
  expect(refused).toEqual([
    [yes, no],
    [no, no],
    [yes, yes],
  ]);
});

test('keys that end a word of an input method say nothing to the page, and send no form', () => {
  stop = keepWordKeys();
  const heard = vi.fn();
  // The document comes after the window in the capture phase, so this hears just what the guard
  // lets through.
  document.addEventListener('keydown', heard, { capture: true });
  const isLeftToBrowser = (field: HTMLElement, more: KeyboardEventInit) => {
    document.body.append(field);
    const key = { key: 'Enter', bubbles: true, cancelable: true, ...more };
    const isLeft = field.dispatchEvent(new KeyboardEvent('keydown', key));
    field.remove();
    return isLeft;
  };
  const [input, area] = [document.createElement('input'), document.createElement('textarea')];
  for (const ofWord of [{ isComposing: true }, { keyCode: 229 }]) {
    // Enter is cancelled in the input, where it would send a form, but stays with the browser in
    // the textarea.
    expect([isLeftToBrowser(input, ofWord), isLeftToBrowser(area, ofWord)]).toEqual([false, true]);
  }
  expect(heard).not.toHaveBeenCalled();
  expect([isLeftToBrowser(input, {}), isLeftToBrowser(area, {})]).toEqual([true, true]);
  // One call for the plain Enter in each field.
  expect(heard).toHaveBeenCalledTimes(2);
  document.removeEventListener('keydown', heard, { capture: true });
});

test('the app is covered while its window is not in use, for those who asked for it', () => {
  stop = watchPrivacyScreen();
  const { dataset } = document.documentElement;
  // Set by hand, as a blur writes nothing while the preference is off.
  dataset.privacy = 'off';
  window.dispatchEvent(new Event('blur'));
  expect(dataset.privacy).toBe('off');
  // The preference is read at each blur, so it takes effect without installing the guard again.
  useChatPrefsStore.getState().setPrivacyScreen(true);
  window.dispatchEvent(new Event('blur'));
  expect(dataset.privacy).toBe('on');
  window.dispatchEvent(new Event('focus'));
  expect(dataset.privacy).toBe('off');
});
