import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { ChatMessage } from '@/contract/messages';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { describeMedia, type MessageMediaDescriptor } from '@/media/payload/mediaDescriptor';
import type { DisplayState } from '@/messaging/decrypt/displayResult';
import { isMessageEpochCurrent } from '@/messaging/decrypt/messageKeys';
import { isSameToRead } from '@/messaging/decrypt/plaintextCache';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { useAuthStore } from '@/session/authStore';
import { useWhenConnected } from '@/ui/useWhenConnected';
import { getCachedBlobUrl, pinBlobUrl, unpinBlobUrl } from './blobUrls';
import { isFastScrolling, onFastScrollChange } from './fastScroll';
import {
  forgetMessageMedia,
  isUndrawable,
  loadMessageMedia,
  mediaGeneration,
  mediaLoadKey,
  onMediaPurged,
} from './loadMessageMedia';
import { MediaLoadError } from './mediaLoadError';

/** What scrolls past faster than this, in milliseconds, is never loaded. */
const PAUSE = 30;
const PAUSE_AFTER_FLING = 60;

interface LoadResult {
  url: string | null;
  /**
   * `idle`: there is no file on the server yet. `deferred`: it waits for somebody to allow the download. `refused`: it is
   * here, but this browser cannot show it.
   */
  state: 'idle' | 'locked' | 'loading' | 'ready' | 'deferred' | 'error' | 'refused';
}

export interface MessageMedia extends LoadResult {
  descriptor: MessageMediaDescriptor;
  /** How the message reads that brings the keys of the file: it says why one is `locked`. */
  textState: DisplayState;
  /** Forgets what is kept of the file and loads it again. */
  retry: () => void;
  /** For the `onError` of an element that was given the address. */
  onElementError: () => void;
}

const without = (state: LoadResult['state']): LoadResult => ({ url: null, state });

/**
 * How often elements have refused a file, by load key. The first time the file may be damaged, and is loaded anew; then
 * it has a format that this browser lacks.
 */
const refusals = new Map<string, number>();
onMediaPurged(() => refusals.clear());

/** After a short rest, and not while the list is flying. */
function whenScrollRests(run: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stop = () => {};
  if (isFastScrolling()) {
    stop = onFastScrollChange((isFast) => {
      clearTimeout(timer);
      if (!isFast) timer = setTimeout(run, PAUSE_AFTER_FLING);
    });
  } else timer = setTimeout(run, PAUSE);
  return () => {
    clearTimeout(timer);
    stop();
  };
}

/** The same record until its file may be another: receipts and reactions bring new ones. */
function useFileOf(message: ChatMessage): ChatMessage {
  const [held, hold] = useState(message);
  const isSameFile =
    held === message ||
    (held.fileUrl === message.fileUrl &&
      held._localPreviewUrl === message._localPreviewUrl &&
      isSameToRead(held, message));
  if (isSameFile) return held;
  hold(message);
  return message;
}

interface LoadWork {
  message: ChatMessage;
  me: number;
  allowNetwork: boolean;
  describedAs: MessageMediaDescriptor['state'];
  mimeType: string | null;
  tries: number;
}

const timesRefused = ({ message, me }: LoadWork) => refusals.get(mediaLoadKey(message, me)) ?? 0;
const found = (work: LoadWork, url: string): LoadResult => ({
  url,
  state: timesRefused(work) > 1 || isUndrawable(url) ? 'refused' : 'ready',
});

/** What there is without waiting. */
function firstResult(work: LoadWork): LoadResult {
  const { message, me, describedAs, tries } = work;
  const { id, fileUrl, _localPreviewUrl: preview } = message;
  if (preview && timesRefused(work) === 0) return { url: preview, state: 'ready' };
  if (!fileUrl) return without('idle');
  if (describedAs === 'loading') return without('loading');
  if (describedAs === 'locked' || !isMessageEpochCurrent(message, me)) return without('locked');
  if (describedAs === 'error' && tries === 0) return without('error');
  const url = id < 0 ? undefined : getCachedBlobUrl(mediaLoadKey(message, me));
  return url === undefined ? without('loading') : found(work, url);
}

/** The file of a message for an element, for as long as the component is there. */
export function useMessageMedia(message: ChatMessage, allowNetwork = true): MessageMedia {
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  const keys = useE2eeStore(
    useShallow(({ privateKey, privateKeysByPublicKey, pqSecretKeyB64 }) => ({
      privateKey,
      privateKeysByPublicKey,
      pqSecretKeyB64,
    })),
  );
  const read = useDecryptedMessage(message);
  // Known from the first render on when the text of the message is.
  const descriptor = useMemo(() => describeMedia(message, read), [message, read]);
  // Comparing codes with somebody takes all addresses away, though the own keys stay as they are.
  const generation = useSyncExternalStore(onMediaPurged, mediaGeneration);
  const [tries, setTries] = useState(0);
  const file = useFileOf(message);
  const { state: describedAs, mimeType } = descriptor;
  const work = useMemo(() => {
    const inputs = { message: file, me, allowNetwork, describedAs, mimeType, tries };
    return { ...inputs, keys, generation, first: firstResult(inputs) };
  }, [file, me, allowNetwork, describedAs, mimeType, tries, keys, generation]);

  const [latest, setLatest] = useState<{ work: typeof work; result: LoadResult }>();
  const isWaiting = work.first.state === 'loading' && describedAs !== 'loading';
  useEffect(() => {
    if (!isWaiting) return;
    const controller = new AbortController();
    const { signal } = controller;
    // Until the server knows the message, nothing else keeps its address, or lets go of it.
    let ownUrl = '';
    const show = (result: LoadResult) => signal.aborted || setLatest({ work, result });
    const stopWaiting = whenScrollRests(() => {
      loadMessageMedia(work.message, work.me, work.allowNetwork, work.mimeType, signal).then(
        (url) => {
          if (work.message.id < 0) ownUrl = url;
          show(found(work, url));
        },
        (error) => {
          const code = error instanceof MediaLoadError ? error.code : 'failed';
          show(without(code === 'locked' || code === 'deferred' ? code : 'error'));
        },
      );
    });
    return () => {
      stopWaiting();
      controller.abort();
      URL.revokeObjectURL(ownUrl);
    };
  }, [work, isWaiting]);

  const key = mediaLoadKey(file, me);
  useEffect(() => {
    pinBlobUrl(key);
    return () => unpinBlobUrl(key);
  }, [key]);

  const loadAgain = () => {
    const again = () => setTries((count) => count + 1);
    forgetMessageMedia(file, me).then(again, again);
  };
  const result = latest?.work === work ? latest.result : work.first;
  useWhenConnected(result.state === 'error', loadAgain);
  return {
    ...result,
    descriptor,
    textState: read.state,
    retry: () => {
      refusals.delete(key);
      loadAgain();
    },
    onElementError: () => {
      const times = (refusals.get(key) ?? 0) + 1;
      refusals.set(key, times);
      if (times === 1) loadAgain();
      else setTries((count) => count + 1);
    },
  };
}
