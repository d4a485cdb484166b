import { hslToRgb } from '@/appearance/accent';

/** A style variable that holds hue, saturation and lightness, in the notation that the programs around the page take. */
export function cssHslVarToHex(name: string): string | null {
  const value = getComputedStyle(document.documentElement).getPropertyValue(name).trim();
  const parts = /^([\d.]+)\s+([\d.]+)%\s+([\d.]+)%$/.exec(value)?.slice(1).map(Number);
  if (parts === undefined || parts.some(Number.isNaN)) return null;
  const [h = 0, s = 0, l = 0] = parts;
  const hex = (channel: number) =>
    Math.round(channel * 255)
      .toString(16)
      .padStart(2, '0');
  return `#${hslToRgb({ h, s, l }).map(hex).join('')}`;
}
