/*
 * Holds what one voice message shows of its transcript and minutes, and runs the work that makes
 * them. Text comes from the local cache, from results the server reports, or from a run started
 * here, and all three end in one state object tied to a message and its file. A run goes from
 * start over write or writeMinutes to finish, and one AbortController at a time marks the current
 * one. A new run, a cancel, another file or unmounting aborts it, and late answers must not touch
 * what came after.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { hasAiConsentForDialog, runWithAiConsent } from '@/ai/processingBoundary';
import { describeApiError } from '@/api/errors';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isAbort } from '@/lib/isAbort';
import type { MediaBubble } from '@/media/bubbles/useMediaBubble';
import { defaultSpokenLanguage } from '@/media/voice/spokenLanguages';
import { transcribeVoice, type VoiceProgress } from '@/media/voice/transcribeVoice';
import {
  getVoiceTranscript,
  normalizeSpeakerLabels,
  setVoiceTranscript,
} from '@/media/voice/transcript/transcriptCache';
import { useVoiceResults } from '@/media/voice/useVoiceResults';
import {
  getVoiceCapabilities,
  getVoiceResults,
  pollVoiceJob,
  requestMeetingMinutes,
} from '@/media/voice/voiceApi';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { toast } from '@/ui/overlays/toast';

type Kind = 'transcript' | 'minutes';

/** What one voice message shows of its text. */
interface VoiceText {
  /** Which message and file this is about. */
  about: string;
  language: string;
  transcript: string | null;
  isTranscriptShown: boolean;
  minutes: string | null;
  areMinutesShown: boolean;
  /** Both ask how to go on: one at a time. */
  question: Kind | null;
  /** Somebody has allowed here that the recording is sent. */
  isConfirmed: boolean;
  transcribing: VoiceProgress | null;
  /** What is said while minutes are being written. */
  writing: string | null;
  failure: { kind: Kind; message: string } | null;
}

function readTranscript(messageId: number, fileUrl: string | null): string | null {
  // A missing file is looked up with the same fallback under which results are stored further
  // down. The two have to change together, or stored words would not be found.
  const known = getVoiceTranscript(messageId, fileUrl ?? '');
  return known === undefined ? null : normalizeSpeakerLabels(known);
}

function begin(about: string, messageId: number, fileUrl: string | null): VoiceText {
  const transcript = readTranscript(messageId, fileUrl);
  return {
    about,
    language: defaultSpokenLanguage(),
    transcript,
    isTranscriptShown: transcript !== null,
    minutes: null,
    areMinutesShown: false,
    question: null,
    isConfirmed: false,
    transcribing: null,
    writing: null,
    failure: null,
  };
}

const atRest = { transcribing: null, writing: null } as const;

/** One answer for all voice messages, asked for when the first one comes to rest. */
const capabilities = {
  queryKey: ['voice', 'capabilities'],
  queryFn: ({ signal }: { signal: AbortSignal }) => getVoiceCapabilities(signal),
  staleTime: Number.POSITIVE_INFINITY,
  retry: false,
};

/** The words of a voice message, its minutes, and how both are made. */
export function useVoiceText(media: MediaBubble, rests: boolean) {
  const { message, url, descriptor } = media;
  const { id, dialogId, fileUrl } = message;
  // Messages that are not yet on the server have ids below zero, and no voice request can be made
  // for them.
  const isStored = id > 0;
  const about = `${id}:${fileUrl}`;
  const [held, setState] = useState(() => begin(about, id, fileUrl));
  // When the row gets another message or file, the fresh state is used in this very render. Words
  // of the former one are never drawn, even for a moment.
  const state = held.about === about ? held : begin(about, id, fileUrl);
  if (state !== held) setState(state);
  // Each patch remembers what it was made for. An answer for '5:/a' that arrives when the state is
  // about '5:/b' changes nothing.
  const patch = (fields: Partial<VoiceText>) =>
    setState((now) => (now.about === about ? { ...now, ...fields } : now));

  const running = useRef<AbortController | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what runs is about one message and one file
  useEffect(() => () => running.current?.abort(), [about]);

  const capability = useQuery({ ...capabilities, enabled: rests && isStored });
  // Pending counts as available, so nothing is refused before the server has answered. A failed
  // request counts as unavailable.
  const isAvailable = capability.isPending || capability.data?.available === true;

  useVoiceResults(id, fileUrl, rests, (results, hasNewTranscript) => {
    const transcript = normalizeSpeakerLabels(results.transcript ?? '').trim();
    const minutes = results.minutes ?? '';
    // The cache is filled outside the state update, because React may run an updater more than
    // once.
    if (transcript !== '') setVoiceTranscript(id, transcript, fileUrl ?? '', dialogId);
    setState((now) => {
      if (now.about !== about) return now;
      const next = { ...now };
      // Only news opens what somebody may have closed.
      const isNews = transcript !== '' && transcript !== now.transcript;
      if (isNews) Object.assign(next, { transcript, isTranscriptShown: true });
      // Comparing with what is held keeps a repeated answer from opening minutes that somebody has
      // closed.
      if (minutes !== '' && minutes !== now.minutes) {
        Object.assign(next, { minutes, areMinutesShown: true });
      }
      // They were about other words.
      if (minutes === '' && (isNews || hasNewTranscript)) {
        Object.assign(next, { minutes: null, areMinutesShown: false });
      }
      // A failure goes once the thing it was about has changed. If a transcript failed and the
      // results bring minutes alone, the message about the transcript stays.
      const isMade = now.failure?.kind === 'transcript' ? isNews : next.minutes !== now.minutes;
      return isMade ? { ...next, failure: null } : next;
    });
  });

  /** What ran before ends. */
  function start(fields: Partial<VoiceText>): AbortController {
    running.current?.abort();
    const controller = new AbortController();
    running.current = controller;
    // The given fields come last and win. createMinutes passes its own writing text, which atRest
    // would otherwise set back to null.
    patch({ ...atRest, failure: null, ...fields });
    return controller;
  }

  function finish(controller: AbortController) {
    // An aborted run gets here late, when another may be under way. Without this check it would
    // clear the progress of its successor.
    if (running.current !== controller) return;
    running.current = null;
    patch(atRest);
  }

  function fail(kind: Kind, title: string, error: unknown) {
    const message = describeApiError(error);
    toast.error(title, message);
    patch({ failure: { kind, message: translate(message) } });
  }

  const isBusy = state.transcribing !== null || state.writing !== null;

  function findHindrance(): string | null {
    // Without sound the attempt ends here, but loading is set going, so a later try can succeed.
    if (url === null) {
      media.load();
      if (media.state === 'error') media.retry();
      return text('Voice audio is not ready yet. Try again shortly.');
    }
    if (isAvailable) return null;
    toast.error('Voice to text is off', 'Ask the server admin to enable the AI provider.');
    return text('Voice to text is currently unavailable.');
  }

  /** Undefined when there is nothing to go on with; people have been told why. */
  async function write(signal: AbortSignal): Promise<string | undefined> {
    const hindrance = findHindrance();
    if (hindrance !== null || url === null) {
      patch({ failure: { kind: 'transcript', message: translate(hindrance ?? '') } });
      return undefined;
    }
    const { mimeType } = descriptor;
    const { language } = state;
    // A last report can arrive after the abort and would bring back a progress bar that nobody
    // ends.
    const onProgress = (transcribing: VoiceProgress) => signal.aborted || patch({ transcribing });
    try {
      const transcript = await transcribeVoice({
        message,
        url,
        mimeType,
        language,
        signal,
        onProgress,
      });
      // Minutes are dropped because they were made from the former words.
      patch({ transcript, isTranscriptShown: true, minutes: null });
      return transcript;
    } catch (error) {
      if (!signal.aborted) fail('transcript', 'Could not turn voice into text', error);
      return undefined;
    } finally {
      // After an abort the state belongs to whoever caused it, so this run leaves it alone.
      if (!signal.aborted) patch({ transcribing: null });
    }
  }

  async function transcribe(): Promise<void> {
    if (!isStored || state.transcribing !== null) return;
    const controller = start({ question: null, isConfirmed: true });
    await write(controller.signal);
    finish(controller);
  }

  async function writeMinutes(signal: AbortSignal): Promise<void> {
    const known = await getVoiceResults(id, signal);
    // The server is asked first, so words that somebody else has had written are used again. If
    // write fails it has already told people why, and returning quietly keeps a second failure
    // from covering the first.
    if (!known.transcript && (await write(signal)) === undefined) return;
    const jobId = await requestMeetingMinutes(id, signal);
    const { minutes } = await pollVoiceJob(
      jobId,
      ({ stage, completed = 0, total = 1 }) => {
        // Other stages keep the general text. Missing numbers read as 0 and 1, which gives '0/1'.
        if (stage !== 'summarizing' || signal.aborted) return;
        patch({ writing: translate('Writing meeting minutes · {0}/{1}', [completed, total]) });
      },
      signal,
    );
    if (minutes) patch({ minutes, areMinutesShown: true });
  }

  async function createMinutes(isAllowed: boolean): Promise<void> {
    if (!isStored || isBusy) return;
    // Two things are needed: a yes given at this message, and consent for the dialog. If either is
    // missing, the question opens, or closes when it was open already.
    if (!isAllowed || !hasAiConsentForDialog(dialogId)) {
      patch({ question: state.question === 'minutes' ? null : 'minutes' });
      return;
    }
    // The minutes held so far are not cleared here, so a cancelled or failed run can fall back on
    // them.
    const controller = start({
      question: null,
      isConfirmed: true,
      areMinutesShown: true,
      writing: translate('Writing meeting minutes…'),
    });
    try {
      // writeMinutes gets its signal from runWithAiConsent, and cancelling reaches it through the
      // one handed over here.
      await runWithAiConsent([dialogId], writeMinutes, controller.signal);
    } catch (error) {
      // Cancelled, or consent has been taken back.
      if (!isAbort(error)) fail('minutes', 'Could not create meeting minutes', error);
    } finally {
      finish(controller);
    }
  }

  return {
    ...state,
    isStored,
    isBusy,
    isAvailable,
    chooseLanguage: (language: string) => patch({ language }),
    /** Asks before anything is sent. */
    ask: (kind: Kind | null) => {
      // It may have been switched on since.
      if (kind !== null && !isAvailable) void capability.refetch();
      patch({ question: kind, ...(kind !== null && { failure: null }) });
    },
    toggleTranscript: () => {
      // The cache is asked again, as the words may have been stored there since this state began.
      // If they are found, they are shown at once and no question is put.
      const transcript = state.transcript ?? readTranscript(id, fileUrl);
      if (transcript !== null) {
        patch({ transcript, isTranscriptShown: !state.isTranscriptShown });
      } else patch({ question: state.question === 'transcript' ? null : 'transcript' });
    },
    transcribe,
    toggleMinutes: () => {
      // With no minutes yet a press creates them or asks first. Afterwards it just opens and
      // closes them.
      if (state.minutes === null) return createMinutes(state.isConfirmed);
      patch({ areMinutesShown: !state.areMinutesShown });
    },
    renewMinutes: () => createMinutes(state.isConfirmed),
    allowMinutes: () => {
      // The store must know of the consent first, because createMinutes checks it again and would
      // otherwise go back to the question.
      useAiSettingsStore.getState().enableForDialog(dialogId);
      return createMinutes(true);
    },
    cancel: () => {
      running.current?.abort();
      // With the reference cleared, the finish of the aborted run finds that it is no longer
      // current and does nothing.
      running.current = null;
      patch({ ...atRest, failure: null });
    },
  };
}

export type VoiceTextControls = ReturnType<typeof useVoiceText>;
