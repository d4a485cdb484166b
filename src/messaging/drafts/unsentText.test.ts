import { beforeEach, expect, test } from 'vitest';
import { useChatUiStore } from './chatUiStore';
import { addEarlierText, setTypedText, startSending, typedText } from './unsentText';

let dialogId = 0;
beforeEach(() => {
  dialogId += 1;
});

const stored = () => useChatUiStore.getState().getDraft(dialogId);

test('what waits stays stored before what is typed, until it is sent', () => {
  setTypedText(dialogId, 'one');
  const one = startSending(dialogId, 'one');
  expect([typedText(dialogId), stored()]).toEqual(['', 'one']);
  setTypedText(dialogId, 'two');
  const two = startSending(dialogId, 'two');
  setTypedText(dialogId, 'three');
  expect([typedText(dialogId), stored()]).toEqual(['three', 'one\ntwo\nthree']);
  one.sent();
  expect(stored()).toBe('two\nthree');
  two.sent();
  expect([typedText(dialogId), stored()]).toEqual(['three', 'three']);
});

test('texts that fail come back in the order in which they were written', () => {
  const waiting = ['one', 'two', 'three'].map((text) => startSending(dialogId, text));
  setTypedText(dialogId, 'new');
  expect(waiting.map(({ failed }) => failed())).toEqual([false, false, false]);
  expect([typedText(dialogId), stored()]).toEqual(['one\ntwo\nthree\nnew', 'one\ntwo\nthree\nnew']);
});

test('a text that comes back stands alone when nothing was typed since', () => {
  const [one, two] = [startSending(dialogId, 'one'), startSending(dialogId, 'two')];
  expect(one.failed()).toBe(true);
  expect(stored()).toBe('one\ntwo');
  setTypedText(dialogId, 'only one');
  expect(two.failed()).toBe(false);
  expect(stored()).toBe('two\nonly one');
});

test('a draft that is found late joins what is typed, and not what is on its way', () => {
  const waiting = startSending(dialogId, 'sent');
  addEarlierText(dialogId, 'from yesterday');
  waiting.sent();
  expect([typedText(dialogId), stored()]).toEqual(['from yesterday', 'from yesterday']);
});
