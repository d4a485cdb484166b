/*
 * Finds an accent colour for the chosen background and does the colour arithmetic behind it.
 * `accentFromBackground` picks the source: a custom picture is shrunk, averaged and passed through
 * `rgbToHsl`, while a preset lends only its hue. `ensureAccentContrast` goes the other way,
 * through `hslToRgb` and the luminance, to find a lightness that carries white text.
 */
import { presetById, presetHue } from './backgrounds';

/** Hue in degrees, saturation and lightness in percent. */
export interface Accent {
  h: number;
  s: number;
  l: number;
}

export const defaultAccent: Accent = { h: 207, s: 88, l: 58 };

const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));

/** Red, green and blue, from 0 to 1. */
export function hslToRgb({ h, s, l }: Accent): [number, number, number] {
  const hue = ((h % 360) + 360) % 360;
  const lightness = clamp(l, 0, 100) / 100;
  // How far a channel may lie above or below the lightness without leaving 0 to 1.
  const reach = (clamp(s, 0, 100) / 100) * Math.min(lightness, 1 - lightness);
  const channel = (offset: number) => {
    // Hue 120 at full saturation and lightness 50: red has sector 4 and gets 0.5 - 0.5 = 0, green
    // wraps to sector 0 and gets 0.5 + 0.5 = 1.
    const sector = (offset + hue / 30) % 12;
    return lightness - reach * Math.max(-1, Math.min(sector - 3, 9 - sector, 1));
  };
  return [channel(0), channel(8), channel(4)];
}

function luminance(accent: Accent): number {
  // The weights below hold for linear light, so the sRGB curve is undone first.
  const [r, g, b] = hslToRgb(accent).map((value) =>
    value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4,
  ) as [number, number, number];
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

/**
 * Contrast ratio as WCAG defines it: 21 on black, 1 on white.
 */
const whiteTextContrast = (accent: Accent) => 1.05 / (luminance(accent) + 0.05);

/** Deepens an accent until white text on it reads well. */
export function ensureAccentContrast(accent: Accent): Accent {
  const wanted = 5.5;
  if (whiteTextContrast(accent) >= wanted) return accent;
  let low = 0;
  let high = clamp(accent.l, 0, 100);
  // Halving keeps `low` dark enough and `high` too light; 16 rounds narrow 100 points to under
  // 0.002.
  for (let i = 0; i < 16; i += 1) {
    const middle = (low + high) / 2;
    if (whiteTextContrast({ ...accent, l: middle }) >= wanted) low = middle;
    else high = middle;
  }
  // Rounded down, since rounding up could step back over the limit.
  return { ...accent, l: Math.floor(low * 100) / 100 };
}

export function rgbToHsl(red: number, green: number, blue: number): Accent {
  const [r, g, b] = [red / 255, green / 255, blue / 255];
  const max = Math.max(r, g, b);
  const min = Math.min(r, g, b);
  const range = max - min;
  const lightness = (max + min) / 2;
  // A grey has no hue, and the divisions by `range` below would fail.
  if (range === 0) return { h: 0, s: 0, l: Math.round(lightness * 100) };
  let sector: number;
  // Adding 6 keeps the hue from going negative: 255, 0, 128 gives 330, not -30.
  if (max === r) sector = (g - b) / range + (g < b ? 6 : 0);
  else if (max === g) sector = (b - r) / range + 2;
  else sector = (r - g) / range + 4;
  return {
    h: Math.round(sector * 60),
    s: Math.round((range / (1 - Math.abs(2 * lightness - 1))) * 100),
    l: Math.round(lightness * 100),
  };
}

/** The accent of a picture: the average of its colourful pixels, brought to where an accent can be seen. */
export async function accentFromImage(url: string): Promise<Accent> {
  const image = new Image();
  // Pixels of a picture from another origin can be read only if it was loaded with CORS.
  image.crossOrigin = 'anonymous';
  image.src = url;
  await image.decode();

  const side = 24;
  const canvas = document.createElement('canvas');
  canvas.width = side;
  canvas.height = side;
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (context === null) return defaultAccent;
  context.drawImage(image, 0, 0, side, side);
  const { data } = context.getImageData(0, 0, side, side);

  const all = [0, 0, 0, 0] as [number, number, number, number];
  const colorful = [0, 0, 0, 0] as [number, number, number, number];
  for (let i = 0; i < data.length; i += 4) {
    const [r = 0, g = 0, b = 0] = data.subarray(i, i + 3);
    const isColorful = Math.max(r, g, b) - Math.min(r, g, b) >= 18;
    for (const sum of isColorful ? [all, colorful] : [all]) {
      sum[0] += r;
      sum[1] += g;
      sum[2] += b;
      sum[3] += 1;
    }
  }
  // Greys count only where no pixel is colourful.
  const [r, g, b, count] = colorful[3] > 0 ? colorful : all;
  const { h, s, l } = rgbToHsl(r / count, g / count, b / count);
  return { h, s: clamp(s, 62, 95), l: clamp(l, 55, 72) };
}

/**
 * A picture that can't be loaded or read gives the default accent.
 */
function accentFromImageOrDefault(url: string): Promise<Accent> {
  return accentFromImage(url).catch(() => defaultAccent);
}

export async function accentFromBackground({
  background,
  customBg,
}: {
  background: string;
  customBg: string | null;
}): Promise<Accent> {
  if (background === 'custom' && customBg) return accentFromImageOrDefault(customBg);
  return { h: presetHue(presetById(background)), s: 88, l: 66 };
}
