/*
 * Writes the theme settings onto the root element as data attributes, a `dark` class and CSS
 * variables. `applyTheme` first settles on light or dark, since the accent, the surfaces and the
 * page background all depend on it. It can be repeated at will: each run overwrites or removes
 * what the last one set. Importing the module applies the stored theme once, and `watchTheme` then
 * repeats that when the store, the platform's preference or the hour changes.
 */
import { getLanguage } from '@/i18n/translate';
import { type Accent, defaultAccent, ensureAccentContrast } from './accent';
import { presetById, presetHue } from './backgrounds';
import { type ThemeMode, type ThemeSettings, useThemeStore } from './themeStore';

export type EffectiveTheme = 'light' | 'dark';

/** 14, 15, 16 and 17.5 px, and more where the browser shows all letters larger. */
const messageTextSizes = { sm: '0.875rem', md: '0.9375rem', lg: '1rem', xl: '1.09375rem' };

const fontStacks = {
  inter:
    "'Inter Variable', Inter, -apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, 'Apple Color Emoji', 'Segoe UI Emoji', 'Noto Color Emoji', sans-serif",
  system:
    "-apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, 'Helvetica Neue', Arial, 'Apple Color Emoji', 'Segoe UI Emoji', 'Noto Color Emoji', sans-serif",
  serif:
    "'Iowan Old Style', 'Palatino Linotype', Palatino, Georgia, 'Apple Color Emoji', 'Segoe UI Emoji', 'Noto Color Emoji', serif",
  mono: "ui-monospace, 'SFMono-Regular', Menlo, Consolas, 'Apple Color Emoji', 'Segoe UI Emoji', 'Noto Color Emoji', monospace",
};

/** Saturation and lightness of each surface once it takes the accent's hue. */
const accentSurfaces: Record<string, Record<EffectiveTheme, string>> = {
  '--canvas': { light: '30% 96%', dark: '38% 5%' },
  '--background': { light: '28% 99.5%', dark: '34% 7.5%' },
  '--surface': { light: '24% 100%', dark: '30% 11%' },
  '--surface-raised': { light: '24% 97.5%', dark: '27% 15.5%' },
  '--surface-overlay': { light: '28% 99%', dark: '28% 14%' },
  '--surface-inset': { light: '26% 95%', dark: '40% 6.5%' },
  '--lg-tint': { light: '32% 99%', dark: '30% 13%' },
  '--border': { light: '18% 78%', dark: '22% 20%' },
  '--border-strong': { light: '16% 64%', dark: '18% 31%' },
};

/**
 * A bare triple such as `207 88% 58%`; whoever uses it puts `hsl()` around it.
 */
const hsl = (h: number, s: number, l: number) => `${h} ${s}% ${l}%`;
const onOff = (value: boolean) => (value ? 'on' : 'off');

/**
 * Dark unless the platform asks for light, and also where it can't be asked.
 */
const prefersDark = () =>
  typeof matchMedia === 'undefined' || !matchMedia('(prefers-color-scheme: light)').matches;

export function resolveThemeMode(mode: ThemeMode): EffectiveTheme {
  if (mode === 'system') return prefersDark() ? 'dark' : 'light';
  // `amoled` counts as dark here; `applyTheme` adds its black on top.
  return mode === 'light' ? 'light' : 'dark';
}

function isNightHour(): boolean {
  const hour = new Date().getHours();
  // The night spans midnight, so either half is enough: 23 passes the first test, 3 the second.
  return hour >= 19 || hour < 7;
}

function setVariable(root: HTMLElement, name: string, value: string | null): void {
  // Without the inline value, the stylesheet's own applies again.
  if (value === null) root.style.removeProperty(name);
  else root.style.setProperty(name, value);
}

function applyAccentSurfaces(root: HTMLElement, hue: number | null, theme: EffectiveTheme): void {
  for (const [name, tones] of Object.entries(accentSurfaces)) {
    setVariable(root, name, hue === null ? null : `${hue} ${tones[theme]}`);
  }
}

/**
 * With no accent chosen, a light theme shows the deepened default, while a dark one has all three
 * variables removed.
 */
function applyAccent(root: HTMLElement, accent: Accent | null, theme: EffectiveTheme): void {
  // On light surfaces the accent carries white text; on dark ones the stylesheet has a default of its own.
  const shown = theme === 'light' ? ensureAccentContrast(accent ?? defaultAccent) : accent;
  const muted =
    shown &&
    (theme === 'light'
      ? hsl(shown.h, Math.min(shown.s, 80), 94)
      : hsl(shown.h, Math.round(shown.s * 0.5), 26));
  setVariable(root, '--accent', shown && hsl(shown.h, shown.s, shown.l));
  // Six points darker, but never below 8. `toFixed` drops floating-point noise, as a deepened
  // accent has hundredths.
  setVariable(
    root,
    '--accent-hover',
    shown && hsl(shown.h, shown.s, Number(Math.max(8, shown.l - 6).toFixed(2))),
  );
  setVariable(root, '--accent-muted', muted);
}

/**
 * With `accentSync`, the second and third colours lie 38 degrees ahead of the accent and 40 behind
 * it, and stay vivid and of middling lightness. Accent 207, 88, 58 gives `207 88% 58%`, `245 78%
 * 62%` and `167 80% 54%`.
 */
function auroraColors(settings: ThemeSettings, { h, s, l }: Accent): readonly string[] {
  if (!settings.accentSync) return presetById(settings.background).aurora;
  return [
    hsl(h, s, l),
    hsl((h + 38) % 360, Math.max(70, s - 10), Math.min(72, l + 4)),
    hsl((h + 320) % 360, Math.max(70, s - 8), Math.max(54, l - 6)),
  ];
}

function backgroundBase(settings: ThemeSettings, hue: number, theme: EffectiveTheme): string {
  // Tested first, so that neither accent nor preset tints the black.
  if (settings.mode === 'amoled') return '0 0% 0%';
  const isLight = theme === 'light';
  if (settings.accentSync) return isLight ? hsl(hue, 30, 96) : hsl(hue, 26, 5);
  const preset = presetById(settings.background);
  // A preset's `base` is nearly black, so a light theme borrows just its hue.
  return isLight ? hsl(presetHue(preset), 24, 96) : preset.base;
}

export function applyTheme(settings: ThemeSettings): void {
  if (typeof document === 'undefined') return;
  const root = document.documentElement;
  const isAmoled = settings.mode === 'amoled';
  // The night can only darken: outside its hours the mode decides, and a dark mode stays dark by
  // day.
  const theme = settings.autoNight && isNightHour() ? 'dark' : resolveThemeMode(settings.mode);
  // The fallback serves the aurora and the background; `applyAccent` gets the setting itself,
  // because null has a meaning there.
  const accent = settings.accent ?? defaultAccent;
  const hue = Math.round(accent.h);

  Object.assign(root.dataset, {
    theme,
    themeVariant: isAmoled ? 'amoled' : 'default',
    glass: onOff(settings.glass),
    glassLevel: settings.glassLevel,
    aurora: onOff(settings.aurora),
    bubble: settings.bubbleStyle ?? 'solid',
    density: settings.density ?? 'cozy',
  });
  root.classList.toggle('dark', theme === 'dark');

  applyAccent(root, settings.accent, theme);
  setVariable(root, '--msg-font', messageTextSizes[settings.textScale]);
  setVariable(root, '--bubble-radius', `${settings.bubbleRadius ?? 1.3}rem`);
  setVariable(root, '--app-font', fontStacks[settings.font]);
  auroraColors(settings, accent).forEach((color, i) => {
    setVariable(root, `--aurora-${i + 1}`, color);
  });
  // Null also clears the tints of an earlier run, when syncing is turned off or `amoled` is
  // chosen.
  applyAccentSurfaces(root, settings.accentSync && !isAmoled ? hue : null, theme);

  const base = backgroundBase(settings, hue, theme);
  setVariable(root, '--app-bg-base', base);
  for (const meta of document.querySelectorAll('meta[name="theme-color"]')) {
    // With a media query left on it, the tag would follow the platform even where the user has
    // chosen another theme.
    meta.removeAttribute('media');
    meta.setAttribute('content', `hsl(${base})`);
  }

  const picture = settings.background === 'custom' ? settings.customBg : null;
  // `JSON.stringify` quotes the address and escapes quotes in it, which would otherwise end the
  // `url()` early.
  setVariable(root, '--app-bg-image', picture ? `url(${JSON.stringify(picture)})` : 'none');
}

/** Keeps the page in the theme of the store, of the platform and of the hour. */
export function watchTheme(): () => void {
  const apply = () => applyTheme(useThemeStore.getState());
  apply();
  const unsubscribe = useThemeStore.subscribe(apply);
  const preference = matchMedia('(prefers-color-scheme: dark)');
  const followPlatform = () => {
    // Other modes don't depend on the platform.
    if (useThemeStore.getState().mode === 'system') apply();
  };
  preference.addEventListener('change', followPlatform);
  // No event tells of the hour, so the change at 19 or 7 shows up to a minute late.
  const nightCheck = setInterval(() => {
    if (useThemeStore.getState().autoNight) apply();
  }, 60_000);
  return () => {
    unsubscribe();
    preference.removeEventListener('change', followPlatform);
    clearInterval(nightCheck);
  };
}

// The theme stands before anything is rendered.
applyTheme(useThemeStore.getState());

// Persian letters have a face of their own. Asked for now, it is there when the first text is.
if (getLanguage() === 'fa') {
  // The browser loads only faces that cover the given text, so a Persian letter has to be passed.
  // If loading fails, the fallback fonts remain.
  document.fonts.load("1em 'Inter Variable'", 'آ').catch(() => undefined);
}
