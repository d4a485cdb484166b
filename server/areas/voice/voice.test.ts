/*
 * Drives the voice routes through the app's client: a job transcribes a recording, minutes are
 * made from the stored transcript, and both can be read back until the message is deleted. Every
 * test starts in a fresh world, where the server hears nothing until letServerHear gives it words.
 * A request for work yields just a job id, so finished has to poll that id before a result can be
 * checked.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiDelete, apiGet, apiPost, apiUpload } from '@/api/client';
import type { VoiceJob, VoiceMemoryRecord } from '@/contract/voice';
import { letServerHear } from '@/testing/assistant';
import {
  addTestMessages,
  connectTestSocket,
  createTestDialog,
  nextEvent,
} from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

beforeEach(enterFreshWorld);

/**
 * Registering an account also makes it the one that acts, so requests after this go out as Bea,
 * who received the messages, until a test switches.
 */
async function voiceMessage() {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestDialog(ali.id, bea.id);
  const [messageId = 0, textId = 0] = await addTestMessages(dialogId, ali.id, [
    { type: 'voice' },
    { type: 'text', content: 'Hi' },
  ]);
  return { ali, bea, dialogId, messageId, textId };
}

/**
 * The consent travels as the text 'true' or 'false', since form fields hold no booleans. Audio
 * goes along for a transcription only; minutes are made from the stored transcript.
 */
function ask(kind: 'transcribe' | 'minutes', messageId: number, e2eeConsent = true) {
  const form = new FormData();
  form.append('messageId', String(messageId));
  form.append('e2eeConsent', String(e2eeConsent));
  if (kind === 'transcribe') form.append('audio', new Blob(['sound']), `voice-${messageId}.webm`);
  return apiUpload<{ jobId: string }>(`/api/voice/${kind}`, form);
}

/**
 * Returns failed jobs as well as done ones, so callers check the state themselves. A job that was
 * removed ends the loop by the rejection of apiGet.
 */
async function finished(jobId: string | undefined): Promise<VoiceJob> {
  for (;;) {
    const job = await apiGet<VoiceJob>(`/api/voice/jobs/${jobId}`);
    if (job !== undefined && job.state !== 'running') return job;
    await new Promise((done) => setTimeout(done, 50));
  }
}

/**
 * The wording matters: "We decided" has to land under Decisions and "Please bring" under Tasks in
 * the minutes below.
 */
const transcript =
  'Speaker 1: Hello. We decided to leave at nine.\nSpeaker 2: Please bring the keys.';

test('what was heard is kept for every member, and minutes say it in its own words', async () => {
  const { bea, dialogId, messageId, textId } = await voiceMessage();
  expect(await apiGet('/api/voice/capabilities')).toEqual({ available: false });
  await expect(ask('transcribe', messageId)).rejects.toMatchObject({
    serverCode: 'VOICE_TRANSCRIBE_DISABLED',
  });
  await letServerHear({ text: transcript });
  // Each case is a function, so its request starts only when its turn comes and its rejection is
  // awaited at once.
  for (const [refused, serverCode] of [
    [() => ask('transcribe', messageId, false), 'E2EE_CONSENT_REQUIRED'],
    [() => ask('transcribe', textId), 'NOT_A_VOICE_MESSAGE'],
    [() => ask('transcribe', 999), 'MESSAGE_NOT_FOUND'],
    [() => ask('minutes', messageId), 'MEETING_TRANSCRIPT_REQUIRED'],
  ] as const) {
    await expect(refused()).rejects.toMatchObject({ serverCode });
  }

  const socket = await connectTestSocket(bea.id);
  // Listening starts before the job does, or the event could pass unnoticed.
  const news = nextEvent(socket, 'voice_result_updated');
  const job = await finished((await ask('transcribe', messageId))?.jobId);
  expect(job).toEqual({ state: 'done', text: transcript });
  expect(await news).toEqual({ messageId, dialogId, kind: 'transcript' });
  const { minutes } = await finished((await ask('minutes', messageId))?.jobId);
  expect(minutes).toContain('## Decisions\n\n- **Speaker 1:** We decided to leave at nine.');
  expect(minutes).toContain('## Tasks\n\n- **Speaker 2:** Please bring the keys.');
  socket.disconnect();

  await controlServer({ actAs: bea.id });
  const read = async () =>
    (
      await apiPost<{ results: VoiceMemoryRecord[] }>('/api/voice/memory-batch', {
        messageIds: [messageId],
      })
    )?.results;
  expect(await read()).toMatchObject([{ transcript, minutes, transcriptTruncated: false }]);
  // The new account acts from here and is no member of the dialog: the same request now gives an
  // empty list, not a refusal.
  await registerTestAccount();
  expect(await read()).toEqual([]);
});

test('a deleted message takes its transcript along, and a stopped job leaves none', async () => {
  const { ali, messageId } = await voiceMessage();
  await letServerHear({ messageId, text: transcript });
  await controlServer({ actAs: ali.id });
  // The job is stopped while it still runs. Stopping removes it, so polling finds no such job, and
  // the next request is not turned away as a second one at the same time.
  const stopped = (await ask('transcribe', messageId))?.jobId;
  await apiDelete(`/api/voice/jobs/${stopped}`);
  await expect(finished(stopped)).rejects.toMatchObject({ serverCode: 'VOICE_JOB_NOT_FOUND' });
  const results = `/api/voice/messages/${messageId}/results`;
  await finished((await ask('transcribe', messageId))?.jobId);
  expect(await apiGet(results)).toMatchObject({ transcript, minutes: '' });
  await apiDelete(`/api/chat/messages/${messageId}`);
  await expect(apiGet(results)).rejects.toMatchObject({ serverCode: 'MESSAGE_NOT_FOUND' });
});
