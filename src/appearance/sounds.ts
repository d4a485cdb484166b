/*
 * Plays short synthesised tones for sent and received messages and keeps the two settings behind
 * them, in a store and in storage. A message tone first passes `mayPlay`, which checks the setting
 * and the quiet time, then takes its frequencies from the table of the chosen style and goes to
 * `playTone`. That function asks neither, so its direct callers sound whatever the setting. All
 * tones share one audio context, created with the first of them.
 */
import { create } from 'zustand';
import { safeStorage } from '@/lib/storage';

export type SoundStyle = 'pop' | 'chime' | 'pulse';
type Glide = readonly [from: number, to: number];

const ENABLED_KEY = 'osmire.sounds';
const STYLE_KEY = 'osmire.soundstyle';

interface SoundSettings {
  enabled: boolean;
  style: SoundStyle;
}

/**
 * Sounds are on unless `off` is stored, and an unknown style becomes `pop`.
 */
function storedSettings(): SoundSettings {
  const style = safeStorage.get(STYLE_KEY);
  return {
    enabled: safeStorage.get(ENABLED_KEY) !== 'off',
    style: style === 'chime' || style === 'pulse' ? style : 'pop',
  };
}

export const useSoundStore = create<SoundSettings>()(storedSettings);

/** After another tab has changed one of them. */
export function rereadSounds(): void {
  useSoundStore.setState(storedSettings());
}

const tones: Record<SoundStyle, { send: Glide; receive: readonly [Glide, Glide] }> = {
  pop: {
    send: [620, 980],
    receive: [
      [880, 660],
      [1100, 880],
    ],
  },
  chime: {
    send: [880, 1320],
    receive: [
      [1320, 1100],
      [990, 880],
    ],
  },
  pulse: {
    send: [440, 520],
    receive: [
      [520, 440],
      [390, 330],
    ],
  },
};

export function soundsEnabled(): boolean {
  return useSoundStore.getState().enabled;
}

export function setSoundsEnabled(enabled: boolean): void {
  safeStorage.set(ENABLED_KEY, enabled ? 'on' : 'off');
  useSoundStore.setState({ enabled });
}

function getSoundStyle(): SoundStyle {
  return useSoundStore.getState().style;
}

export function setSoundStyle(style: SoundStyle): void {
  safeStorage.set(STYLE_KEY, style);
  useSoundStore.setState({ style });
}

/** Browsers hold audio back until the first touch or key press. */
const LONGEST_HOLD_MS = 500;

let sharedContext: AudioContext | null = null;

function audioContext(): AudioContext | null {
  try {
    sharedContext ??= new AudioContext();
    if (sharedContext.state === 'suspended') sharedContext.resume().catch(() => undefined);
    return sharedContext;
  } catch {
    // Without audio the tones are silently skipped.
    return null;
  }
}

/** One soft sine tone. Frequencies in Hz, times in seconds. */
export function playTone(
  from: number,
  to: number,
  duration: number,
  peak: number,
  delay = 0,
): void {
  const context = audioContext();
  if (context === null) return;
  // Counted on the clock of the context, which stands still while it is suspended.
  const start = context.currentTime + delay;
  const end = start + duration;

  const oscillator = context.createOscillator();
  oscillator.type = 'sine';
  oscillator.frequency.setValueAtTime(from, start);
  oscillator.frequency.exponentialRampToValueAtTime(to, end);

  const gain = context.createGain();
  // An exponential ramp cannot start from or reach zero, so 0.0001 stands for silence at both
  // ends. The rise of 12 ms avoids a click.
  gain.gain.setValueAtTime(0.0001, start);
  gain.gain.exponentialRampToValueAtTime(peak, start + 0.012);
  gain.gain.exponentialRampToValueAtTime(0.0001, end);

  oscillator.connect(gain).connect(context.destination);
  oscillator.start(start);
  // Runs a little past the fade, so that the cut falls into silence.
  oscillator.stop(end + 0.02);

  // Or the first touch would set off everything that was to sound since the page opened, all at once.
  const dropIfHeldBack = () => {
    if (context.state === 'suspended') gain.disconnect();
  };
  if (context.state === 'suspended') setTimeout(dropIfHeldBack, LONGEST_HOLD_MS);
}

const QUIET_MS = 350;
/**
 * Lets the first tone through even when the page is younger than the quiet time.
 */
let lastTone = Number.NEGATIVE_INFINITY;

/** A burst of messages sounds once. */
function mayPlay(): boolean {
  // Asked before the time is noted, so a muted message does not use up the quiet time of the next
  // one.
  if (!soundsEnabled()) return false;
  const now = performance.now();
  if (now - lastTone < QUIET_MS) return false;
  lastTone = now;
  return true;
}

export function playSendTone(): void {
  if (!mayPlay()) return;
  playTone(...tones[getSoundStyle()].send, 0.09, 0.045);
}

/**
 * Asks once for both notes, or the second would be swallowed. It starts after 0.07 s, while the
 * first of 0.08 s is fading.
 */
export function playReceiveTone(): void {
  if (!mayPlay()) return;
  const [first, second] = tones[getSoundStyle()].receive;
  playTone(...first, 0.08, 0.04);
  playTone(...second, 0.07, 0.03, 0.07);
}
