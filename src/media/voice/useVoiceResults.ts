import { useEffect, useRef, useState } from 'react';
import { bindServerEvents } from '@/api/socket';
import type { VoiceResults } from '@/contract/voice';
import { useLatest } from '@/ui/useLatest';
import { getVoiceResults } from './voiceApi';

type OnVoiceResults = (results: VoiceResults, hasNewTranscript: boolean) => void;

/**
 * Reads what the server keeps of a voice message, whoever in the conversation has had it made: when the message comes to
 * rest on the screen, and there again after every connect and every change.
 */
export function useVoiceResults(
  messageId: number,
  fileUrl: string | null,
  rests: boolean,
  onResults: OnVoiceResults,
): void {
  const [news, setNews] = useState({ count: 0, hasTranscript: false });
  const read = useRef('');
  const take = useLatest(onResults);

  useEffect(() => {
    if (messageId <= 0) return;
    const gone = new AbortController();
    const note = (isTranscript: boolean) =>
      setNews(({ count, hasTranscript }) => ({
        count: count + 1,
        hasTranscript: hasTranscript || isTranscript,
      }));
    bindServerEvents(
      {
        connect: () => note(false),
        voice_result_updated: (change) => {
          if (change.messageId === messageId) note(change.kind === 'transcript');
        },
      },
      gone.signal,
    );
    return () => gone.abort();
  }, [messageId]);

  const state = `${messageId}:${fileUrl}:${news.count}`;
  const { hasTranscript } = news;
  useEffect(() => {
    if (!rests || messageId <= 0 || read.current === state) return;
    const overtaken = new AbortController();
    getVoiceResults(messageId, overtaken.signal).then(
      (results) => {
        if (overtaken.signal.aborted) return;
        read.current = state;
        take(results, hasTranscript);
        setNews((now) => (now.hasTranscript ? { ...now, hasTranscript: false } : now));
      },
      // Asked again with the next connect, or when the message is next looked at.
      () => undefined,
    );
    return () => overtaken.abort();
  }, [rests, messageId, state, hasTranscript, take]);
}
