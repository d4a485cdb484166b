import { afterEach, expect, test } from 'vitest';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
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

test('the app is covered while its window is not in use, for those who asked for it', () => {
  stop = watchPrivacyScreen();
  const { dataset } = document.documentElement;
  dataset.privacy = 'off';
  window.dispatchEvent(new Event('blur'));
  expect(dataset.privacy).toBe('off');
  useChatPrefsStore.getState().setPrivacyScreen(true);
  window.dispatchEvent(new Event('blur'));
  expect(dataset.privacy).toBe('on');
  window.dispatchEvent(new Event('focus'));
  expect(dataset.privacy).toBe('off');
});
