/*
 * Turns a voice message into server jobs and follows them to their end. Transcription uploads the
 * recording with its type and language, minutes add no fields of their own, and both go through
 * one form-building helper that gives back a job id. That id goes to the polling loop, which
 * reports each state it reads and ends with the finished job, an error or an abort. The remaining
 * calls read stored results and capabilities without a job.
 */
import { askAgain } from '@/api/askAgain';
import { apiDelete, apiGet, apiPost, apiUpload } from '@/api/client';
import { ApiError } from '@/api/errors';
import type {
  VoiceJob,
  VoiceMemoryIndexEntry,
  VoiceMemoryRecord,
  VoiceResults,
} from '@/contract/voice';

const POLL_MS = 1200;
const UNKNOWN_SOUND = 'audio/webm';

const endings: Readonly<Record<string, string>> = {
  'audio/ogg': 'ogg',
  'audio/mpeg': 'mp3',
  'audio/mp3': 'mp3',
  'audio/mp4': 'm4a',
  'audio/m4a': 'm4a',
  'audio/x-m4a': 'm4a',
  'audio/wav': 'wav',
  'audio/x-wav': 'wav',
  'audio/flac': 'flac',
  'audio/aac': 'aac',
};

/**
 * Expects a type without parameters: audio/mpeg gives mp3, while a type not in the table,
 * audio/webm among them, gives webm.
 */
const audioExtensionForMime = (mimeType: string) => endings[mimeType.toLowerCase()] ?? 'webm';

/** Starts a job: the server keeps at work when nobody waits for it any more. */
async function startJob(
  kind: 'transcribe' | 'minutes',
  messageId: number,
  fields: readonly [string, string | Blob, string?][],
  signal: AbortSignal,
  onProgress?: (fraction: number) => void,
): Promise<string> {
  const form = new FormData();
  form.append('messageId', String(messageId));
  form.append('e2eeConsent', 'true');
  for (const [name, value, fileName] of fields) {
    // A file name may only go with a Blob: FormData refuses a third argument beside a string.
    if (value instanceof Blob) form.append(name, value, fileName);
    else form.append(name, value);
  }
  const options = { signal, ...(onProgress && { onProgress }) };
  const answer = await apiUpload<{ jobId?: string }>(`/api/voice/${kind}`, form, options);
  // An answer without an id leaves nothing to poll, so it counts as a failure even though the
  // upload went through.
  if (!answer?.jobId) throw new ApiError(502, answer, 'The server named no job.');
  return answer.jobId;
}

/** `onProgress` hears which part of the recording has been sent. Gives the id of the job. */
export function uploadVoiceForTranscription(
  messageId: number,
  audio: Blob,
  mimeType: string | null,
  language: string,
  signal: AbortSignal,
  onProgress: (fraction: number) => void,
): Promise<string> {
  const given = audio.type || mimeType || UNKNOWN_SOUND;
  // audio/webm;codecs=opus becomes audio/webm; left whole, audio/ogg;codecs=opus would miss the
  // table and be named webm.
  const bareType = given.split(';', 1)[0]?.trim() || UNKNOWN_SOUND;
  // The form part takes its type from the Blob, so one with another type is wrapped anew under the
  // bare one.
  const file = audio.type === bareType ? audio : new Blob([audio], { type: bareType });
  const fields: [string, string | Blob, string?][] = [
    ['mimeType', bareType],
    ['language', language || 'auto'],
    ['audio', file, `voice-${messageId}.${audioExtensionForMime(bareType)}`],
  ];
  return startJob('transcribe', messageId, fields, signal, onProgress);
}

/** Gives the id of the job. */
export const requestMeetingMinutes = (messageId: number, signal: AbortSignal): Promise<string> =>
  startJob('minutes', messageId, [], signal);

const jobPath = (jobId: string) => `/api/voice/jobs/${encodeURIComponent(jobId)}`;

const cancelVoiceJob = (jobId: string): Promise<unknown> => apiDelete(jobPath(jobId));

function pause(signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      reject(new DOMException('Processing cancelled', 'AbortError'));
    };
    const timer = setTimeout(() => {
      // One signal serves all rounds of the polling, so each pause must take its listener away
      // again.
      signal.removeEventListener('abort', stop);
      resolve();
    }, POLL_MS);
    signal.addEventListener('abort', stop, { once: true });
  });
}

/** Waits for a job to be done. When the signal ends the waiting, it ends the job, too. */
export async function pollVoiceJob(
  jobId: string,
  onUpdate: (job: VoiceJob) => void,
  signal: AbortSignal,
): Promise<VoiceJob> {
  try {
    for (;;) {
      // Also catches an abort that came before the pause was listening.
      signal.throwIfAborted();
      const job = await askAgain(() => apiGet<VoiceJob>(jobPath(jobId), { signal }));
      onUpdate(job);
      if (job.state === 'done') return job;
      if (job.state === 'failed') {
        const code = job.code || 'VOICE_TRANSCRIBE_FAILED';
        throw new ApiError(500, { error: code, code });
      }
      await pause(signal);
    }
  } finally {
    // Reached on success and failure too, but deletes only after an abort. The deletion goes out
    // without the signal, which would stop it at once, and a failure of its own is swallowed, as
    // nobody waits for it.
    if (signal.aborted) cancelVoiceJob(jobId).catch(() => undefined);
  }
}

export const getVoiceResults = (messageId: number, signal?: AbortSignal): Promise<VoiceResults> =>
  apiGet(`/api/voice/messages/${messageId}/results`, { signal });

/** Whether the server can turn voice into text at all. */
export const getVoiceCapabilities = (signal?: AbortSignal): Promise<{ available: boolean }> =>
  apiGet('/api/voice/capabilities', { signal });

/** Which voice messages of these conversations have been written down, for those who read whole conversations. */
export const fetchVoiceMemoryIndex = (
  dialogIds: readonly number[],
  signal?: AbortSignal,
): Promise<{ results: VoiceMemoryIndexEntry[]; truncated: boolean }> =>
  apiPost('/api/voice/memory-index', { dialogIds }, { signal });

export const fetchVoiceMemoryBatch = (
  messageIds: readonly number[],
  signal?: AbortSignal,
): Promise<{ results: VoiceMemoryRecord[] }> =>
  apiPost('/api/voice/memory-batch', { messageIds }, { signal });
