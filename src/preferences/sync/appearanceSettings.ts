/*
 * Carries the look and behaviour of the app between this device and the `appearance` section of
 * the preferences. A change in one of the watched stores leads `keepLatest` to the snapshot, which
 * gathers the values of those stores under one stamp; a section from the server goes the other
 * way, through the setters of the same stores. Both directions pass the theme through
 * `usableSettings`.
 */
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { usePerfStore } from '@/appearance/perfStore';
import { setSoundsEnabled, soundsEnabled, useSoundStore } from '@/appearance/sounds';
import { usableSettings, useThemeStore } from '@/appearance/themeStore';
import type { Preferences } from '@/contract/preferences';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { watchFields } from './keepInStep';
import { keepLatest } from './stampedSettings';

type Appearance = NonNullable<Preferences['appearance']>;

export function buildAppearanceSnapshot(stamp: number): { appearance: Appearance } {
  // The picture itself never leaves the device.
  const { customBg: _picture, background, ...theme } = usableSettings(useThemeStore.getState());
  const { motion, mediaAutoload } = usePerfStore.getState();
  return {
    appearance: {
      ...theme,
      background: background === 'custom' ? 'mono' : background,
      motion,
      mediaAutoload,
      interfaceSounds: soundsEnabled(),
      privacyScreen: useChatPrefsStore.getState().privacyScreen,
      easyMode: useEasyModeStore.getState().enabled,
      updatedAt: stamp,
    },
  };
}

/** Whatever is missing or of no use stays as it is here. */
export function applyAppearanceSnapshot(appearance: Appearance): void {
  // `bubbleRadius` is held back from the plain `setState` because it has a setter of its own.
  const { customBg: _picture, background, bubbleRadius, ...theme } = usableSettings(appearance);
  const { background: ownBackground, setBubbleRadius } = useThemeStore.getState();
  // A device with its own picture sends `mono` in place of `custom`. Without this check, that
  // `mono` would come back and replace the picture here.
  const hasOwnPicture = ownBackground === 'custom';
  const isPreset = background !== undefined && background !== 'custom';
  useThemeStore.setState({ ...theme, ...(isPreset && !hasOwnPicture && { background }) });
  if (bubbleRadius !== undefined) setBubbleRadius(bubbleRadius);

  const { setMotion, setMediaAutoload } = usePerfStore.getState();
  const switches: [unknown, (on: boolean) => void][] = [
    [appearance.motion, setMotion],
    [appearance.mediaAutoload, setMediaAutoload],
    [appearance.interfaceSounds, setSoundsEnabled],
    [appearance.privacyScreen, useChatPrefsStore.getState().setPrivacyScreen],
    [appearance.easyMode, useEasyModeStore.getState().setEnabled],
  ];
  // The test is for the type and not for truth: `false` has to be applied, while a missing value
  // must change nothing.
  for (const [value, set] of switches) if (typeof value === 'boolean') set(value);
}

export function keepAppearance(userId: number): () => void {
  return keepLatest(userId, {
    storageKey: 'osmire.appearance.updatedAt',
    // A missing or unreadable stamp counts as 0.
    stampOf: ({ appearance }) => Number(appearance?.updatedAt) || 0,
    apply: ({ appearance }) => {
      if (appearance) applyAppearanceSnapshot(appearance);
    },
    snapshot: buildAppearanceSnapshot,
    // The chat preferences also hold things like muted conversations, so just `privacyScreen` is
    // watched there; a mute must not pass for a change of appearance.
    watch: (onChange) => [
      useThemeStore.subscribe(onChange),
      usePerfStore.subscribe(onChange),
      watchFields(useChatPrefsStore, ['privacyScreen'], onChange),
      watchFields(useEasyModeStore, ['enabled'], onChange),
      watchFields(useSoundStore, ['enabled'], onChange),
    ],
  });
}
