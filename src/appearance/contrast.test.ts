/*
 * Measures in a real browser whether text keeps a contrast of at least 4.5 on the grounds it
 * stands on, across modes, accents and glass levels. A test applies a theme to the document, then
 * colours are resolved through a probe element, painted over each other on a canvas of one pixel
 * and read back as luminance. The probe and the canvas are shared by all tests, so the probe is
 * reset after each.
 */
import './styles.css';
import { afterEach, expect, test } from 'vitest';
import { type Accent, ensureAccentContrast } from './accent';
import { applyTheme } from './applyTheme';
import { type ThemeSettings, useThemeStore } from './themeStore';

/**
 * Twelve hues in steps of 30 degrees, then the hard cases: bright yellow, deep blue, near-white
 * without colour and a very dark grey-blue.
 */
const accents: Accent[] = [
  ...Array.from({ length: 12 }, (_, i) => ({ h: i * 30, s: 90, l: 60 })),
  { h: 50, s: 100, l: 50 },
  { h: 240, s: 100, l: 50 },
  { h: 0, s: 0, l: 92 },
  { h: 215, s: 30, l: 16 },
];

const hsl = (name: string) => `hsl(var(--${name}))`;
const grounds = ['canvas', 'background', 'surface', 'surface-raised', 'surface-overlay'].map(hsl);
const texts = [...['foreground', 'text-muted', 'text-faint'].map(hsl), 'var(--accent-ink)'];
const signals = ['success', 'warning', 'danger'].map(hsl);
/**
 * The texts without the faint one, for grounds that are tinted or marked.
 */
const stronger = texts.filter((color) => !color.includes('faint'));
const selected = 'hsl(var(--accent) / 0.16)';

/** Text colours, and the layers that they stand on, from the ground up. */
const pairs: [texts: string[], layers: string[]][] = [
  ...grounds.map((ground): [string[], string[]] => [[...texts, ...signals], [ground]]),
  [texts, [hsl('surface'), hsl('surface-inset')]],
  // The faintest text stands on plain grounds only; a marked row shows it in the second colour.
  [stronger, [hsl('surface'), selected]],
  [stronger, [hsl('surface-overlay'), 'hsl(var(--foreground) / 0.08)']],
  [stronger, [hsl('background'), 'hsl(var(--bubble-out) / 0.2)']],
  [['var(--on-accent)'], [hsl('accent')]],
  [['#fff'], [hsl('danger-fill')]],
  [['#fff', 'hsl(0 0% 100% / 0.86)'], ['var(--bubble-fill)']],
  [
    ['#fff', 'hsl(0 0% 100% / 0.86)'],
    ['var(--bubble-fill)', 'hsl(0 0% 0% / 0.15)'],
  ],
];

/**
 * Read back after each stack of layers, hence the hint for frequent reading.
 */
const context = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
const probe = document.body.appendChild(document.createElement('div'));

/** What a browser makes of colours that lie on each other. */
function luminance(layers: readonly string[]): number {
  if (context === null) throw new Error('No canvas');
  for (const layer of layers) {
    probe.style.color = layer;
    // A canvas cannot resolve `var()`, but the computed colour of the probe has no variables left.
    context.fillStyle = getComputedStyle(probe).color;
    context.fillRect(0, 0, 1, 1);
  }
  const [r, g, b] = [...context.getImageData(0, 0, 1, 1).data].map((value) => {
    const channel = value / 255;
    // Undoes the sRGB curve, because the weights below apply to linear light.
    return channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

function weakPairs(): string[] {
  return pairs.flatMap(([colors, layers]) =>
    colors.flatMap((color) => {
      // The text is painted over its layers, so a translucent text colour is measured as it
      // appears. Sorting makes the ratio independent of which side is lighter.
      const [light, dark] = [luminance(layers), luminance([...layers, color])].sort(
        (a, b) => b - a,
      );
      // White on black gives 1.05 / 0.05 = 21, equal colours give 1.
      const contrast = ((light ?? 0) + 0.05) / ((dark ?? 0) + 0.05);
      return contrast < 4.5 ? [`${color} on ${layers.join(' + ')}: ${contrast.toFixed(2)}`] : [];
    }),
  );
}

function theme(settings: Partial<ThemeSettings>): void {
  applyTheme({ ...useThemeStore.getInitialState(), ...settings });
}

afterEach(() => {
  probe.removeAttribute('style');
  delete probe.dataset.chatTheme;
});

test.each(['light', 'dark', 'amoled'] as const)(
  'text can be read in %s with every accent',
  (mode) => {
    for (const accent of [null, ...accents]) {
      for (const accentSync of [false, true]) {
        theme({ mode, accent, accentSync });
        expect(weakPairs(), JSON.stringify({ accent, accentSync })).toEqual([]);
      }
    }
  },
);

test.each(['light', 'dark'] as const)("a conversation's own accent can be read in %s", (mode) => {
  theme({ mode });
  probe.dataset.chatTheme = 'on';
  for (const accent of accents) {
    // In light mode the accent is first adjusted for contrast; in dark mode it is tested as it was
    // chosen.
    const { h, s, l } = mode === 'light' ? ensureAccentContrast(accent) : accent;
    for (const part of ['', '-hover', '-muted']) {
      probe.style.setProperty(`--chat-accent-${mode}${part}`, `${h} ${s}% ${l}%`);
    }
    expect(weakPairs(), JSON.stringify(accent)).toEqual([]);
  }
});

test.each([
  ['dark', '#fff'],
  ['light', '#000'],
] as const)('text on %s glass can be read over the worst picture', (mode, picture) => {
  for (const glassLevel of ['low', 'medium', 'high'] as const) {
    // The address just makes the custom background count as set; the colour of the picture is put
    // in by hand below.
    theme({ mode, glassLevel, background: 'custom', customBg: 'data:,' });
    const { opacity, filter } = getComputedStyle(document.body, '::after');
    // `brightness(0.6)` becomes 60 percent; without such a filter the picture counts in full.
    const dimmed = Number(/brightness\((.+)\)/.exec(filter)?.[1] ?? 1) * 100;
    // Dimming is a mix with black, and a translucent picture is a mix with the base colour behind
    // it. Either way one opaque colour comes out, which the glass is then painted on.
    const behind =
      mode === 'dark'
        ? `color-mix(in srgb, ${picture} ${dimmed}%, #000)`
        : `color-mix(in srgb, ${picture} ${Number(opacity) * 100}%, hsl(var(--app-bg-base)))`;
    const glass = luminance([behind, 'hsl(var(--lg-tint) / var(--glass-alpha))']);
    const weakest = luminance([hsl('text-faint')]);
    const [light, dark] = [glass, weakest].sort((a, b) => b - a) as [number, number];
    expect((light + 0.05) / (dark + 0.05), glassLevel).toBeGreaterThanOrEqual(4.5);
  }
});
