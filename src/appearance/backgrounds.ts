/*
 * Holds the built-in backgrounds and looks them up by id. Each preset carries a dark base, three
 * aurora colours and a gradient for the picker. The theme code reads base and aurora, and the
 * accent code takes its hue from the first aurora colour, so changing that one also shifts accents
 * and light backgrounds.
 */
import { text } from '@/i18n/text';

/** Colours are texts of hue, saturation and lightness, as the stylesheet's variables hold them. */
interface BackgroundPreset {
  id: string;
  /** English; translated where it is shown. */
  name: string;
  /**
   * Used as it is only in dark themes, hence the low lightness.
   */
  base: string;
  aurora: readonly [string, string, string];
  /** A CSS background for the picker. */
  swatch: string;
}

const swatch = (...colors: string[]) =>
  `linear-gradient(135deg, ${colors.map((color) => `hsl(${color})`).join(', ')})`;

/**
 * Stands apart from the list because `presetById` falls back to it.
 */
const blue: BackgroundPreset = {
  id: 'aurora',
  name: text('Blue'),
  base: '215 23% 5%',
  aurora: ['207 95% 58%', '190 90% 52%', '225 88% 60%'],
  swatch: swatch('207 95% 58%', '190 90% 52%', '225 88% 60%'),
};

export const backgroundPresets: readonly BackgroundPreset[] = [
  blue,
  {
    id: 'nebula',
    name: text('Nebula'),
    base: '262 30% 6%',
    aurora: ['280 92% 66%', '210 92% 62%', '330 88% 64%'],
    swatch: swatch('280 92% 64%', '210 92% 60%', '330 88% 62%'),
  },
  {
    id: 'ocean',
    name: text('Ocean'),
    base: '215 35% 6%',
    aurora: ['200 95% 60%', '220 90% 64%', '170 85% 52%'],
    swatch: swatch('200 95% 58%', '220 90% 62%', '170 85% 50%'),
  },
  {
    id: 'sunset',
    name: text('Sunset'),
    base: '300 28% 6%',
    aurora: ['18 95% 62%', '338 88% 64%', '280 85% 62%'],
    swatch: swatch('18 95% 60%', '338 88% 62%', '280 85% 60%'),
  },
  {
    id: 'ember',
    name: text('Ember'),
    base: '10 30% 6%',
    aurora: ['12 92% 58%', '35 95% 60%', '350 85% 58%'],
    swatch: swatch('12 92% 56%', '35 95% 58%', '350 85% 56%'),
  },
  {
    id: 'mono',
    name: text('Minimal'),
    base: '240 14% 6%',
    aurora: ['240 20% 50%', '240 16% 40%', '240 18% 46%'],
    swatch: swatch('240 12% 30%', '240 10% 18%'),
  },
];

export function presetById(id: string): BackgroundPreset {
  // Ids not in the list, `custom` among them, get blue.
  return backgroundPresets.find((preset) => preset.id === id) ?? blue;
}

/** The hue of a preset's first aurora colour. */
export function presetHue(preset: BackgroundPreset): number {
  // `parseInt` stops at the first space: `207 95% 58%` gives 207.
  return Number.parseInt(preset.aurora[0], 10);
}
