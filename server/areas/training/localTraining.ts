/*
 * Trains a word model within the server and streams its progress to the caller, then keeps the
 * finished adapter as a run that can be activated, rolled back or compared. The live route checks
 * caller and records before it hands them to a generator, whose events go out as they arise. A run
 * gets its row only once its adapter is saved and its records still exist. Route and generator
 * share `busy`, which holds a world for the length of one training.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import type {
  LiveTrainingEvent,
  LiveTrainingRequest,
  LocalTrainingRun,
} from '../../../src/contract/training.ts';
import { sendStream } from '../../eventStream.ts';
import { choiceField, filledField } from '../../fields.ts';
import { type Api, answer, type Call, Refusal, readBody } from '../../http.ts';
import type { World } from '../../world.ts';
import {
  compareAnswers,
  loadAdapter,
  type RunRow,
  requireRun,
  runsOf,
  runsTable,
  saveAdapter,
} from './adapters.ts';
import { type RecordRow, recordsTable, requireApproved, toExample } from './recordStore.ts';
import { requireService, requireTrainer, wordModelName } from './services.ts';
import { learningRate, trainWordModel } from './wordModel.ts';

/** Slower than it could be, so that the curve can be watched. */
const STEP_TIME = 60;

/** One training at a time. */
const busy = new WeakSet<World>();

async function* trainLive(
  world: World,
  userId: number,
  records: readonly RecordRow[],
  rank: number,
): AsyncGenerator<LiveTrainingEvent> {
  // A generator's body starts only when it is first read, so two requests can both pass the
  // route's own check. Nothing is awaited between this check and the mark below, so just one of
  // them goes on to train. The return lies outside the `try`, so the loser does not clear the
  // winner's mark.
  if (busy.has(world)) {
    yield { type: 'error', error: 'TRAINER_BUSY' };
    return;
  }
  busy.add(world);
  // Looks the ids up anew on each call, so a record that is deleted while the training sleeps is
  // noticed at the next check.
  const isWithdrawn = () => !records.every(({ id }) => world.table(recordsTable).has(id));
  try {
    const id = randomUUID();
    yield { type: 'started', jobId: id };
    const start = performance.now();
    const training = trainWordModel(records.map(toExample), rank);
    let steps = 0;
    let next = await training.next();
    while (next.done !== true && !isWithdrawn()) {
      const { epoch, epochs, step, loss } = next.value;
      const seconds = (performance.now() - start) / 1000;
      steps = step;
      // The eta takes the mean time per epoch so far: 2 seconds for 4 of 40 epochs give 2 / 4 * 36
      // = 18. The least value of 0.001 seconds keeps the speed finite.
      yield {
        type: 'metric',
        step,
        loss,
        epoch,
        tokensPerSecond: Math.round(step / Math.max(seconds, 0.001)),
        learningRate,
        eta: Math.ceil((seconds / epoch) * (epochs - epoch)),
      };
      await sleep(STEP_TIME);
      next = await training.next();
    }
    // Only a finished training carries the model, as the generator's return value. A loop that was
    // left early has nothing to save.
    const adapterSha256 = next.done === true ? await saveAdapter(world, id, next.value) : '';
    // Asked again because records can go while the adapter is being saved.
    if (isWithdrawn()) {
      await world.files.remove(id);
      yield { type: 'error', error: 'TRAINING_CONSENT_REVOKED' };
      return;
    }
    world.table(runsTable).set(id, {
      id,
      userId,
      service: 'local',
      status: 'ready',
      createdAt: world.isoNow(),
      recordIds: records.map((record) => record.id),
    });
    const trainedRecords = records.length;
    yield { type: 'complete', trainedRecords, steps, device: 'cpu', adapterSha256 };
  } finally {
    // Runs after an error too, and when the reader closes the started generator early. Otherwise
    // the world would stay busy.
    busy.delete(world);
  }
}

const toRun = ({ id, status }: RunRow): LocalTrainingRun => ({
  id,
  baseModel: wordModelName,
  status,
});

function requireInference(world: World): void {
  requireService(world, 'local');
  requireService(world, 'inference');
}

/** Only one adapter is loaded at a time. */
async function setActive(call: Call, isActive: boolean): Promise<Response> {
  const { jobId } = await readBody<{ jobId: string }>(call);
  const { id: userId } = requireTrainer(call);
  const world = call.get('world');
  requireInference(world);
  const run = requireRun(world, userId, 'local', jobId);
  const start = performance.now();
  // Loaded before any row changes, so a load that throws leaves the statuses as they were.
  if (isActive) await loadAdapter(world, run.id);
  for (const other of runsOf(world, userId, 'local')) {
    // With A active and B ready, activating B makes A ready and B active. A rollback makes all of
    // the caller's local runs ready, whichever one it names.
    const status = isActive && other.id === run.id ? 'active' : 'ready';
    if (other.status !== status) world.table(runsTable).set(other.id, { ...other, status });
  }
  return answer(call, { loadMs: Math.round(performance.now() - start) });
}

export function addLocalTrainingRoutes(api: Api): void {
  api.get('/api/training/jobs', (call) => {
    const { id: userId } = requireTrainer(call);
    return answer(call, { jobs: runsOf(call.get('world'), userId, 'local').map(toRun) });
  });

  api.post('/api/training/live-train', async (call) => {
    const body = await readBody<LiveTrainingRequest>(call);
    const { id: userId } = requireTrainer(call);
    const world = call.get('world');
    requireService(world, 'local');
    const records = requireApproved(world, userId, body.record_ids);
    // Before the stream begins, this can still be a plain 409. Within `trainLive` it can only be
    // an event.
    if (busy.has(world)) throw new Refusal(409, 'Another training is running.', 'TRAINER_BUSY');
    const events = trainLive(world, userId, records, choiceField(body, 'rank', [8, 16]));
    return sendStream(
      call,
      (async function* () {
        for await (const event of events) yield `data: ${JSON.stringify(event)}\n\n`;
      })(),
    );
  });

  api.post('/api/training/activate', (call) => setActive(call, true));
  api.post('/api/training/rollback', (call) => setActive(call, false));

  api.post('/api/training/compare-ab', async (call) => {
    const body = await readBody<{ jobId: string; prompt: string }>(call);
    const { id: userId } = requireTrainer(call);
    const world = call.get('world');
    requireInference(world);
    const run = requireRun(world, userId, 'local', body.jobId);
    return answer(call, await compareAnswers(world, run, filledField(body, 'prompt', 4000)));
  });
}
