/*
 * Lets staff list their own training examples, judge or reword them, read their history and export
 * them as JSON lines. A change has to name the latest revision. A judgement alters status and
 * quality in place, while new texts are added as a further revision and put the record back to
 * pending. That bars it from exports until it is approved again.
 */
import { createHash, randomUUID } from 'node:crypto';
import {
  type DatasetFormat,
  datasetFormats,
  type ExportRequest,
  type JudgeRecordRequest,
  type RewordRecordRequest,
  reviewStatuses,
  type TrainingMessage,
  type TrainingRecordPage,
} from '../../../src/contract/training.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { choiceField, filledField, numberField } from '../../fields.ts';
import { type Api, answer, type Call, idParam, Refusal, readBody } from '../../http.ts';
import { requireStaff } from '../admin/staff.ts';
import { holdsPrivateData } from './examples.ts';
import {
  latestOf,
  type RecordRow,
  recordsOf,
  recordsTable,
  requireApproved,
  toRecord,
} from './recordStore.ts';

const PAGE = 25;
const LONGEST_MESSAGE = 12_000;
const LONGEST_NOTE = 500;

function requireRecord(call: Call): RecordRow {
  const { id: userId } = requireStaff(call);
  const record = call.get('world').table(recordsTable).get(idParam(call, 'id'));
  // Someone else's record gets the same answer as a missing one, so the reply does not tell that
  // the id exists.
  if (record?.userId === userId) return record;
  throw new Refusal(404, 'This example was not found.');
}

/** The same roles in the same order, with other words. */
function readMessages(value: unknown, before: readonly TrainingMessage[]): TrainingMessage[] {
  // A wrong type or another number of messages becomes an empty list. `every` would accept that,
  // so the length is tested once more below.
  const messages = Array.isArray(value) && value.length === before.length ? value : [];
  const areValid = messages.every(
    (message, place) =>
      isRecord(message) &&
      message.role === before[place]?.role &&
      typeof message.content === 'string' &&
      message.content.trim() !== '' &&
      message.content.length <= LONGEST_MESSAGE &&
      !holdsPrivateData(message.content),
  );
  if (messages.length > 0 && areValid) {
    // Copies just these two fields, so that extra ones from the request are not stored.
    return messages.map(({ role, content }) => ({ role, content }));
  }
  const code = 'INVALID_OR_UNSCRUBBED_MESSAGES';
  throw new Refusal(422, 'The texts are not valid or hold private details.', code);
}

/** A record as a line of each file format. */
const lines: Record<DatasetFormat, (record: RecordRow) => object> = {
  chatml: (record) => ({ messages: latestOf(record).messages_json }),
  canonical: (record) => {
    const { revision_number, messages_json } = latestOf(record);
    return {
      id: record.id,
      domain: record.domain,
      quality: record.quality,
      revision: revision_number,
      messages: messages_json,
      sources: record.sources,
    };
  },
  unsloth: (record) => ({ conversations: latestOf(record).messages_json }),
  // This format names the speakers human and gpt, and the system text stands beside the
  // conversation instead of in it.
  sharegpt: (record) => {
    const messages = latestOf(record).messages_json;
    const names = { system: 'system', user: 'human', assistant: 'gpt' };
    return {
      system: messages.find(({ role }) => role === 'system')?.content ?? '',
      conversations: messages
        .filter(({ role }) => role !== 'system')
        .map(({ role, content }) => ({ from: names[role], value: content })),
    };
  },
};

export function addRecordRoutes(api: Api): void {
  api.get('/api/training/records', (call) => {
    const { id: userId } = requireStaff(call);
    const { status, domain, score, cursor } = call.req.query();
    // Empty parameters set no limit, and an empty score counts as 0. The cursor is the last id of
    // the page before, so only smaller ids follow; this needs rows in ascending order of id.
    // `filter` makes a new list, which `reverse` may then turn in place.
    const found = recordsOf(call.get('world'), userId)
      .filter(
        (record) =>
          (!status || record.status === status) &&
          (!domain || record.domain === domain) &&
          record.quality >= Number(score || 0) &&
          (!cursor || record.id < Number(cursor)),
      )
      .reverse();
    // With 30 matches numbered 30 down to 1, this page holds 30 to 6 and the next cursor is 6.
    // Exactly 25 matches give null.
    const records = found.slice(0, PAGE);
    return answer<TrainingRecordPage>(call, {
      records: records.map(toRecord),
      nextCursor: found.length > PAGE ? String(records.at(-1)?.id) : null,
    });
  });

  api.patch('/api/training/records/:id', async (call) => {
    const body = await readBody<JudgeRecordRequest & RewordRecordRequest>(call);
    // Read after the body has arrived. Nothing is awaited from here to the write, so no other
    // request can change the record in between.
    const record = requireRecord(call);
    const world = call.get('world');
    const latest = latestOf(record);
    // If two people read revision 1 and one rewords it, the other still sends 1 against 2 and is
    // refused. Judgements do not raise the number, so they do not conflict with each other.
    if (body.revision !== latest.revision_number) {
      throw new Refusal(409, 'This example was changed in the meantime.', 'REVISION_CONFLICT');
    }
    // The presence of messages decides the kind of change. A rewording ignores any status or score
    // in the body and keeps the old quality; a score of 4.4 is stored as 4.
    const change: Partial<RecordRow> =
      body.messages === undefined
        ? {
            status: choiceField(body, 'status', reviewStatuses),
            quality: Math.round(numberField(body, 'score', 1, 5)),
          }
        : {
            // What was approved are other words.
            status: 'pending',
            revisions: [
              ...record.revisions,
              {
                revision_number: latest.revision_number + 1,
                edited_by: requireStaff(call).username,
                created_at: world.isoNow(),
                change_note: filledField(body, 'note', LONGEST_NOTE),
                messages_json: readMessages(body.messages, latest.messages_json),
              },
            ],
          };
    const changed = world.table(recordsTable).set(record.id, { ...record, ...change });
    return answer(call, { record: toRecord(changed) });
  });

  api.get('/api/training/records/:id/revisions', (call) =>
    answer(call, { revisions: requireRecord(call).revisions.toReversed() }),
  );

  api.post('/api/training/export', async (call) => {
    const body = await readBody<ExportRequest>(call);
    const { id: userId } = requireStaff(call);
    const records = requireApproved(call.get('world'), userId, body.record_ids);
    const toLine = lines[choiceField(body, 'format', datasetFormats)];
    // The last line ends in a line break too. The digest is taken from this same text as UTF-8, so
    // it has to be built before the headers.
    const file = records.map((record) => `${JSON.stringify(toLine(record))}\n`).join('');
    return call.body(file, 200, {
      'Content-Type': 'application/jsonl; charset=utf-8',
      'X-Dataset-SHA256': createHash('sha256').update(file).digest('hex'),
      'X-Dataset-Export-Id': randomUUID(),
    });
  });

  api.get('/api/training/dataset-info', (call) => {
    requireStaff(call);
    // These are the field names that the `sharegpt` lines above use.
    const columns = { messages: 'conversations', system: 'system' };
    return answer(call, {
      osmire: { file_name: 'dataset_v1.0.jsonl', formatting: 'sharegpt', columns },
    });
  });
}
