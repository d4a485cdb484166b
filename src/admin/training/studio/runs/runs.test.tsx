/*
 * Runs the local and the hosted training panels in the browser while a replaced `fetch` answers
 * the training addresses from the `answers` map. A test puts its own answer in the map, renders a
 * panel, works the buttons and reads the screen. The local tests use hand-made event streams or a
 * request that stays open until it is aborted. The hosted test records the request bodies to see
 * which submissions share a `requestId`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { HostedTrainingRequest, TrainingCapabilities } from '@/contract/training';
import { signInNewAccount } from '@/testing/people';
import { HostedTrainingPanel } from './HostedTrainingPanel';
import { LocalTrainingPanel } from './LocalTrainingPanel';

const capabilities: TrainingCapabilities = {
  distillation: { available: true, endpoint: '', model: '', mode: 'local' },
  local: { available: true, inferenceConfigured: true, device: 'gpu', baseModel: 'small' },
  hosted: { enabled: true, endpoint: 'https://train.example', models: ['one', 'two'] },
  canTrain: true,
};

type Answer = (body: string, signal?: AbortSignal | null) => Response | Promise<Response>;
const answers = new Map<string, Answer>();

beforeEach(async () => {
  await signInNewAccount();
  answers.set('/api/training/jobs', () => Response.json({ jobs: [] }));
  answers.set('/api/training/hosted/jobs', () => Response.json({ jobs: [] }));
  // Taken before the spy replaces it: requests without an entry in the map still go through it,
  // and calling `window.fetch` inside the mock would call the mock again.
  const { fetch } = window;
  vi.spyOn(window, 'fetch').mockImplementation(async (input, init) => {
    const answer = answers.get(String(input));
    // Without it, all would still happen within the click.
    await new Promise((resolve) => setTimeout(resolve));
    return answer ? answer(String(init?.body ?? ''), init?.signal) : fetch(input, init);
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  answers.clear();
});

const button = (name: string) => page.getByRole('button', { name, exact: true });
const statusText = () => page.getByRole('status').first();

const event = (fields: object) => `data: ${JSON.stringify(fields)}\n\n`;
const started = event({ type: 'started', jobId: 'run-1' });
const metric = (step: number, loss: number) =>
  event({ type: 'metric', step, loss, epoch: 1, tokensPerSecond: 9, learningRate: 0.1, eta: 1.2 });
/**
 * The letters of `note` take two bytes each in UTF-8, so a cut between pieces can fall inside one
 * of them.
 */
const complete = event({
  ...{ type: 'complete', trainedRecords: 1, steps: 2 },
  ...{ device: 'gpu', adapterSha256: 'abc', note: 'پایان' },
});

/** Arrives in pieces of this many bytes, which know nothing of events or letters. */
function streamOf(text: string, size: number): Response {
  const bytes = new TextEncoder().encode(text);
  let sent = 0;
  return new Response(
    new ReadableStream({
      pull(controller) {
        if (sent >= bytes.length) controller.close();
        else controller.enqueue(bytes.slice(sent, sent + size));
        sent += size;
      },
    }),
  );
}

const finished = 'Training finished and the adapter was saved.';
const failed = 'This action failed.';
/**
 * Steps 1 to 100 have a loss of 9 and steps 101 to 600 one of 0.5, so the scale of the chart tells
 * whether the early ones were dropped.
 */
const losses = Array.from({ length: 600 }, (_, step) => metric(step + 1, step < 100 ? 9 : 0.5));

// Success needs a `complete` event and then a stream that ends without an error. In the last case
// `\r\n` keeps two line feeds from standing together, so the reader finds no event at all.
test.each([
  ['whole', started + metric(1, 2) + complete, finished],
  ['more than one event can hold', started + losses.join('') + complete, finished],
  ['an end without the result', started + metric(1, 2), failed],
  ['a failure after the result', `${started}${complete}${event({ type: 'error' })}`, failed],
  ['a busy trainer', event({ type: 'error', error: 'TRAINER_BUSY' }), 'server is busy'],
  ['never an end of an event', (started + losses.join('')).replaceAll('\n', '\r\n'), failed],
])('a training whose stream is: %s', async (_, text, expected) => {
  // Short streams also come in pieces of 7 bytes, which break events apart; the long ones come in
  // one piece.
  for (const size of text.length > 10_000 ? [100_000] : [7, 100_000]) {
    answers.set('/api/training/live-train', () => streamOf(text, size));
    const { unmount } = await render(
      <LocalTrainingPanel selection={[1]} capabilities={capabilities} />,
    );
    await button('Start training').click();
    await expect.element(statusText()).toHaveTextContent(expected);
    const isTrained = expected === finished;
    // The status text is set before the panel stops being busy, so the other button is read only
    // after this wait.
    await expect.element(button('Start training')).toBeEnabled();
    expect(button('Try the trained version').element().matches(':enabled')).toBe(isTrained);
    if (text.includes('"step":600') && isTrained) {
      // The first hundred are forgotten, and with them the high values.
      const line = document.querySelector('.train-loss-line')?.getAttribute('d');
      // With the 500 newest kept, the scale stays at 1 and 150 - 0.5 * 140 gives 80. A remaining 9
      // would put the first point at 10.
      expect(line).toMatch(/^M10\.0 80\.0L/);
      expect(line?.split('L')).toHaveLength(500);
    }
    await unmount();
  }
});

test('a training ends when it is stopped, and with the screen', async () => {
  let signal: AbortSignal | null | undefined;
  answers.set('/api/training/live-train', (_, given) => {
    signal = given;
    // Only an abort settles this request, as with a training that is still running.
    return new Promise((_resolve, reject) => {
      given?.addEventListener('abort', () => reject(given.reason));
    });
  });
  const panel = <LocalTrainingPanel selection={[1]} capabilities={capabilities} />;
  const { unmount } = await render(panel);
  await button('Start training').click();
  await button('Stop training').click();
  await expect.element(statusText()).toHaveTextContent('Training was stopped.');
  await button('Start training').click();
  // The signal of the first run is already aborted, so this waits until the second request has
  // handed over its own.
  await expect.poll(() => signal?.aborted).toBe(false);
  await unmount();
  expect(signal?.aborted).toBe(true);
});

test('a paid training is begun once for each approval, also when its answer was lost', async () => {
  const sent: HostedTrainingRequest[] = [];
  // The status given to the next job; null stands for a connection that breaks after the request
  // was recorded.
  let status: string | null = 'running';
  answers.set('/api/training/hosted/jobs', (body) => {
    if (body === '') return Response.json({ jobs: [] });
    const request: HostedTrainingRequest = JSON.parse(body);
    sent.push(request);
    if (status === null) throw new TypeError('The network is down');
    const job = { id: request.requestId, model: request.model, created_at: '2027-01-01' };
    return Response.json({ job: { ...job, status } });
  });
  const panel = (selection: number[]) => (
    <HostedTrainingPanel selection={selection} capabilities={capabilities} />
  );
  const { rerender } = await render(panel([1, 2]));
  const approval = page.getByRole('checkbox');
  const submit = async () => {
    const before = sent.length;
    await approval.click();
    await button('Submit training job').click();
    await expect.poll(() => sent.length).toBe(before + 1);
    await expect.element(button('Reload job history')).toBeEnabled();
  };

  status = null;
  await submit();
  await expect.element(page.getByText('The server could not be reached.')).toBeVisible();
  // The approval outlasts a lost answer, so the next click sends again without a new tick.
  await expect.element(approval).toBeChecked();
  status = 'submission_unknown';
  await button('Submit training job').click();
  await expect.element(page.getByText('The provider may have accepted this job.')).toBeVisible();
  await expect.element(approval).not.toBeChecked();
  await submit();
  const ids = () => sent.map(({ requestId }) => requestId);
  // Three requests went out for the same submission, one lost and two answered as unknown, so
  // there is one id and one list entry.
  expect(new Set(ids()).size).toBe(1);
  expect(page.getByRole('listitem').elements()).toHaveLength(1);

  await approval.click();
  await rerender(panel([2, 1]));
  await expect.element(approval).not.toBeChecked();
  await rerender(panel([1, 2]));
  await expect.element(approval).not.toBeChecked();
  await rerender(panel([2, 1]));
  status = 'failed';
  await submit();
  await submit();
  // The reversed selection counts as another submission and gets a second id. `failed` is final,
  // so that id is dropped and the last submission gets a third.
  expect(new Set(ids()).size).toBe(3);
  await expect.element(button('Prepare a new run').first()).toBeVisible();
});
