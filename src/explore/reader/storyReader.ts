import { createStore, type StoreApi } from 'zustand/vanilla';
import { fetchStorySpeech } from '@/explore/feed/exploreApi';
import { isAbort } from '@/lib/isAbort';
import { speechErrorCode } from './speechWording';

export interface ReaderState {
  /** The story that is read. */
  postId: string | null;
  status: 'idle' | 'loading' | 'playing' | 'paused' | 'error';
  /** Why it cannot be read. */
  error: string;
  /** Seconds. */
  position: number;
  /** Seconds; 0 until it is known. */
  duration: number;
}

export interface StoryReader extends StoreApi<ReaderState> {
  /** For the `ref` of the one element that everything is heard from. */
  attach: (audio: HTMLAudioElement | null) => (() => void) | undefined;
  toggle: (postId: string) => Promise<void>;
  stop: () => void;
  /** To a fraction of the whole. */
  seek: (fraction: number) => void;
}

const idle: ReaderState = { postId: null, status: 'idle', error: '', position: 0, duration: 0 };

const MOST_CLIPS = 20;

/** One sample at 44,100 Hz. */
const SILENCE =
  'data:audio/wav;base64,UklGRigAAABXQVZFZm10IBIAAAABAAEARKwAAIhYAQACABAAAABkYXRhAgAAAAEA';

/**
 * Safari lets each element sound only after it has played during a press. The story comes later than that, so silence
 * plays on the element that will read it.
 */
function unlockAudioPlayback(audio: HTMLAudioElement): void {
  audio.muted = true;
  audio.src = SILENCE;
  audio.play().catch(() => undefined);
}

/** Reads one story at a time. */
export function createStoryReader(): StoryReader {
  const store = createStore<ReaderState>()(() => idle);
  const { getState: now, setState: set } = store;
  /** The oldest first. */
  const clips = new Map<string, Blob>();
  let element: HTMLAudioElement | null = null;
  let address: string | null = null;
  /** Whose clip is in the element: the one before goes on until the next has come. */
  let heardId: string | null = null;
  /** Raised by every press that makes earlier ones void. */
  let turn = 0;
  let request: AbortController | null = null;

  function releaseClip(): void {
    if (address !== null) URL.revokeObjectURL(address);
    address = null;
    heardId = null;
  }

  async function play(audio: HTMLAudioElement, postId: string, clip: Blob): Promise<void> {
    const mine = turn;
    releaseClip();
    address = URL.createObjectURL(clip);
    heardId = postId;
    audio.muted = false;
    audio.src = address;
    try {
      await audio.play();
      if (mine === turn) set({ status: 'playing' });
    } catch (error) {
      // A call has begun while it was loading.
      const isPaused = isAbort(error) && audio.paused;
      if (mine !== turn) return;
      set(isPaused ? { status: 'paused' } : { status: 'error', error: 'EXPLORE_TTS_PLAYBACK' });
    }
  }

  async function fetchClip(postId: string): Promise<Blob | null> {
    const mine = turn;
    request = new AbortController();
    try {
      const clip = await fetchStorySpeech(postId, request.signal);
      if (mine !== turn) return null;
      const [oldest] = clips.keys();
      if (clips.size >= MOST_CLIPS && oldest !== undefined) clips.delete(oldest);
      clips.set(postId, clip);
      return clip;
    } catch (error) {
      if (mine === turn) set({ status: 'error', error: speechErrorCode(error) });
      return null;
    }
  }

  function stop(): void {
    turn += 1;
    request?.abort();
    request = null;
    element?.pause();
    element?.removeAttribute('src');
    element?.load();
    releaseClip();
    set(idle);
  }

  return {
    ...store,
    stop,

    attach(audio) {
      element = audio;
      if (audio === null) return undefined;
      const gone = new AbortController();
      const on = (name: string, run: () => void) =>
        audio.addEventListener(name, () => heardId !== null && heardId === now().postId && run(), {
          signal: gone.signal,
        });
      const follow = () =>
        set({
          position: audio.currentTime,
          duration: Number.isFinite(audio.duration) ? audio.duration : 0,
        });
      for (const name of ['timeupdate', 'seeked', 'loadedmetadata', 'durationchange']) {
        on(name, follow);
      }
      // Another sound of the app, or a key of the headphones, may do both.
      on('pause', () => now().status === 'playing' && set({ status: 'paused' }));
      on('play', () => now().status === 'paused' && set({ status: 'playing' }));
      audio.addEventListener(
        'ended',
        () => {
          if (heardId === null) return;
          turn += 1;
          request = null;
          releaseClip();
          set(idle);
        },
        { signal: gone.signal },
      );
      return () => {
        gone.abort();
        stop();
        element = null;
      };
    },

    async toggle(postId) {
      const audio = element;
      if (audio === null) return;
      const { status, postId: current } = now();
      if (postId === current) {
        if (status === 'loading') return stop();
        if (status === 'playing') return audio.pause();
        if (status === 'paused') {
          set({ error: '' });
          return audio.play().catch(() => set({ status: 'error', error: 'EXPLORE_TTS_PLAYBACK' }));
        }
        clips.delete(postId);
      }
      turn += 1;
      request?.abort();
      set({ ...idle, postId, status: 'loading' });
      const known = clips.get(postId);
      if (known === undefined && audio.paused) {
        releaseClip();
        unlockAudioPlayback(audio);
      }
      const clip = known ?? (await fetchClip(postId));
      if (clip !== null) await play(audio, postId, clip);
    },

    seek(fraction) {
      if (element === null || !Number.isFinite(element.duration) || element.duration <= 0) return;
      element.currentTime = Math.min(1, Math.max(0, fraction)) * element.duration;
    },
  };
}
