/*
 * Drives the training routes through the client's API functions, from consent and distilling to
 * review, export, and local and hosted training. Before each test a fresh world gets an owner, a
 * dialog and a consent, which the helpers share through the variables below. The order matters:
 * `distill` needs the consent, `approveAll` needs distilled examples, and exports and trainings
 * accept approved ones only.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiDelete, apiGet, apiPatch, apiPost } from '@/api/client';
import type {
  HostedTrainingJob,
  LiveTrainingEvent,
  ModelComparison,
  TrainingCapabilities,
  TrainingRecord,
  TrainingRecordPage,
} from '@/contract/training';
import type { ServerUser } from '@/contract/users';
import { createTestDialog } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { enterFreshWorld } from '@/testing/world';

const ROOT = '/api/training';
const train = 'The early train leaves at nine from platform two.';
/**
 * Persian for "The house key is under the flowerpot by the door."
 */
const key = 'کلید خانه زیر گلدان کنار در است.';

let owner: ServerUser;
let dialogId: number;
let consentId: string;

const capabilities = () => apiGet<TrainingCapabilities>(`${ROOT}/capabilities`);
const records = async (query = '') =>
  (await apiGet<TrainingRecordPage>(`${ROOT}/records${query}`)).records;

async function agree(): Promise<void> {
  const consent = { dialogId, e2eeConsent: true };
  consentId = (await apiPost<{ id: string }>(`${ROOT}/consent`, consent)).id;
}

/**
 * Names the endpoint and model that the server itself reports. `fields` is spread last, so a test
 * can replace a single default to provoke a refusal.
 */
async function distill(text: string, fields: object = {}): Promise<void> {
  const { endpoint, model } = (await capabilities()).distillation;
  await apiPost(`${ROOT}/distill`, {
    ...{ dialogId, endpoint, model, consentId, e2eeConsent: true, reviewedLocally: true },
    ...{ domain: 'personal', mode: 'personal', sources: [{ messageId: 1, text }], ...fields },
  });
}

const change = async (id: TrainingRecord['id'], fields: object) =>
  (await apiPatch<{ record: TrainingRecord }>(`${ROOT}/records/${id}`, fields)).record;

/**
 * Sends each record's current revision, without which the change is refused. It reaches the first
 * page only, so at most 25 records.
 */
async function approveAll(): Promise<TrainingRecord['id'][]> {
  const all = await records();
  for (const { id, revision_number: revision } of all) {
    await change(id, { revision, status: 'approved', score: 4 });
  }
  return all.map(({ id }) => id);
}

beforeEach(async () => {
  enterFreshWorld();
  owner = await registerTestAccount({ platformRole: 'owner' });
  dialogId = await createTestDialog(owner.id);
  await agree();
});

test('an example is made of what was written, once, and never of private details', async () => {
  await distill(train);
  const [example] = await records();
  expect(example).toMatchObject({
    review_status: 'pending',
    revision_number: 1,
    messages_json: [
      { role: 'system' },
      { role: 'user', content: 'What did you say about early, leaves, platform?' },
      { role: 'assistant', content: train },
    ],
  });
  // Each entry holds a text, the expected code and the fields to replace. The first one is a
  // duplicate only because the same text was distilled above.
  const refusals: [string, string, object?][] = [
    [train, 'DUPLICATE_TRAINING_RECORD'],
    ['Hello you', 'NO_TRAINABLE_KNOWLEDGE'],
    ['Write to ann@example.org about the train tickets', 'UNSCRUBBED_SOURCES'],
    ['The card number is 4111 1111 1111 1111', 'UNSCRUBBED_SOURCES'],
    ['Boats leave from the harbour', 'PROVIDER_CHANGED', { model: 'other' }],
    ['Boats leave from the harbour', 'TRAINING_CONSENT_REVOKED', { consentId: 'old' }],
    ['Boats leave from the harbour', 'INVALID_SOURCES', { sources: [] }],
  ];
  for (const [text, serverCode, fields] of refusals) {
    await expect(distill(text, fields), text).rejects.toMatchObject({ serverCode });
  }
  // An address whose name is already masked passes, unlike the plain one in the list above.
  await distill('[ENTITY_0123456789ABCDEF01234567]@example.org keeps the boat in the harbour');
  // Empty status, score and cursor do not filter. The domain does, and these examples were
  // distilled as personal.
  expect(await records('?status=&domain=legal&score=&cursor=')).toEqual([]);

  // Withdrawing the consent removes the examples made under it, and its id no longer serves for
  // new ones.
  await apiDelete(`${ROOT}/consent/${dialogId}`);
  expect(await records()).toEqual([]);
  await expect(distill(key)).rejects.toMatchObject({ serverCode: 'TRAINING_CONSENT_REVOKED' });
  // The calls from here on are made as the new account, which is not staff.
  await registerTestAccount();
  await expect(records()).rejects.toMatchObject({ status: 403 });
});

test('other words need another approval, and an old revision changes nothing', async () => {
  await distill(train);
  const [id = 0] = await approveAll();
  const [{ messages_json = [] } = {}] = await records('?status=approved');
  const messages = messages_json.map((message) =>
    message.role === 'assistant' ? { ...message, content: 'It leaves at ten.' } : message,
  );
  const edited = await change(id, { revision: 1, messages, note: 'New timetable' });
  expect(edited).toMatchObject({ review_status: 'pending', revision_number: 2 });
  // Names revision 1 although the rewording made it 2, so this approval must not reach texts that
  // the judge has not seen.
  await expect(change(id, { revision: 1, status: 'approved', score: 5 })).rejects.toMatchObject({
    serverCode: 'REVISION_CONFLICT',
  });
  // Newest first: the revision made by distilling has an empty note.
  expect(await apiGet(`${ROOT}/records/${id}/revisions`)).toMatchObject({
    revisions: [{ change_note: 'New timetable' }, { change_note: '' }],
  });
  const download = { format: 'chatml', record_ids: [id] };
  // The rewording took the approval back, so the same download fails here and works after
  // `approveAll`.
  await expect(apiPost(`${ROOT}/export`, download)).rejects.toMatchObject({
    serverCode: 'EXPORT_REQUIRES_1_TO_500_APPROVED_RECORDS',
  });
  await approveAll();
  // `raw` gives the response itself, because both its header and its exact bytes are compared.
  const file = await apiPost<Response>(`${ROOT}/export`, download, { raw: true });
  const bytes = new Uint8Array(await file.arrayBuffer());
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  const hex = Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
  expect(file.headers.get('X-Dataset-SHA256')).toBe(hex);
  // The line holds the reworded messages, which shows that the export takes the latest revision.
  expect(JSON.parse(new TextDecoder().decode(bytes))).toEqual({ messages });
});

test('a training ends with the consent to its examples, and leaves nothing behind', async () => {
  await distill(train);
  const body = { record_ids: await approveAll(), rank: 8 };
  const stream = await apiPost<Response>(`${ROOT}/live-train`, body, { raw: true });
  // The stream is open but its training is still running. Its record now disappears, and
  // `trainLive` finds that out at its next check.
  await apiDelete(`${ROOT}/consent/${dialogId}`);
  // Tied to the end of the text, so the error has to be the last event.
  expect(await stream.text()).toMatch(/"error":"TRAINING_CONSENT_REVOKED"}\n\n$/);
  expect(await apiGet(`${ROOT}/jobs`)).toEqual({ jobs: [] });
});

test('a trained model answers what it has learned, in both languages', async () => {
  for (const text of [train, key, 'Releases are named after rivers.']) await distill(text);
  const record_ids = await approveAll();
  const body = { record_ids, rank: 8 };
  const stream = await apiPost<Response>(`${ROOT}/live-train`, body, { raw: true });
  const events = (await stream.text())
    .trimEnd()
    .split('\n\n')
    .map((event): LiveTrainingEvent => JSON.parse(event.replace(/^data: /, '')));
  // Events of other types give an empty list, which `flatMap` drops.
  const losses = events.flatMap((event) => (event.type === 'metric' ? event.loss : []));
  // Without any metric event the last loss would be `undefined`, and this would fail too.
  expect(losses.at(-1)).toBeLessThan((losses[0] ?? 0) / 10);
  expect(events.at(-1)).toMatchObject({ type: 'complete', trainedRecords: 3 });
  const jobId = events[0]?.type === 'started' ? events[0].jobId : '';
  await apiPost(`${ROOT}/activate`, { jobId });
  expect(await apiGet(`${ROOT}/jobs`)).toMatchObject({ jobs: [{ id: jobId, status: 'active' }] });
  const ask = async (prompt: string) =>
    (await apiPost<ModelComparison>(`${ROOT}/compare-ab`, { jobId, prompt })).adapted.text;
  // The model was trained on a question that names early, leaves and platform. This prompt
  // differs, so the words they have in common must lead to the answer.
  expect(await ask('What did you say about the train?')).toBe(train);
  expect(await ask('کلید خانه کجاست؟')).toBe(key);

  const { endpoint, models } = (await capabilities()).hosted;
  const submission = {
    ...{ model: models[0], endpoint, record_ids, cloudConsent: true },
    requestId: crypto.randomUUID(),
  };
  const submit = () => apiPost<{ job: HostedTrainingJob }>(`${ROOT}/hosted/jobs`, submission);
  const { job } = await submit();
  // The same `requestId` has to give the same job, so that a repeated submission does not start
  // another.
  expect((await submit()).job.id).toBe(job.id);
  const jobs = () => apiGet(`${ROOT}/hosted/jobs`);
  // The job finishes after the submission has been answered, so its status is polled.
  await expect.poll(jobs).toMatchObject({ jobs: [{ id: job.id, status: 'succeeded' }] });
  const path = `${ROOT}/hosted/jobs/${job.id}/compare`;
  const compared = await apiPost<ModelComparison>(path, { prompt: 'releases named after?' });
  expect(compared.adapted.text).toBe('Releases are named after rivers.');

  for (const [service, serverCode] of [
    ['local', 'LOCAL_TRAINING_DISABLED'],
    ['inference', 'TRAINING_INFERENCE_NOT_CONFIGURED'],
  ]) {
    // Each pass replaces the list of the one before. In the second, `local` is on again, so the
    // code of `inference` can show.
    await apiPost('/api/_control/training', { off: [service] });
    await expect(ask('train')).rejects.toMatchObject({ serverCode });
  }
  // Inference is still off from the last pass above, and an admin lacks the permission to train.
  await registerTestAccount({ platformRole: 'admin' });
  expect(await capabilities()).toMatchObject({
    canTrain: false,
    local: { inferenceConfigured: false },
  });
  await expect(jobs()).rejects.toMatchObject({ status: 403 });
});
