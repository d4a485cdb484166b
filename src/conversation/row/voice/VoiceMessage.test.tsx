/*
 * Runs voice messages in a browser against a test server and checks playing, loading,
 * transcribing, minutes, failures, cancelling and the number of requests. The tests share the
 * recorded tone, the signed-in person and the dialog, which beforeAll and beforeEach set before a
 * test starts. Most tests store voice messages on the server, render them under the ids they got,
 * press buttons by name and then look at the page, a store or the request log. What the server
 * hears, delays or refuses is arranged before the press that depends on it.
 */
import '@/appearance/styles.css';
import '@/ui/controls/bubble.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { apiUpload } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { connectSocket, disconnectSocket, setSocketToken } from '@/api/socket';
import { usePerfStore } from '@/appearance/perfStore';
import type { ChatMessage, UploadedFile } from '@/contract/messages';
import { setLanguage } from '@/i18n/translate';
import {
  clearVoiceTranscriptCache,
  getVoiceTranscript,
} from '@/media/voice/transcript/transcriptCache';
import { getVoiceResults, pollVoiceJob, uploadVoiceForTranscription } from '@/media/voice/voiceApi';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { letServerHear } from '@/testing/assistant';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { findBarriers } from '@/testing/findBarriers';
import { testMessage } from '@/testing/messages';
import { holdRequests, requestLog } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { recordTone } from '@/testing/recordTone';
import { controlServer, enterFreshWorld } from '@/testing/world';
import type { HeardVoice } from '../../../../server/areas/voice/voice';
import { VoiceMessage } from './VoiceMessage';

const said = 'Speaker 1: Hello. We decided to leave at nine.\nSpeaker 2: Please bring the keys.';

let tone = '';
let ada: Person;
let dialogId = 0;

beforeAll(async () => {
  // Browsers keep quiet until somebody has touched the page.
  await userEvent.click(document.body);
  tone = await recordTone(2);
  // On a busy machine its two seconds are over before all is pressed.
  const repeat = ({ target }: Event) => (target as HTMLAudioElement).toggleAttribute('loop', true);
  // Play events do not bubble, so the document hears them in the capture phase alone. That is why
  // the last argument is true.
  document.addEventListener('play', repeat, true);
});
beforeEach(async () => {
  setLanguage('en');
  localStorage.clear();
  requestLog.length = 0;
  // The answer about voice capabilities never goes stale in the query cache. Left there, it would
  // tell the next test about the server of the one before, and the count of capability requests
  // would be wrong, too.
  queryClient.clear();
  await enterFreshWorld();
  ada = await registerPerson();
  const bea = await registerPerson();
  // The people must exist before their dialog, and both must be made after the fresh world is
  // entered.
  dialogId = await createTestDialog(ada.userId, bea.userId);
  await actAs(ada);
  clearVoiceTranscriptCache(ada.userId);
});
afterEach(() => {
  // One test switches autoload off and another opens the socket. Both outlive a rendered page, so
  // they are put back here for whoever runs next.
  usePerfStore.setState({ mediaAutoload: true });
  disconnectSocket();
});

async function storeVoices(count = 1): Promise<number[]> {
  return addTestMessages(
    dialogId,
    ada.userId,
    Array.from({ length: count }, () => ({ type: 'voice' as const })),
  );
}

/**
 * The given fields are spread last and win over the defaults. A test can so take away the local
 * tone with an undefined _localPreviewUrl, or add a fileUrl.
 */
const voiceMessage = (id: number, fields: Partial<ChatMessage> = {}) =>
  testMessage({
    id,
    dialogId,
    type: 'voice',
    content: '',
    payload: '{"dur":14,"wf":[20,80,40]}',
    _localPreviewUrl: tone,
    ...fields,
  });

const show = (...messages: ChatMessage[]) =>
  render(
    <QueryClientProvider client={queryClient}>
      <main>
        <h1>Voices</h1>
        {messages.map((message) => (
          <div key={message.id} className="bubble bubble-in" style={{ inlineSize: 320 }}>
            <VoiceMessage message={message} />
          </div>
        ))}
      </main>
    </QueryClientProvider>,
  );

/**
 * Goes straight to the voice API and past the component, so the message on the page can learn of
 * the words only from outside itself.
 */
async function transcribeElsewhere(id: number): Promise<void> {
  const { signal } = new AbortController();
  const sound = new Blob(['sound']);
  const jobId = await uploadVoiceForTranscription(id, sound, null, 'auto', signal, () => {});
  const path = `/api/voice/jobs/${jobId}`;
  // The first request for this job is refused with 502. pollVoiceJob has to get over that one
  // refusal, or this helper rejects and the test fails.
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 502 } });
  await pollVoiceJob(jobId, () => {}, signal);
}

/**
 * Names are matched exactly, because a loose match for 'Play' would also find 'Playback speed 1
 * times. Change speed'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const audio = () => document.querySelector('audio');
/**
 * Counts matching lines of the log since it was last emptied. The lines hold the method as well as
 * the path, which lets a test tell GET from DELETE.
 */
const asked = (path: RegExp) => requestLog.filter((line) => path.test(line)).length;

test('a recording is played, moved through by keys, and heard faster', async () => {
  const [id = 0] = await storeVoices();
  await show(voiceMessage(id));
  const position = page.getByRole('slider', { name: 'Voice message position' });
  await expect.element(position).toBeEnabled();
  await button('Play').click();
  await expect.element(button('Pause')).toBeVisible();
  expect(document.querySelector('[data-voice-active]')).not.toBeNull();
  await button('Playback speed 1 times. Change speed').click();
  await button('Playback speed 1.5 times. Change speed').click();
  // Two presses lead from 1 over 1.5 to 2. The second button is found by its new name, so the
  // first step is checked on the way.
  expect(audio()?.playbackRate).toBe(2);
  await button('Pause').click();
  await userEvent.type(position, '{Home}');
  await expect.element(button('Playback speed 2 times. Change speed')).toBeVisible();
  expect(audio()?.currentTime).toBe(0);
  expect(document.querySelector('[data-voice-active]')).toBeNull();
});

test('without autoload one tap loads a recording and plays it', async () => {
  usePerfStore.setState({ mediaAutoload: false });
  const form = new FormData();
  form.append('file', await (await fetch(tone)).blob(), 'voice.webm');
  const uploaded = await apiUpload<UploadedFile>(`/api/chat/dialogs/${dialogId}/upload`, form);
  // The local tone is taken out, which leaves the uploaded file as the one source. With the tone
  // still there, nothing would have to be loaded.
  const { _localPreviewUrl, ...stored } = voiceMessage(1);
  await show({ ...stored, fileUrl: uploaded?.fileUrl ?? null });
  await button('Tap to load voice message').click();
  // Pause appears without a second press: the tap both asks for the file and remembers that it is
  // to start.
  await expect.element(button('Pause')).toBeVisible();
});

test('a recording that was lost with its page offers no retry, and can be taken away', async () => {
  const lost = { _status: 'failed', _tempId: 'x', _localPreviewUrl: undefined } as const;
  await show(voiceMessage(-1, lost));
  // The message is put into the store as well, since the last press is checked by its
  // disappearance from there.
  useMessageStore.getState().addOptimistic(dialogId, voiceMessage(-1, lost));
  await expect.element(page.getByText('tap to retry')).not.toBeInTheDocument();
  await expect.element(page.getByText('Decrypting')).not.toBeInTheDocument();
  await button('Not sent, and the recording is gone · tap to remove').click();
  expect(useMessageStore.getState().byDialog[dialogId]?.items).toEqual([]);
});

test('words are written down once somebody has said so, and stay with the message', async () => {
  await letServerHear({ text: said });
  const [id = 0] = await storeVoices();
  const screen = await show(voiceMessage(id, { fileUrl: '/uploads/a' }));
  await button('Turn voice into text').click();
  // The first press merely opens the question. An empty transcript on the server shows that
  // nothing has been written down before the second press.
  expect(await getVoiceResults(id)).toMatchObject({ transcript: '' });
  expect(await findBarriers()).toEqual([]);
  await button('Transcribe and share').click();
  await expect.element(page.getByText('Please bring the keys.')).toBeVisible();
  expect(getVoiceTranscript(id, '/uploads/a')).toBe(said);
  // Taking the page down drops the state of the component. What the next one shows must come from
  // the cache or the server.
  await screen.unmount();

  await show(voiceMessage(id, { fileUrl: '/uploads/a' }));
  await expect.element(page.getByText('Please bring the keys.')).toBeVisible();
  // The button beside the player comes before the panels in the document, so the first match is
  // that one if the transcript card has a button of the same name.
  await button('Hide transcript').first().click();
  await expect.element(page.getByText('Please bring the keys.')).not.toBeInTheDocument();
});

test('minutes open this conversation to AI, and no other one', async () => {
  // Starts with AI off and no consent for any dialog, so the later check shows exactly what one
  // press has changed.
  useAiSettingsStore.setState({ enabled: false, allowAllDialogs: false, e2eeConsent: {} });
  await letServerHear({ text: said });
  const [id = 0] = await storeVoices();
  await show(voiceMessage(id));
  await button('Meeting minutes').click();
  expect(await findBarriers()).toEqual([]);
  // Job requests are held back, or the transcription could be over before its cancel button is
  // looked for.
  const letServerTell = holdRequests('/api/voice/jobs');
  await button('Allow AI for this chat and create minutes').click();
  // No transcript is stored yet, so asking for minutes first starts a transcription, and its
  // progress stands in place of that of the minutes.
  await expect.element(button('Cancel transcription')).toBeVisible();
  letServerTell();
  await expect
    .element(page.getByRole('region', { name: 'Meeting minutes' }), { timeout: 8000 })
    .toHaveTextContent('We decided to leave at nine.');
  const { enabled, allowAllDialogs, e2eeConsent } = useAiSettingsStore.getState();
  // AI is now on and this dialog has its consent, while the setting for all dialogs is still
  // false.
  expect([enabled, allowAllDialogs, e2eeConsent]).toEqual([true, false, { [dialogId]: true }]);
  expect(await findBarriers()).toEqual([]);

  // They are about these words alone.
  await letServerHear({ text: 'Speaker 1: Something else.' });
  // The question comes to stand under the pointer.
  await button('Run again').last().dblClick({ delay: 100 });
  await button('Transcribe and share').click();
  await expect.element(page.getByText('Something else.'), { timeout: 5000 }).toBeVisible();
  // The sentence stood in the old transcript and in the old minutes. Both have to be gone, since a
  // new transcript clears the minutes made from the one before.
  await expect.element(page.getByText('We decided')).not.toBeInTheDocument();
});

test('what others have had written down appears by itself', async () => {
  const { token } = await controlServer({ tokenFor: ada.userId });
  setSocketToken(token ?? null);
  connectSocket();
  const [id = 0] = await storeVoices();
  await show(voiceMessage(id));
  // Waits until the message has asked for its results once. Words made afterwards then have to
  // arrive as news, not with the first answer.
  await expect.poll(() => asked(/results$/)).toBeGreaterThan(0);
  await letServerHear({ text: said });
  await transcribeElsewhere(id);
  await expect.element(page.getByText('Please bring the keys.'), { timeout: 5000 }).toBeVisible();
});

// In the second column null means that the server is never told what to hear, so it offers no
// transcription at all. The other rows let it hear something that cannot become a transcript.
test.each<[string, HeardVoice | null, string]>([
  ['a server that cannot listen', null, 'Voice to text is currently unavailable.'],
  ['silence', { text: ' ' }, 'No speech was detected in that voice note.'],
  [
    'an unknown trouble',
    { code: 'X' },
    'Something went wrong on our end. Please try again in a moment.',
  ],
])('%s is told, and leaves nothing behind', async (_, heard, told) => {
  if (heard !== null) await letServerHear(heard);
  const [id = 0] = await storeVoices();
  await show(voiceMessage(id));
  await button('Turn voice into text').click();
  // Without a provider the warning stands in the question itself and the button cannot be pressed.
  // Otherwise the trouble shows after the press.
  if (heard === null) await expect.element(button('Transcribe and share')).toBeDisabled();
  else await button('Transcribe and share').click();
  await expect.element(page.getByText(told), { timeout: 5000 }).toBeVisible();
  expect(getVoiceTranscript(id)).toBeUndefined();
});

test('a cancelled transcription ends on the server, too', async () => {
  await letServerHear({ text: said });
  const [id = 0] = await storeVoices();
  await show(voiceMessage(id));
  // Otherwise all may be written down before somebody has pressed.
  const letServerTell = holdRequests('/api/voice/jobs');
  await button('Turn voice into text').click();
  await button('Transcribe and share').click();
  // One GET in the log proves that the job exists and is being polled, so the cancelling below
  // meets a running job.
  await expect.poll(() => asked(/GET .*jobs/)).toBe(1);
  await button('Cancel transcription').click();
  // The button is back while the answers are still held: the page does not wait for the server to
  // end the job.
  await expect.element(button('Turn voice into text')).toBeVisible();
  letServerTell();
  await expect.poll(() => asked(/DELETE .*jobs/)).toBe(1);
  // An aborted run is not reported as a failure, so no alert may remain.
  expect(page.getByRole('alert').query()).toBeNull();
});

test('scrolling past hundreds of voice messages asks for those alone where it ends', async () => {
  const ids = await storeVoices(200);
  // Requests made while storing the 200 messages are not to be counted.
  requestLog.length = 0;
  await show(...ids.map((id) => voiceMessage(id, { _localPreviewUrl: undefined } as never)));
  for (let y = 0; y < document.body.scrollHeight; y += 600) {
    window.scrollTo(0, y);
    await new Promise((resolve) => requestAnimationFrame(resolve));
  }
  await expect.poll(() => asked(/results$/)).toBeGreaterThan(0);
  // An upper limit proves little while requests may still be on their way. The pause gives late
  // ones time to reach the log.
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(asked(/results$/)).toBeLessThan(30);
  // The capabilities are one shared query, so 200 messages still lead to a single request.
  expect(asked(/capabilities$/)).toBe(1);
});
