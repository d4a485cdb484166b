/*
 * Stores trainings as table rows and their learned weights as files, with the run id as the name
 * of both. saveAdapter and loadAdapter are a matching pair and must agree on the file layout;
 * compareAnswers loads such a file to answer a question. Forgetting a run removes both row and
 * file, which happens when one of its examples is withdrawn or its account is deleted.
 */
import { createHash } from 'node:crypto';
import type { HostedTrainingJob, ModelComparison } from '../../../src/contract/training.ts';
import { isPersian, sayIn } from '../../assistant/language/text.ts';
import { Refusal } from '../../http.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { wordModelName } from './services.ts';
import { answerWith, type WordModel } from './wordModel.ts';

/**
 * JSON.stringify escapes line breaks inside words, so the first byte of this value in a file is
 * the end of the word list.
 */
const NEW_LINE = 10;

/** A training, by whichever service. Once it has succeeded, its weights are a file of this name. */
export interface RunRow {
  id: string;
  userId: number;
  service: 'local' | 'hosted';
  status: HostedTrainingJob['status'];
  createdAt: string;
  /**
   * Ties the run to its examples, so that forgetRunsWith can find it when one of them is
   * withdrawn.
   */
  recordIds: number[];
  requestId?: string;
}

export const runsTable = defineTable<RunRow>('trainingRuns');
const byUser: Index<RunRow> = (run) => run.userId;

/** Newest first. */
export function runsOf(world: World, userId: number, service: RunRow['service']): RunRow[] {
  // The filter makes a new array, so reversing it leaves the table's own order alone.
  const own = world.table(runsTable).where(byUser, userId);
  return own.filter((run) => run.service === service).reverse();
}

export function requireRun(
  world: World,
  userId: number,
  service: RunRow['service'],
  id: unknown,
): RunRow {
  // Somebody else's run, or one of the other service, gets the same 404 as an id that does not
  // exist.
  const run = world.table(runsTable).get(String(id));
  if (run?.userId === userId && run.service === service) return run;
  throw new Refusal(404, 'This training was not found.');
}

/** The words in the first line, the weights after it. Gives the digest of the file. */
export async function saveAdapter(world: World, id: string, model: WordModel): Promise<string> {
  const head = Buffer.from(`${JSON.stringify(model.words)}\n`);
  // Writes the whole underlying buffer, so the weights must fill theirs and not be a view into a
  // larger one.
  const file = new Uint8Array(Buffer.concat([head, new Uint8Array(model.weights.buffer)]));
  await world.files.write(id, file);
  return createHash('sha256').update(file).digest('hex');
}

export async function loadAdapter(world: World, id: string): Promise<WordModel> {
  const file = await world.files.read(id);
  // For the words ["a"] the head is 6 bytes long and the weights start at 6. A Float32Array cannot
  // begin there, as its offset must be a multiple of 4, so slice copies the rest into a buffer
  // that starts at 0.
  const start = file.indexOf(NEW_LINE) + 1;
  return {
    words: JSON.parse(Buffer.from(file.subarray(0, start)).toString('utf8')) as string[],
    weights: new Float32Array(file.slice(start).buffer),
  };
}

export async function compareAnswers(
  world: World,
  run: RunRow,
  question: string,
): Promise<ModelComparison> {
  const say = sayIn(isPersian(question));
  const model = await loadAdapter(world, run.id);
  // Started after loading, so the latency covers the answering and not the reading of the file.
  const start = performance.now();
  const adapted = answerWith(model, question);
  return {
    // Without its adapter the model has no words.
    baseline: {
      text: say('I have learned nothing yet.', 'هنوز چیزی یاد نگرفته‌ام.'),
      latencyMs: 0,
      tokens: 0,
      model: wordModelName,
    },
    adapted: {
      ...adapted,
      latencyMs: Math.round(performance.now() - start),
      model: `${wordModelName}:${run.id.slice(0, 8)}`,
    },
  };
}

function forgetRun(world: World, { id }: RunRow): void {
  world.table(runsTable).delete(id);
  // Not awaited: the row is already gone, so requireRun refuses this run even while the file still
  // exists.
  void world.files.remove(id);
}

/** What was learned from these examples must not answer any more. */
export function forgetRunsWith(world: World, recordIds: ReadonlySet<number>): void {
  for (const run of world.table(runsTable).all()) {
    // One shared example is enough: a run trained on 3 and 5 goes when 5 is withdrawn.
    if (run.recordIds.some((id) => recordIds.has(id))) forgetRun(world, run);
  }
}

whenAccountDeleted((world, userId) => {
  for (const run of world.table(runsTable).where(byUser, userId)) forgetRun(world, run);
});
