import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '@/api/errors';
import { hexEncode, sha256, utf8Encode } from '@/lib/bytes';
import { exportTrainingDataset } from './exportTrainingDataset';
import { trainingErrorText } from './trainingErrorText';

const FILE = '{"messages":[]}\n';

let checksum: (digest: string) => string;
let info: object;
let saved: Record<string, Blob>;

beforeEach(() => {
  checksum = (digest) => digest;
  info = { osmire: { file_name: 'dataset_v1.0.jsonl' } };
  saved = {};
  const blobs = new Map<string, Blob>();
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    blobs.set(`blob:${blobs.size}`, blob as Blob);
    return `blob:${blobs.size - 1}`;
  });
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
    this: HTMLAnchorElement,
  ) {
    saved[this.download] = blobs.get(this.href) as Blob;
  });
  vi.spyOn(window, 'fetch').mockImplementation(async (input) => {
    if (String(input).endsWith('/csrf-token')) return Response.json({ csrfToken: 'token' });
    if (String(input).endsWith('/dataset-info')) return Response.json(info);
    const digest = hexEncode(await sha256(utf8Encode(FILE)));
    const headers = { 'X-Dataset-SHA256': checksum(digest), 'X-Dataset-Export-Id': 'e1' };
    return new Response(FILE, { headers });
  });
});
afterEach(() => vi.restoreAllMocks());

test('a file is saved as it was sent, and one that has changed on its way is not', async () => {
  expect(await exportTrainingDataset('chatml', [1], true)).toBe('e1');
  expect(Object.keys(saved)).toEqual(['personal_ai_dataset.jsonl']);
  expect(await saved['personal_ai_dataset.jsonl']?.text()).toBe(FILE);

  saved = {};
  checksum = (digest) => digest.toUpperCase();
  await expect(exportTrainingDataset('chatml', [1], true)).rejects.toThrow(
    'Dataset checksum verification failed',
  );
  expect(saved).toEqual({});
});

test('what describes a dataset names its file', async () => {
  await exportTrainingDataset('sharegpt', [1], false);
  expect(Object.keys(saved)).toEqual(['dataset_v1.0.jsonl', 'dataset_info.json']);
  expect(await saved['dataset_info.json']?.text()).toBe(JSON.stringify(info, null, 2));
  await exportTrainingDataset('sharegpt', [1], true);
  expect(await saved['dataset_info.json']?.text()).toContain('personal_ai_dataset.jsonl');
  saved = {};
  info = {};
  await expect(exportTrainingDataset('sharegpt', [1], true)).rejects.toThrow();
  expect(Object.keys(saved)).toEqual(['personal_ai_dataset.jsonl']);
});

const refused = (code: string, status = 400) => new ApiError(status, { code, error: 'No.' });

test.each<[unknown, string]>([
  [refused('INVALID_SOURCES'), 'preview with up to 100 messages. (INVALID_SOURCES)'],
  [refused('TRAINING_INFERENCE_NOT_CONFIGURED'), '(TRAINING_INFERENCE_NOT_CONFIGURED)'],
  [refused('X_TRAINING_INFERENCE_NOT_CONFIGURED'), 'AI_TRAINING_INFERENCE_BASE_URL.'],
  [refused('PROVIDER_CHANGED', 409), 'The AI provider changed.'],
  [refused('TRAINING_CONSENT_REVOKED', 403), 'Permission or an example has changed.'],
  [new DOMException('x', 'AbortError'), 'Training was stopped.'],
  [new ApiError(404), 'Your access could not be verified.'],
  [new ApiError(0, undefined, 'Network request failed'), 'The server could not be reached.'],
  [new ApiError(500, { error: 'It broke.' }), 'This action failed (HTTP 500). Your'],
  [new Error('SOURCE_TOO_LONG'), 'This action failed (SOURCE_TOO_LONG). Your'],
  [new Error('A'.repeat(81)), 'This action failed. Your'],
  ['toString', 'This action failed. Your'],
])('%s is told as "%s"', (error, told) => {
  expect(trainingErrorText(error)).toContain(told);
});
