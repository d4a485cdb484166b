import { onPageEvent } from '@/lib/pageEvents';
import { isPageCovered } from '@/page/pageCover';

let playing: HTMLMediaElement | null = null;

/** Loops without sound, and the voices of a call, disturb nobody. */
const isRecording = ({ paused, muted, volume, srcObject }: HTMLMediaElement) =>
  !paused && !muted && volume > 0 && srcObject === null;

/** Whoever records or calls is heard alone. */
export function pausePlaying(): void {
  // A message that is read aloud. Not every browser has voices.
  globalThis.speechSynthesis?.cancel();
  if (playing !== null && isRecording(playing)) playing.pause();
}

/** Whatever starts to sound pauses what sounded before, wherever in the app both are. */
function onSound({ target }: Event): void {
  if (!(target instanceof HTMLMediaElement) || !isRecording(target)) return;
  // Nobody has pressed it now: it took its time to load, or a key of the headphones has started it again.
  if (isPageCovered()) target.pause();
  else if (target !== playing) {
    pausePlaying();
    playing = target;
  }
}

// These events do not bubble, but they come down from the document.
document.addEventListener('play', onSound, true);
document.addEventListener('volumechange', onSound, true);
onPageEvent('osmire:call-begins', pausePlaying);
