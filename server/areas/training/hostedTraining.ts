/*
 * Offers the hosted training routes and runs the training inside this same process. Creating a job
 * stores a row as running, starts train without waiting for it and answers at once. From then on
 * the row's status is what connects them: cancelling writes it, the training loop reads it between
 * steps, and setStatus allows a change only while it is still running. The in-memory set tells a
 * live training from one whose process has ended.
 */
import { randomUUID } from 'node:crypto';
import type { HostedTrainingJob, HostedTrainingRequest } from '../../../src/contract/training.ts';
import { filledField, uuidField } from '../../fields.ts';
import { type Api, answer, type Call, Refusal, readBody } from '../../http.ts';
import type { World } from '../../world.ts';
import {
  compareAnswers,
  type RunRow,
  requireRun,
  runsOf,
  runsTable,
  saveAdapter,
} from './adapters.ts';
import { type RecordRow, requireApproved, toExample } from './recordStore.ts';
import { endpointOf, requireService, requireTrainer, wordModelName } from './services.ts';
import { trainWordModel } from './wordModel.ts';

const RANK = 16;

/** The trainings of this process; one that a restart has cut off never ends. */
const underWay = new Set<string>();

/**
 * The model's name appears only after success and ends in the first 8 characters of the run id,
 * just as compareAnswers labels its answer.
 */
const toJob = (run: RunRow): HostedTrainingJob => ({
  id: run.id,
  model: wordModelName,
  status: run.status,
  created_at: run.createdAt,
  ...(run.status === 'succeeded' && {
    fine_tuned_model: `${wordModelName}:${run.id.slice(0, 8)}`,
  }),
});

function setStatus(world: World, id: string, status: string): void {
  // Reads the row afresh, since it may have changed while the training was waiting. A finished
  // status is never overwritten, and a deleted row is not brought back.
  const run = world.table(runsTable).get(id);
  // It may have been cancelled, or its examples withdrawn.
  if (run?.status === 'running') world.table(runsTable).set(id, { ...run, status });
}

async function train(world: World, id: string, records: readonly RecordRow[]): Promise<void> {
  // Runs before the first await, so a refresh right after the job was created already finds it
  // here.
  underWay.add(id);
  try {
    const training = trainWordModel(records.map(toExample), RANK);
    let next = await training.next();
    while (next.done !== true) {
      // Checked between steps, so a cancelled or forgotten run stops without writing a file; the
      // finally block still takes it off the set.
      if (world.table(runsTable).get(id)?.status !== 'running') return;
      next = await training.next();
    }
    // The file is written before the status changes, so nobody is told of success while the
    // weights are still missing.
    await saveAdapter(world, id, next.value);
    setStatus(world, id, 'succeeded');
    // The run may have been forgotten while its file was being written. Its removal could then
    // have come too early, so the file is removed once more.
    if (!world.table(runsTable).has(id)) await world.files.remove(id);
  } catch (error) {
    world.log(`training ${id}: ${error}`);
    setStatus(world, id, 'failed');
  } finally {
    underWay.delete(id);
  }
}

function requireJob(call: Call): { world: World; run: RunRow } {
  const { id: userId } = requireTrainer(call);
  const world = call.get('world');
  return { world, run: requireRun(world, userId, 'hosted', call.req.param('id')) };
}

/** The "provider" is the same trainer, and costs nothing. */
export function addHostedTrainingRoutes(api: Api): void {
  api.get('/api/training/hosted/jobs', (call) => {
    const { id: userId } = requireTrainer(call);
    return answer(call, { jobs: runsOf(call.get('world'), userId, 'hosted').map(toJob) });
  });

  api.post('/api/training/hosted/jobs', async (call) => {
    const body = await readBody<HostedTrainingRequest>(call);
    const { id: userId } = requireTrainer(call);
    const world = call.get('world');
    const requestId = uuidField(body, 'requestId');
    // Looked up before the checks on provider and consent, so repeating a request returns the job
    // it started, even if those would fail by now.
    const known = runsOf(world, userId, 'hosted').find((run) => run.requestId === requestId);
    if (known !== undefined) return answer(call, { job: toJob(known) });
    requireService(world, 'hosted');
    if (body.model !== wordModelName) {
      throw new Refusal(400, 'This model cannot be trained here.', 'MODEL_NOT_ALLOWED');
    }
    if (body.endpoint !== endpointOf(call)) {
      throw new Refusal(409, 'The provider has changed.', 'PROVIDER_CHANGED');
    }
    if (body.cloudConsent !== true) {
      throw new Refusal(403, 'This needs your consent.', 'TRAINING_CONSENT_REQUIRED');
    }
    const records = requireApproved(world, userId, body.record_ids);
    const id = randomUUID();
    // The row has to exist before train starts, because the loop gives up when it finds no running
    // row.
    const run = world.table(runsTable).set(id, {
      id,
      userId,
      service: 'hosted',
      status: 'running',
      createdAt: world.isoNow(),
      recordIds: records.map((record) => record.id),
      requestId,
    });
    // Not awaited: the client gets the running job now and learns of the outcome from the list.
    // Errors end up in the log and in the status.
    void train(world, id, records);
    return answer(call, { job: toJob(run) });
  });

  api.post('/api/training/hosted/jobs/:id/refresh', (call) => {
    const { world, run } = requireJob(call);
    // A running row that is not in the set was cut off by a restart, and this is where it becomes
    // failed. For finished runs setStatus does nothing.
    if (!underWay.has(run.id)) setStatus(world, run.id, 'failed');
    return answer(call, {});
  });

  api.post('/api/training/hosted/jobs/:id/cancel', (call) => {
    const { world, run } = requireJob(call);
    // Only marks the row; the training itself stops when it next looks at the status. Cancelling a
    // finished run changes nothing and still succeeds.
    setStatus(world, run.id, 'cancelled');
    return answer(call, {});
  });

  api.post('/api/training/hosted/jobs/:id/compare', async (call) => {
    const body = await readBody<{ prompt: string }>(call);
    const { world, run } = requireJob(call);
    // Success is recorded only after the adapter was saved, so from here on there is a file to
    // load.
    if (run.status !== 'succeeded') throw new Refusal(409, 'This model is not ready.');
    return answer(call, await compareAnswers(world, run, filledField(body, 'prompt', 4000)));
  });
}
