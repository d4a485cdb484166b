/*
 * Holds the ready-made looks and applies one to the theme store. A look is a fixed set of eight
 * settings, and each preset fills in the complete set, so the result does not depend on the preset
 * chosen before. The pictures are separate colours for the button and are not derived from the
 * look, so changing a look means checking its picture too.
 */
import { type ThemeSettings, useThemeStore } from '@/appearance/themeStore';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { toast } from '@/ui/overlays/toast';

/**
 * No key is optional here, so a preset that leaves one out does not compile. A setting added to
 * this list must be given in 'plain' and in the presets that do not build on it.
 */
type Look = Pick<
  ThemeSettings,
  | 'mode'
  | 'accent'
  | 'aurora'
  | 'glass'
  | 'glassLevel'
  | 'background'
  | 'accentSync'
  | 'bubbleStyle'
>;

interface ThemePreset {
  key: string;
  /** In English, as the description. */
  name: string;
  description: string;
  /** CSS colours of its picture: the ground, somebody's message and an own one. */
  picture: readonly [ground: string, incoming: string, outgoing: string];
  look: Look;
}

/**
 * The base that most presets spread and then override. Its null accent is a value of its own:
 * applying it clears an accent chosen earlier.
 */
const plain: Look = {
  mode: 'system',
  accent: null,
  aurora: false,
  glass: true,
  glassLevel: 'medium',
  background: 'mono',
  accentSync: false,
  bubbleStyle: 'solid',
};

/**
 * The key tells the buttons apart, and the order here is the order on the page. Classic follows
 * the system mode, so its picture has two stops at 50% that split the ground sharply into a light
 * and a dark half. Colours with a fourth part are translucent: '#80869280' is about half opaque
 * and lets both halves through.
 */
export const themePresets: readonly ThemePreset[] = [
  {
    key: 'classic',
    name: text('Classic'),
    description: text('Clean and familiar'),
    picture: ['linear-gradient(115deg, #eef2f6 50%, #1d2026 50%)', '#80869280', '#4a90d9'],
    look: plain,
  },
  {
    key: 'day',
    name: text('Day'),
    description: text('Bright and crisp'),
    picture: ['#eef3f8', '#fff', '#0c6bb8'],
    look: { ...plain, mode: 'light', accent: { h: 207, s: 88, l: 52 } },
  },
  {
    key: 'night',
    name: text('Night'),
    description: text('Calm low-light palette'),
    picture: ['#10141b', '#262c36', '#0a5fa8'],
    look: { ...plain, mode: 'dark', accent: { h: 207, s: 88, l: 58 } },
  },
  {
    key: 'tinted',
    name: text('Tinted'),
    description: text('Color-matched surfaces'),
    picture: ['linear-gradient(150deg, #33276b, #171236)', '#fff3', '#8d6cf5'],
    look: {
      mode: 'dark',
      accent: { h: 256, s: 88, l: 68 },
      aurora: true,
      glass: true,
      glassLevel: 'high',
      background: 'nebula',
      accentSync: true,
      bubbleStyle: 'glass',
    },
  },
  {
    key: 'amoled',
    name: text('AMOLED'),
    description: text('True black surfaces'),
    picture: ['#000', '#1c1f24', '#0a5fa8'],
    look: { ...plain, mode: 'amoled', accent: { h: 207, s: 92, l: 58 }, glassLevel: 'low' },
  },
];

/** Text size, corners, density, font, night mode and a stored photo stay as they are. */
export function applyThemePreset({ name, look }: ThemePreset): void {
  // setState merges the look into the state, so the eight values change in a single update and
  // other keys are kept. The background is among the eight, so a photo in use gives way to the
  // preset's ground while its data stays stored.
  useThemeStore.setState(look);
  toast.success(translate('{0} theme applied', [translate(name)]));
}
