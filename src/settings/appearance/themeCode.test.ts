/*
 * Checks theme codes from both sides: a look survives the way into a code and back, odd values are
 * limited or skipped, and text that is no code changes nothing. The tests share the real store,
 * which is reset and given a known accent before each one.
 */
import { beforeEach, expect, test } from 'vitest';
import { useThemeStore } from '@/appearance/themeStore';
import { applyThemeCode, writeThemeCode } from './themeCode';

const { getState, setState } = useThemeStore;
/**
 * Leaves out the prefix and the version, so the cases below also show that a code is accepted
 * without them.
 */
const encode = (look: unknown) => btoa(JSON.stringify(look));

beforeEach(() => {
  getState().reset();
  // An accent that differs from null, so that a cleared accent can be told from an untouched one.
  setState({ accent: { h: 10, s: 90, l: 60 } });
});

test('a look comes back from its code, without the photo', () => {
  setState({ mode: 'amoled', font: 'serif', density: 'compact', bubbleRadius: 0.8 });
  getState().setCustomBg('data:theirs');
  // A copy from before the reset, to compare with afterwards.
  const sent = { ...getState() };
  const code = writeThemeCode(sent);
  expect(code).toMatch(/^osmire-theme:[A-Za-z0-9+/]+=*$/);
  // The prefix 'osmire-theme:' is 13 characters long; the rest is plain Base64 of the JSON.
  expect(atob(code.slice(13))).toMatch(/^{"v":3,"mode":"amoled","accent":{"h":10,/);

  getState().reset();
  setState({ customBg: 'data:mine' });
  // Spaces and a line break around the code, as pasting may bring them, must not matter. The photo
  // already on this device stays, even though the sender had another.
  expect(applyThemeCode(`  ${code}\n`, getState())).toBe(true);
  expect(getState()).toMatchObject({ ...sent, customBg: 'data:mine' });
});

test.each([
  ['no accent clears it', {}, { accent: null }],
  [
    'an accent beyond all colours',
    { accent: { h: 999, s: -1, l: 50 } },
    { accent: { h: 360, s: 0, l: 50 } },
  ],
  ['half an accent', { accent: { h: 5 } }, { accent: { h: 10, s: 90, l: 60 } }],
  ['an accent as text', { accent: 'red' }, { accent: { h: 10, s: 90, l: 60 } }],
  ['corners too round', { bubbleRadius: 3 }, { bubbleRadius: 1.6 }],
  [
    'values that nobody knows',
    { glassLevel: 'ultra', font: 'comic', textScale: 7 },
    { font: 'inter', textScale: 'md' },
  ],
  ['a mode of another version', { mode: 'sepia' }, { mode: 'sepia' }],
])('%s', (_, look, expected) => {
  // Taken before the code is applied and expected again afterwards, so the unknown level 'ultra'
  // must leave it alone. Font and text size fall back to nothing either: 'inter' and 'md' are
  // simply their values after the reset.
  const { glassLevel } = getState();
  expect(applyThemeCode(encode(look), getState())).toBe(true);
  expect(getState()).toMatchObject({ glassLevel, ...expected });
});

test.each(['null', '5', '[]', '"text"', '{"v":3'])('%s is no theme code', (json) => {
  const before = getState();
  expect(applyThemeCode(btoa(json), before)).toBe(false);
  expect(applyThemeCode('not even Base64', before)).toBe(false);
  // Compared by identity: the store makes a new state object when a setter changes something, so
  // the same object means nothing was applied.
  expect(getState()).toBe(before);
});
