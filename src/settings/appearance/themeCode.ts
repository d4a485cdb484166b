import type { Accent } from '@/appearance/accent';
import { type ThemeSettings, type ThemeState, usableSettings } from '@/appearance/themeStore';
import { base64Decode, base64Encode, utf8Decode, utf8Encode } from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';

const PREFIX = 'osmire-theme:';
const VERSION = 3;

/** A look as a text that people send each other. An own photo stays where it is. */
export function writeThemeCode(theme: ThemeSettings): string {
  const code = {
    v: VERSION,
    mode: theme.mode,
    accent: theme.accent,
    aurora: theme.aurora,
    glass: theme.glass,
    glassLevel: theme.glassLevel,
    background: theme.background,
    accentSync: theme.accentSync,
    textScale: theme.textScale,
    bubbleRadius: theme.bubbleRadius,
    bubbleStyle: theme.bubbleStyle,
    density: theme.density,
    font: theme.font,
    autoNight: theme.autoNight,
  };
  return PREFIX + base64Encode(utf8Encode(JSON.stringify(code)));
}

function parse(code: string): unknown {
  try {
    return JSON.parse(utf8Decode(base64Decode(code.trim().replace(PREFIX, '').trim())));
  } catch {
    return null;
  }
}

const clamp = (value: number, high: number) => Math.min(high, Math.max(0, value));

/** Undefined leaves the accent as it is. */
function accentOf(value: unknown, usable: Accent | null | undefined): Accent | null | undefined {
  if (value === undefined || value === null) return null;
  return usable && { h: clamp(usable.h, 360), s: clamp(usable.s, 100), l: clamp(usable.l, 100) };
}

/** Takes over what the code says and this app knows. False when it is no theme code. */
export function applyThemeCode(code: string, theme: ThemeState): boolean {
  const look = parse(code);
  if (!isRecord(look)) return false;
  const usable = usableSettings(look);
  // A later version may know more modes; the theme engine shows one that it does not know as a dark one.
  if (typeof look.mode === 'string' && look.mode) theme.setMode(look.mode as ThemeSettings['mode']);
  const accent = accentOf(look.accent, usable.accent);
  if (accent !== undefined) theme.setAccent(accent);
  if (usable.aurora !== undefined) theme.setAurora(usable.aurora);
  if (usable.glass !== undefined) theme.setGlass(usable.glass);
  if (usable.glassLevel) theme.setGlassLevel(usable.glassLevel);
  if (usable.background !== undefined) theme.setBackground(usable.background);
  if (usable.accentSync !== undefined) theme.setAccentSync(usable.accentSync);
  if (usable.textScale) theme.setTextScale(usable.textScale);
  if (usable.bubbleRadius !== undefined) theme.setBubbleRadius(usable.bubbleRadius);
  if (usable.bubbleStyle) theme.setBubbleStyle(usable.bubbleStyle);
  if (usable.density) theme.setDensity(usable.density);
  if (usable.font) theme.setFont(usable.font);
  if (usable.autoNight !== undefined) theme.setAutoNight(usable.autoNight);
  return true;
}
