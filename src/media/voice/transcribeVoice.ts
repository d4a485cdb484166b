/*
 * Turns a decrypted recording into a transcript: the audio is read and retyped, uploaded as a job,
 * and the job polled for its text. All steps report through one shared progress record: 14 to 54
 * percent while sending, 55 to 98 while transcribing. The text handed to the cache is the one
 * returned, trimmed and with its speaker labels made alike.
 */
import type { ChatMessage } from '@/contract/messages';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { CodedError } from '@/lib/codedError';
import { blobForObjectUrl } from '@/media/load/blobUrls';
import { retypeMediaBlob } from '@/media/load/mediaTypes';
import { normalizeSpeakerLabels, setVoiceTranscript } from './transcript/transcriptCache';
import { pollVoiceJob, uploadVoiceForTranscription } from './voiceApi';

class VoiceTextError extends CodedError<'NO_AUDIO' | 'NO_WORDS'> {
  override readonly name = 'VoiceTextError';
}

export interface VoiceProgress {
  /** From 0 to 100. */
  percent: number;
  status: string;
}

async function readAudio(url: string, signal: AbortSignal): Promise<Blob> {
  // A blob still held for this address spares the fetch.
  const held = blobForObjectUrl(url);
  if (held !== null) return held;
  const response = await fetch(url, { signal });
  if (!response.ok) throw new VoiceTextError(text('Could not read the voice file'), 'NO_AUDIO');
  return response.blob();
}

interface Transcription {
  message: Pick<ChatMessage, 'id' | 'dialogId' | 'fileUrl'>;
  /** Of the decrypted recording. */
  url: string;
  mimeType: string | null;
  language: string;
  signal: AbortSignal;
  onProgress: (progress: VoiceProgress) => void;
}

/** Sends the decrypted recording away to be written down. Only somebody's own press may start it. */
export async function transcribeVoice(work: Transcription): Promise<string> {
  const { message, url, mimeType, language, signal, onProgress } = work;
  const progress: VoiceProgress = { percent: 4, status: translate('Preparing audio…') };
  function report(percent: number, status?: string) {
    // The percentage never goes back: if 66 was reported and a `preparing` stage asks for 55, it
    // stays at 66.
    progress.percent = Math.max(progress.percent, Math.round(percent));
    if (status !== undefined) progress.status = status;
    // A copy, since `progress` itself goes on changing.
    onProgress({ ...progress });
  }

  report(4);
  const audio = await retypeMediaBlob(await readAudio(url, signal), 'voice', mimeType);
  report(14, translate('Sending securely…'));
  const jobId = await uploadVoiceForTranscription(
    message.id,
    audio,
    mimeType,
    language,
    signal,
    (sent) =>
      report(
        14 + 40 * Math.min(1, Math.max(0, sent)),
        sent < 1 ? translate('Sending securely…') : translate('Reading your voice…'),
      ),
  );
  report(55, translate('Transcribing audio…'));
  const job = await pollVoiceJob(
    jobId,
    ({ stage, completed = 0, total = 1 }) => {
      if (stage === 'preparing') report(55, translate('Preparing audio…'));
      if (stage !== 'transcribing') return;
      // Names the part in hand, not the finished ones: with 1 of 4 done it says part 2 of 4, at 55
      // + 43 / 4, rounded to 66. `Math.min` keeps the last at 4 of 4.
      const part = [Math.min(completed + 1, total), total];
      report(
        55 + (43 * completed) / Math.max(1, total),
        translate('Transcribing part {0} of {1}…', part),
      );
    },
    signal,
  );
  // A cancelled run must not write to the cache, even if its job was finished.
  signal.throwIfAborted();
  const transcript = normalizeSpeakerLabels((job.text ?? '').trim());
  if (transcript === '') {
    throw new VoiceTextError(text('No words were found in this voice message'), 'NO_WORDS');
  }
  setVoiceTranscript(message.id, transcript, message.fileUrl ?? '', message.dialogId);
  return transcript;
}
