/*
 * Checks the way of a theme from the stored record through the store to the CSS variables on the
 * root element, and how accents are corrected or taken from pictures. Most cases either apply
 * settings directly and read the variables back, or put a record into storage and let the store
 * load it again. The store and the root element are shared, so the store is reset before each test
 * and real timers return after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accentFromImage, ensureAccentContrast } from './accent';
import { applyTheme, watchTheme } from './applyTheme';
import { type ThemeSettings, useThemeStore } from './themeStore';

const root = document.documentElement;
const variable = (name: string) => root.style.getPropertyValue(name);
const initial = useThemeStore.getInitialState();

beforeEach(() => useThemeStore.getState().reset());
afterEach(() => vi.useRealTimers());

/**
 * Acts out a start of the app with a record of the given version in storage.
 */
async function reload(version: number, state: Record<string, unknown>): Promise<ThemeSettings> {
  localStorage.setItem('osmire.theme', JSON.stringify({ state, version }));
  useThemeStore.setState(initial);
  // Setting the state saves it as well and so replaces the record; it has to be written anew
  // before the store reads it.
  localStorage.setItem('osmire.theme', JSON.stringify({ state, version }));
  await useThemeStore.persist.rehydrate();
  return useThemeStore.getState();
}

// An empty string means that the variable is not set on the root element, which leaves its value
// to the stylesheet. In the light case the hover colour lies six points of lightness below the
// accent, 38.56 to 32.56. In the tinted case the surfaces carry the hue rounded, 24 for 24.4,
// while the muted accent keeps the fraction.
test.each<[string, Partial<ThemeSettings>, Record<string, string>]>([
  [
    'light deepens the default accent for white text',
    { mode: 'light' },
    {
      '--accent': '207 88% 38.56%',
      '--accent-hover': '207 88% 32.56%',
      '--accent-muted': '207 80% 94%',
      '--app-bg-base': '207 24% 96%',
    },
  ],
  [
    'dark leaves the default accent to the stylesheet',
    { mode: 'dark', background: 'nebula' },
    { '--accent': '', '--accent-muted': '', '--app-bg-base': '262 30% 6%', '--canvas': '' },
  ],
  [
    'amoled keeps its surfaces black, though the colour field follows the accent',
    { mode: 'amoled', accentSync: true, accent: { h: 340, s: 90, l: 60 } },
    { '--app-bg-base': '0 0% 0%', '--surface': '', '--aurora-2': '18 80% 64%' },
  ],
  [
    'a tinted theme takes the hue of the accent everywhere',
    { mode: 'dark', accentSync: true, accent: { h: 24.4, s: 90, l: 60 } },
    { '--surface': '24 30% 11%', '--app-bg-base': '24 26% 5%', '--accent-muted': '24.4 45% 26%' },
  ],
  [
    'a picture is quoted, whatever its address holds',
    { mode: 'dark', background: 'custom', customBg: 'data:,a"b)' },
    { '--app-bg-image': 'url("data:,a\\"b)")' },
  ],
  [
    'a custom background without a picture looks like the first preset',
    { mode: 'dark', background: 'custom' },
    { '--app-bg-image': 'none', '--app-bg-base': '215 23% 5%', '--aurora-1': '207 95% 58%' },
  ],
])('%s', (_, settings, expected) => {
  // Goes past the store, so no setting of one case reaches the next.
  applyTheme({ ...initial, ...settings });
  expect(Object.fromEntries(Object.keys(expected).map((name) => [name, variable(name)]))).toEqual(
    expected,
  );
});

test('the night switch turns a light theme dark at 19:00 and back at 07:00', () => {
  // Half a minute before the switch, in local time; months count from 0, so 5 is June.
  vi.useFakeTimers({ now: new Date(2026, 5, 1, 18, 59, 30) });
  const stop = watchTheme();
  useThemeStore.setState({ mode: 'light', autoNight: true });
  expect(root.dataset.theme).toBe('light');
  // Now 19:00:30. Twelve hours later it is 07:00:30, just past the way back.
  vi.advanceTimersByTime(60_000);
  expect(root.dataset.theme).toBe('dark');
  expect(root.classList.contains('dark')).toBe(true);
  vi.advanceTimersByTime(12 * 3_600_000);
  expect(root.dataset.theme).toBe('light');
  // Ends the watching, which would otherwise go on into the next tests.
  stop();
});

test('a record of an older version takes the glass of this device and the blue background', async () => {
  const state = await reload(6, {
    mode: 'light',
    accent: { h: 10, s: 80, l: 50 },
    glass: false,
    aurora: false,
    background: 'mono',
  });
  // Glass was off in the record, yet the device decides; `mono` becomes `aurora`, and the missing
  // bubble style is filled in. Mode and accent are kept.
  expect(state).toMatchObject({
    mode: 'light',
    accent: { h: 10, s: 80, l: 50 },
    glass: initial.glass,
    glassLevel: initial.glassLevel,
    aurora: true,
    background: 'aurora',
    bubbleStyle: 'solid',
  });
  // The migrated record is also written back, so the next start finds the current version.
  expect(JSON.parse(localStorage.getItem('osmire.theme') ?? '')).toMatchObject({ version: 7 });
});

test('what cannot be used of a stored record falls back to its default', async () => {
  // The version is current, so nothing is migrated and each field is judged by itself: the font
  // survives next to four unusable neighbours.
  const state = await reload(7, {
    mode: 'sepia',
    accent: { h: 'red' },
    bubbleRadius: null,
    customBg: 5,
    font: 'serif',
  });
  expect(state).toMatchObject({
    mode: 'system',
    accent: null,
    bubbleRadius: 1.3,
    customBg: null,
    font: 'serif',
  });
});

test('the bubble radius stays in its bounds, and a removed picture leaves the plain background', () => {
  const { setBubbleRadius, setCustomBg } = useThemeStore.getState();
  setBubbleRadius(3);
  expect(useThemeStore.getState().bubbleRadius).toBe(1.6);
  setBubbleRadius(0.2);
  expect(useThemeStore.getState().bubbleRadius).toBe(0.6);
  setCustomBg('/a.png');
  expect(useThemeStore.getState().background).toBe('custom');
  setCustomBg(null);
  expect(useThemeStore.getState().background).toBe('mono');
});

test('a deep accent stays as it is', () => {
  const accent = { h: 240, s: 90, l: 35 };
  // The very same object comes back, not an equal copy.
  expect(ensureAccentContrast(accent)).toBe(accent);
});

// `#d02020` has hue 0, saturation 73 and lightness 47; the accent keeps the first two and comes
// out at lightness 55. Pure grey has no saturation, and still an accent with 62 is expected.
test.each([
  ['grey pixels do not dull a colourful picture', ['#888', '#d02020'], { h: 0, s: 73, l: 55 }],
  ['a grey picture still gives a visible accent', ['#404040', '#404040'], { h: 0, s: 62, l: 55 }],
])('%s', async (_, colors, accent) => {
  const canvas = document.createElement('canvas');
  canvas.width = 48;
  canvas.height = 24;
  const context = canvas.getContext('2d');
  colors.forEach((color, i) => {
    if (context) context.fillStyle = color;
    // Two squares of 24 pixels side by side, so each colour fills half of the picture.
    context?.fillRect(i * 24, 0, 24, 24);
  });
  expect(await accentFromImage(canvas.toDataURL())).toEqual(accent);
});
