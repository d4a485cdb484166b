/*
 * Holds the look of the app as a store that is saved in the browser. On loading, a record of
 * another version first passes `migrate`, then `usableSettings` picks the fields that hold valid
 * values, and these are laid over the defaults. The defaults are worked out once, when the module
 * loads, with glass chosen by the abilities of the device. Nothing here touches the page.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { isRecord } from '@/lib/isRecord';
import { storedState } from '@/lib/storedState';
import type { Accent } from './accent';

export type ThemeMode = 'system' | 'light' | 'dark' | 'amoled';
export type GlassLevel = 'low' | 'medium' | 'high';
export type TextScale = 'sm' | 'md' | 'lg' | 'xl';
export type BubbleStyle = 'gradient' | 'solid' | 'glass';
export type Density = 'cozy' | 'compact';
export type AppFont = 'inter' | 'system' | 'serif' | 'mono';

export interface ThemeSettings {
  mode: ThemeMode;
  /** Null for the default accent. */
  accent: Accent | null;
  glass: boolean;
  glassLevel: GlassLevel;
  aurora: boolean;
  /** The id of a preset, or `custom`. */
  background: string;
  customBg: string | null;
  /** Tints backgrounds and surfaces with the accent. */
  accentSync: boolean;
  textScale: TextScale;
  /** In rem. */
  bubbleRadius: number;
  bubbleStyle: BubbleStyle;
  density: Density;
  font: AppFont;
  /**
   * Shows a light theme as dark from 19:00 to 07:00, without changing the mode.
   */
  autoNight: boolean;
}

export interface ThemeState extends ThemeSettings {
  setMode: (mode: ThemeMode) => void;
  setAccent: (accent: Accent | null) => void;
  setGlass: (glass: boolean) => void;
  setGlassLevel: (level: GlassLevel) => void;
  setAurora: (aurora: boolean) => void;
  setBackground: (background: string) => void;
  setCustomBg: (url: string | null) => void;
  setAccentSync: (accentSync: boolean) => void;
  setTextScale: (scale: TextScale) => void;
  setBubbleRadius: (rem: number) => void;
  setBubbleStyle: (style: BubbleStyle) => void;
  setDensity: (density: Density) => void;
  setFont: (font: AppFont) => void;
  setAutoNight: (autoNight: boolean) => void;
  reset: () => void;
}

/**
 * Fields that not all browsers offer, hence optional.
 */
interface DeviceHints extends Navigator {
  deviceMemory?: number;
  connection?: { saveData?: boolean };
}

/** Frosted glass costs graphics power: how much of it this device is trusted with. */
function detectGlassDefaults(): Pick<ThemeSettings, 'glass' | 'glassLevel'> {
  if (typeof window === 'undefined') return { glass: true, glassLevel: 'medium' };
  // A wish for less transparency outweighs whatever the hardware could do.
  if (window.matchMedia('(prefers-reduced-transparency: reduce)').matches) {
    return { glass: false, glassLevel: 'low' };
  }
  const { hardwareConcurrency, deviceMemory, connection } = navigator as DeviceHints;
  // An unknown or zero value counts as 8, so a browser that keeps quiet about memory is not marked
  // down for it.
  const cores = hardwareConcurrency || 8;
  const memory = deviceMemory || 8;
  // 4 cores give `low` whatever the memory, 6 cores with 8 GB give `medium`, and `high` takes at
  // least 8 of both.
  if (connection?.saveData || cores <= 4 || memory <= 2) return { glass: true, glassLevel: 'low' };
  return { glass: true, glassLevel: cores >= 8 && memory >= 8 ? 'high' : 'medium' };
}

const defaults: ThemeSettings = {
  mode: 'system',
  accent: null,
  ...detectGlassDefaults(),
  aurora: true,
  background: 'aurora',
  customBg: null,
  accentSync: false,
  textScale: 'md',
  bubbleRadius: 1.3,
  bubbleStyle: 'solid',
  density: 'cozy',
  font: 'inter',
  autoNight: false,
};

const isBoolean = (value: unknown) => typeof value === 'boolean';
/**
 * Unlike the global `isFinite`, this converts nothing: the string `"5"` fails, as do NaN and null.
 */
const isNumber = (value: unknown) => Number.isFinite(value);
const oneOf =
  (...values: string[]) =>
  (value: unknown) =>
    values.includes(value as string);

/**
 * The type asks for a check per setting, so a new setting without one does not compile. The keys
 * also decide what is read from a record at all.
 */
const usable: { [K in keyof ThemeSettings]: (value: unknown) => boolean } = {
  mode: oneOf('system', 'light', 'dark', 'amoled'),
  accent: (value) =>
    value === null ||
    (isRecord(value) && isNumber(value.h) && isNumber(value.s) && isNumber(value.l)),
  glass: isBoolean,
  glassLevel: oneOf('low', 'medium', 'high'),
  aurora: isBoolean,
  background: (value) => typeof value === 'string',
  customBg: (value) => value === null || typeof value === 'string',
  accentSync: isBoolean,
  textScale: oneOf('sm', 'md', 'lg', 'xl'),
  bubbleRadius: isNumber,
  bubbleStyle: oneOf('gradient', 'solid', 'glass'),
  density: oneOf('cozy', 'compact'),
  font: oneOf('inter', 'system', 'serif', 'mono'),
  autoNight: isBoolean,
};

/** What a stored record still says; a damaged or missing field is left out, and so keeps its default. */
export function usableSettings(stored: unknown): Partial<ThemeSettings> {
  if (!isRecord(stored)) return {};
  return Object.fromEntries(
    Object.entries(usable).flatMap(([key, isUsable]) =>
      isUsable(stored[key]) ? [[key, stored[key]]] : [],
    ),
  );
}

const SCHEMA_VERSION = 7;

/** Before version 7 the app knew neither glass levels nor the blue background. */
function migrate(stored: unknown, version: number): unknown {
  // A record that is current or newer, or no record at all, passes unchanged and is left to the
  // field checks.
  if (version >= SCHEMA_VERSION || !isRecord(stored)) return stored;
  // A missing background counts as `mono` and so turns into `aurora` below, while a chosen one
  // such as `nebula` stays. The glass fields come after the stored ones on purpose and replace
  // them.
  const { background = 'mono', bubbleStyle = 'solid' } = stored;
  return {
    ...stored,
    ...detectGlassDefaults(),
    aurora: true,
    background: background === 'mono' ? 'aurora' : background,
    bubbleStyle,
  };
}

export const useThemeStore = create<ThemeState>()(
  persist(
    (set) => ({
      ...defaults,
      setMode: (mode) => set({ mode }),
      setAccent: (accent) => set({ accent }),
      setGlass: (glass) => set({ glass }),
      setGlassLevel: (glassLevel) => set({ glassLevel }),
      setAurora: (aurora) => set({ aurora }),
      setBackground: (background) => set({ background }),
      // Picture and background change together: a picture selects `custom`, and null or an empty
      // address goes back to `mono`.
      setCustomBg: (customBg) => set({ customBg, background: customBg ? 'custom' : 'mono' }),
      setAccentSync: (accentSync) => set({ accentSync }),
      setTextScale: (textScale) => set({ textScale }),
      // Held between 0.6 and 1.6 rem: 3 becomes 1.6, and 0.2 becomes 0.6.
      setBubbleRadius: (rem) => set({ bubbleRadius: Math.min(1.6, Math.max(0.6, rem)) }),
      setBubbleStyle: (bubbleStyle) => set({ bubbleStyle }),
      setDensity: (density) => set({ density }),
      setFont: (font) => set({ font }),
      setAutoNight: (autoNight) => set({ autoNight }),
      // Merged into the state, so the setters stay.
      reset: () => set(defaults),
    }),
    {
      name: 'osmire.theme',
      version: SCHEMA_VERSION,
      storage: storedState(),
      migrate: (stored, version) => migrate(stored, version) as ThemeState,
      // Setters and defaults come from the current state; a stored key without a check cannot get
      // in or replace a setter.
      merge: (stored, current) => ({ ...current, ...usableSettings(stored) }),
    },
  ),
);
