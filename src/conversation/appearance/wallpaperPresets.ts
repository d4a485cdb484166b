/*
 * Holds the built-in wallpapers and the small helpers that write their CSS gradients. Each preset
 * has two looks: a faint one for behind the messages and a stronger one for its tile in the
 * picker. Colours taken from the theme are written as CSS variables, so they follow the theme
 * without a new render. Other code reaches a preset by its id or goes through the list by
 * category.
 */
import type { CSSProperties } from 'react';
import { text } from '@/i18n/text';

/**
 * A new category needs its entry in the list below as well, or its presets have no tab to appear
 * under.
 */
type WallpaperCategory = 'dynamic' | 'colors' | 'patterns';

/**
 * The order is that of the tabs, and the picker opens on the first. The labels are translated only
 * where they are shown.
 */
export const wallpaperCategories = [
  { id: 'dynamic', label: text('Dynamic') },
  { id: 'colors', label: text('Colors') },
  { id: 'patterns', label: text('Patterns') },
] as const satisfies readonly { id: WallpaperCategory; label: string }[];

interface WallpaperPreset {
  /**
   * Kept in the wallpaper's record and used as the key of the tile, so it has to be unique, and
   * changing one leaves earlier choices without a ground.
   */
  id: string;
  /**
   * Translated where the tile is drawn.
   */
  name: string;
  cat: WallpaperCategory;
  /** Behind the messages. */
  style: CSSProperties;
  /** Its tile in the picker, over the plain ground of the theme. */
  swatch: CSSProperties;
}

/** A colour of the theme, which changes with it. */
const ink = (name: 'accent' | 'foreground' | 'aurora-1' | 'aurora-2' | 'aurora-3') => {
  // The variable has to hold bare hue, saturation and lightness, such as 252 100% 68%, because the
  // opacity is added inside the same brackets. An opacity of 0.16 for the accent gives
  // hsl(var(--accent) / 0.16).
  return (opacity: number) => `hsl(var(--${name}) / ${opacity})`;
};
const accent = ink('accent');
const foreground = ink('foreground');
const aurora = [ink('aurora-1'), ink('aurora-2'), ink('aurora-3')] as const;

/**
 * The first layer lies on top, as CSS paints them, so the order of the arguments matters where
 * glows overlap.
 */
const image = (...layers: string[]): CSSProperties => ({ backgroundImage: layers.join(', ') });
/**
 * Fades from the colour at its centre to nothing at the given percentage. The aurora preset asks
 * for 120% 120% at 50% 0% and an end of 55: a wide glow from the middle of the top edge, gone a
 * little past half its radius.
 */
const glow = (size: string, place: string, color: string, end: number) =>
  `radial-gradient(${size} at ${place}, ${color}, transparent ${end}%)`;

/**
 * Makes the compiler refuse a tone without its percent signs, which the browser would silently
 * drop together with the whole gradient.
 */
type Tone = `${number} ${number}% ${number}%`;
/**
 * Both tones are opaque, so these grounds look the same in every theme.
 */
const blend = (angle: number, from: Tone, to: Tone) =>
  image(`linear-gradient(${angle}deg, hsl(${from}), hsl(${to}))`);
/**
 * The kind is the beginning of a gradient with its bracket still open, such as
 * linear-gradient(135deg; the bracket is closed after the colours. Passing a finished gradient
 * would give invalid CSS.
 */
const auroraBlend = (kind: string, opacity: number, isClosed = false) => {
  // Closing repeats the first colour at the end, making four stops out of three. A conic gradient
  // needs this, because its end meets its start and would otherwise show a hard seam.
  const colors = [...aurora, ...(isClosed ? [aurora[0]] : [])].map((color) => color(opacity));
  return image(`${kind}, ${colors.join(', ')})`);
};

/** The ground of the tiles whose marks would be lost on the theme's own. */
const night = 'hsl(240 12% 14%)';
/**
 * Draws the layer once in a square of this many pixels and lets the browser repeat it. A size of
 * 22 puts a dot every 22 pixels.
 */
const marks = (layer: string, size: number): CSSProperties => ({
  backgroundImage: layer,
  backgroundSize: `${size}px ${size}px`,
});

/**
 * Tiles appear in this order within their category.
 */
export const wallpaperPresets: readonly WallpaperPreset[] = [
  {
    id: 'aurora',
    name: text('Aurora'),
    cat: 'dynamic',
    style: image(glow('120% 120%', '50% 0%', accent(0.16), 55)),
    swatch: image(glow('120% 120%', '50% 0%', accent(0.5), 60)),
  },
  {
    id: 'mesh',
    name: text('Mesh'),
    cat: 'dynamic',
    style: image(
      glow('40% 50%', '15% 10%', aurora[0](0.18), 60),
      glow('45% 55%', '85% 25%', aurora[1](0.16), 60),
      glow('50% 60%', '50% 100%', aurora[2](0.14), 60),
    ),
    swatch: auroraBlend('linear-gradient(135deg', 0.7),
  },
  {
    id: 'halo',
    name: text('Halo'),
    cat: 'dynamic',
    style: image(
      glow('60% 45%', '50% 105%', accent(0.22), 65),
      glow('50% 40%', '50% -5%', aurora[1](0.14), 60),
    ),
    swatch: image(glow('80% 60%', '50% 100%', accent(0.6), 70)),
  },
  {
    id: 'prism',
    name: text('Prism'),
    cat: 'dynamic',
    style: auroraBlend('conic-gradient(from 220deg at 50% 50%', 0.1, true),
    swatch: auroraBlend('conic-gradient(from 220deg at 50% 50%', 0.7, true),
  },
  {
    id: 'dusk',
    name: text('Dusk'),
    cat: 'colors',
    style: blend(160, '245 40% 12%', '260 35% 8%'),
    swatch: blend(160, '245 40% 22%', '260 35% 12%'),
  },
  {
    id: 'sunset',
    name: text('Sunset'),
    cat: 'colors',
    style: blend(160, '18 55% 14%', '330 40% 10%'),
    swatch: blend(160, '18 70% 40%', '330 50% 30%'),
  },
  {
    id: 'forest',
    name: text('Forest'),
    cat: 'colors',
    style: blend(160, '165 35% 10%', '190 35% 8%'),
    swatch: blend(160, '165 45% 28%', '190 45% 20%'),
  },
  {
    id: 'ocean',
    name: text('Ocean'),
    cat: 'colors',
    style: blend(170, '210 50% 11%', '190 45% 7%'),
    swatch: blend(170, '210 60% 30%', '190 55% 18%'),
  },
  {
    id: 'rose',
    name: text('Rosé'),
    cat: 'colors',
    style: blend(165, '340 35% 13%', '300 28% 9%'),
    swatch: blend(165, '340 55% 38%', '300 40% 24%'),
  },
  {
    id: 'gold',
    name: text('Gold'),
    cat: 'colors',
    style: blend(165, '40 45% 12%', '20 35% 8%'),
    swatch: blend(165, '40 70% 38%', '20 55% 22%'),
  },
  {
    id: 'graphite',
    name: text('Graphite'),
    cat: 'colors',
    style: { backgroundColor: 'hsl(var(--canvas))' },
    swatch: { backgroundColor: 'hsl(240 10% 18%)' },
  },
  {
    id: 'dots',
    name: text('Dots'),
    cat: 'patterns',
    style: marks(`radial-gradient(${accent(0.14)} 1.5px, transparent 2px)`, 22),
    swatch: image(`radial-gradient(circle, ${accent(0.8)} 5px, ${night} 6px)`),
  },
  {
    id: 'grid',
    name: text('Grid'),
    cat: 'patterns',
    style: marks(
      ['', '90deg, ']
        .map((angle) => `linear-gradient(${angle}${foreground(0.05)} 1px, transparent 1px)`)
        .join(', '),
      28,
    ),
    swatch: {
      backgroundColor: night,
      backgroundImage: 'repeating-linear-gradient(hsl(0 0% 40% / 0.6) 0 1px, transparent 1px 8px)',
    },
  },
  {
    id: 'lines',
    name: text('Lines'),
    cat: 'patterns',
    style: image(`repeating-linear-gradient(45deg, ${accent(0.07)} 0 2px, transparent 2px 16px)`),
    swatch: image(`repeating-linear-gradient(45deg, ${accent(0.8)} 0 2px, ${night} 2px 10px)`),
  },
  {
    id: 'waves',
    name: text('Waves'),
    cat: 'patterns',
    style: image(
      `repeating-radial-gradient(circle at 0 0, transparent 0 24px, ${aurora[1](0.06)} 24px 26px)`,
    ),
    swatch: image(
      `repeating-radial-gradient(circle at 0 0, ${night} 0 8px, ${aurora[1](0.7)} 8px 10px)`,
    ),
  },
  {
    id: 'check',
    name: text('Checker'),
    cat: 'patterns',
    style: marks(`repeating-conic-gradient(${foreground(0.035)} 0 25%, transparent 0 50%)`, 34),
    swatch: marks(`repeating-conic-gradient(hsl(0 0% 45% / 0.7) 0 25%, ${night} 0 50%)`, 12),
  },
];

/**
 * Undefined for a missing id and also for one that is not in the list, so a record naming an
 * unknown preset simply gets no ground.
 */
export function findWallpaperPreset(id: string | null | undefined): WallpaperPreset | undefined {
  return wallpaperPresets.find((preset) => preset.id === id);
}
