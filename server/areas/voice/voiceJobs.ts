/*
 * Runs voice work in the background and keeps its progress for polling, in one map of jobs for
 * each world. startJob returns an id at once, jobView reads the state under that id, and stopJob
 * removes the job. The running loop and the map share the job object, which is how a stop reaches
 * the loop.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import type { VoiceJob } from '../../../src/contract/voice.ts';
import { Refusal } from '../../http.ts';
import type { World } from '../../world.ts';

/**
 * In milliseconds, waited before each part and once more before the end: one part takes about 600,
 * three take 1,200.
 */
const STAGE_TIME = 300;

interface RunningJob {
  userId: number;
  view: VoiceJob;
  /**
   * Needed besides removal from the map, because the loop still holds the job.
   */
  stopped: boolean;
}

/** They end with the server: the app asks anew. */
const jobs = new WeakMap<World, Map<string, RunningJob>>();

function jobsOf(world: World): Map<string, RunningJob> {
  const known = jobs.get(world) ?? new Map<string, RunningJob>();
  jobs.set(world, known);
  return known;
}

/** One at a time for each person; goes through `parts`, then takes the result of `finish`. */
export function startJob(
  world: World,
  userId: number,
  stage: 'transcribing' | 'summarizing',
  parts: number,
  finish: () => VoiceJob,
): string {
  const known = jobsOf(world);
  // Finished jobs stay in the map but do not count. Nothing is awaited between this check and
  // known.set, so two requests cannot both pass.
  if ([...known.values()].some((job) => job.userId === userId && job.view.state === 'running')) {
    throw new Refusal(409, 'Another voice message is still being read.', 'VOICE_JOB_BUSY');
  }
  const id = randomUUID();
  const job: RunningJob = {
    userId,
    view: { state: 'running', stage: 'preparing' },
    stopped: false,
  };
  known.set(id, job);
  void (async () => {
    for (let completed = 0; completed < parts; completed += 1) {
      // Without a ref, the timer does not keep the process alive.
      await sleep(STAGE_TIME, undefined, { ref: false });
      // Set before the count goes up, so three parts show 0, 1 and 2 of 3, never 3 of 3.
      job.view = { state: 'running', stage, completed, total: parts };
    }
    await sleep(STAGE_TIME, undefined, { ref: false });
    // The last moment to stop: after this, `finish` stores its result.
    if (job.stopped) return;
    try {
      job.view = finish();
    } catch (error) {
      // Only a Refusal has a code to show; any other error leaves it undefined.
      const code = error instanceof Refusal ? error.code : undefined;
      job.view = { state: 'failed', code };
    }
  })();
  return id;
}

/**
 * Someone else's job gives the same 404 as one that does not exist.
 */
export function jobView(world: World, id: string, userId: number): VoiceJob {
  const job = jobsOf(world).get(id);
  if (job?.userId === userId) return job.view;
  throw new Refusal(404, 'This job is gone.', 'VOICE_JOB_NOT_FOUND');
}

export function stopJob(world: World, id: string, userId: number): void {
  const job = jobsOf(world).get(id);
  if (job?.userId !== userId) return;
  job.stopped = true;
  jobsOf(world).delete(id);
}
