/*
 * Sounds two falling tones with a vibration at once and then every 2.2 seconds until stopped; the
 * shared interval handle makes a second start do nothing.
 */
import { playTone } from '@/appearance/sounds';
import { haptic } from '@/ui/haptics';

const REPEAT_MS = 2200;

let repetition: ReturnType<typeof setInterval> | null = null;

function ring(): void {
  playTone(680, 680, 0.45, 0.1);
  playTone(540, 540, 0.45, 0.1, 0.5);
  haptic([350, 250, 350]);
}

export function startRingtone(): void {
  if (repetition !== null) return;
  ring();
  repetition = setInterval(ring, REPEAT_MS);
}

export function stopRingtone(): void {
  if (repetition !== null) clearInterval(repetition);
  repetition = null;
  haptic(0);
}
