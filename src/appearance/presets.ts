/*
 * Switches motion, media loading, glass, aurora and sounds together, to the sparing or the rich
 * end.
 */
import { usePerfStore } from './perfStore';
import { setSoundsEnabled } from './sounds';
import { useThemeStore } from './themeStore';

export function applyLowPowerPreset(): void {
  usePerfStore.setState({ motion: false, mediaAutoload: false });
  // The glass level stays as it was, which is why the other preset names its own.
  useThemeStore.setState({ glass: false, aurora: false });
  setSoundsEnabled(false);
}

export function applyFullEffectsPreset(): void {
  usePerfStore.setState({ motion: true, mediaAutoload: true });
  useThemeStore.setState({ glass: true, glassLevel: 'high', aurora: true });
  setSoundsEnabled(true);
}
