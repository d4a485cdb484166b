/*
 * Checks how stored wallpapers and chat colours become styles, above all when the stored values
 * are foreign, incomplete or out of range.
 */
import { expect, test } from 'vitest';
import { chatAccentCssVars, hexToHsl } from './chatAccent';
import {
  presetBackgroundStyle,
  wallpaperBackgroundStyle,
  wallpaperSettings,
} from './wallpaperStyles';

test('a photo comes from this server only, and stays inside its quotes', () => {
  // Another host, an address that only leaves out the scheme, and inline data all have to give no
  // style at all.
  for (const imageUrl of ['https://spy.example/a.png', '//spy.example/a', 'data:image/png,x', '']) {
    expect(wallpaperBackgroundStyle({ imageUrl })).toBeUndefined();
  }
  const settings = { blur: 0, dim: 0, brightness: 100 };
  const style = wallpaperBackgroundStyle({ imageUrl: '/a.png?x="), url(//spy)', settings });
  // The quote and the space are escaped, so the brackets and the comma after them stay part of the
  // address. With dim 0 there is no gradient in front of it.
  expect(style?.backgroundImage).toBe(`url("${location.origin}/a.png?x=%22),%20url(//spy)")`);
  expect(style).not.toHaveProperty('filter');
  expect(style).not.toHaveProperty('transform');
});

test('what others have stored incompletely takes its defaults; the photo wins over a preset', () => {
  // Blur is a string and brightness is missing, so both take defaults; dim is 0, a real number
  // that must not be replaced by 0.55.
  const stored = { dim: 0, blur: '4' } as unknown as NonNullable<
    Parameters<typeof wallpaperSettings>[0]
  >['settings'];
  expect(wallpaperSettings({ settings: stored })).toEqual({ blur: 0, dim: 0, brightness: 100 });
  expect(presetBackgroundStyle({ preset: 'dusk', imageUrl: '/a.png' })?.backgroundImage).toBe(
    'none',
  );
  expect(presetBackgroundStyle({ preset: 'gone' })).toBeUndefined();
  const settings = { blur: 3, dim: 1.5, brightness: 80 };
  // A dim of 1.5 is cut to 1.
  expect(wallpaperBackgroundStyle({ imageUrl: '/a.png', settings })).toMatchObject({
    backgroundImage: expect.stringContaining('rgb(0 0 0 / 1)'),
    filter: 'blur(3px) brightness(80%)',
  });
});

test('a chat colour is read with three or six digits, and anything else is none', () => {
  expect(hexToHsl('#abc')).toEqual(hexToHsl('#aabbcc'));
  expect(hexToHsl('abc')).toEqual(hexToHsl('#aabbcc'));
  expect(chatAccentCssVars('#7C5CFF')).toMatchObject({ '--chat-accent-dark': '252 100% 68%' });
  // Four digits are neither three nor six, and g is no hexadecimal digit.
  for (const color of ['#abcd', '#ggg000', '', null]) expect(chatAccentCssVars(color)).toBeNull();
});
