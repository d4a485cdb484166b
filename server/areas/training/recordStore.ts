/*
 * Keeps the training examples and gives them out in the shapes that the client and the trainer
 * need. Both shapes take their texts from the latest revision, so earlier wordings stay in the row
 * without being used. Exports and trainings pass through `requireApproved`, which accepts a choice
 * as a whole or not at all.
 */
import type {
  ReviewStatus,
  SourceMessage,
  TrainingDomain,
  TrainingMessage,
  TrainingRecord,
  TrainingRevision,
} from '../../../src/contract/training.ts';
import { Refusal } from '../../http.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import type { Example } from './wordModel.ts';

const MOST_EXAMPLES = 500;

export interface RecordRow {
  id: number;
  userId: number;
  dialogId: number;
  domain: TrainingDomain;
  /** Of the texts that it was made from. */
  fingerprint: string;
  status: ReviewStatus;
  quality: number;
  sources: SourceMessage[];
  /** Oldest first; the last one counts. */
  revisions: TrainingRevision[];
}

export const recordsTable = defineTable<RecordRow>('trainingRecords');
const byUser: Index<RecordRow> = (record) => record.userId;

export function recordsOf(world: World, userId: number): readonly RecordRow[] {
  return world.table(recordsTable).where(byUser, userId);
}

/**
 * Relies on each record having at least one revision. The cast would hide an empty list, and
 * callers would fail on `undefined`.
 */
export function latestOf({ revisions }: RecordRow): TrainingRevision {
  return revisions.at(-1) as TrainingRevision;
}

export function toRecord(record: RecordRow): TrainingRecord {
  const { revision_number, messages_json } = latestOf(record);
  return {
    id: record.id,
    review_status: record.status,
    quality_score: record.quality,
    revision_number,
    messages_json,
    sanitized_source: record.sources,
  };
}

/** The chosen examples, in their order: all approved, and the caller's own. */
export function requireApproved(world: World, userId: number, ids: unknown): RecordRow[] {
  // Anything but a list counts as an empty choice and ends in the refusal below.
  const wanted = Array.isArray(ids) ? ids : [];
  const records = wanted
    .map((id) => world.table(recordsTable).get(id))
    .filter((record) => record?.userId === userId && record.status === 'approved');
  // A missing, foreign or unapproved record makes the result shorter than the wish. A repeated id
  // shows in the set: [3, 3] finds two records but one distinct id.
  const areAll =
    records.length === wanted.length && new Set(wanted.map(String)).size === records.length;
  if (areAll && records.length > 0 && records.length <= MOST_EXAMPLES) {
    return records as RecordRow[];
  }
  throw new Refusal(
    400,
    'Choose 1 to 500 approved examples.',
    'EXPORT_REQUIRES_1_TO_500_APPROVED_RECORDS',
  );
}

export function toExample(record: RecordRow): Example {
  // The first message of a role counts, and a missing one gives an empty text.
  const said = (role: TrainingMessage['role']) =>
    latestOf(record).messages_json.find((message) => message.role === role)?.content ?? '';
  return { question: said('user'), answer: said('assistant') };
}

// A live training on these records finds them gone at its next check and stops.
whenAccountDeleted((world, userId) => {
  world.table(recordsTable).deleteWhere((record) => record.userId === userId);
});
