/*
 * Turns chosen chat messages into training examples, under a consent that a staff member gives per
 * dialog. The consent route hands out an id, and distilling demands that same id again together
 * with two confirmations in the body. A distill request passes its checks in a fixed order before
 * an example is made and stored as pending. Withdrawing the consent also deletes the examples from
 * that dialog and the trainings that used them.
 */
import { createHash, randomUUID } from 'node:crypto';
import {
  type ConsentCleanup,
  type DistillRequest,
  type SourceMessage,
  trainingDomains,
} from '../../../src/contract/training.ts';
import { isPositiveId } from '../../../src/lib/ids.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { choiceField, idField } from '../../fields.ts';
import { type Api, answer, idParam, Refusal, readBody } from '../../http.ts';
import { requireMembership } from '../../rows/conversations.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import { countAttempt, refuseTooMany } from '../../tickets.ts';
import { requireStaff } from '../admin/staff.ts';
import { forgetRunsWith } from './adapters.ts';
import { holdsPrivateData, makeExample } from './examples.ts';
import { recordsOf, recordsTable } from './recordStore.ts';
import { endpointOf, quotingModel, requireService } from './services.ts';

const MOST_SOURCES = 100;
const LONGEST_SOURCE = 4000;
const EXAMPLES_PER_HOUR = 500;
const HOUR = 3_600_000;

interface ConsentRow {
  id: string;
  userId: number;
  dialogId: number;
}

const consentsTable = defineTable<ConsentRow>('trainingConsents');
/**
 * One consent per person and dialog: user 7 in dialog 12 has the key "7:12".
 */
const consentKey = (userId: number, dialogId: number) => `${userId}:${dialogId}`;

/**
 * Anything wrong, from a list of 101 messages to a single text that is too long, ends in the same
 * refusal; nothing is shortened or skipped.
 */
function readSources(value: unknown): SourceMessage[] {
  const sources = Array.isArray(value) && value.length <= MOST_SOURCES ? value : [];
  const areTexts = sources.every(
    (source) =>
      isRecord(source) &&
      isPositiveId(source.messageId) &&
      typeof source.text === 'string' &&
      source.text.length <= LONGEST_SOURCE,
  );
  // The length check is needed because every() is true for an empty list, which would otherwise
  // pass as valid.
  if (sources.length > 0 && areTexts) {
    // Copies just the two known fields, so extra ones sent by the client do not reach the stored
    // record.
    return sources.map(({ messageId, text }) => ({ messageId, text }));
  }
  throw new Refusal(400, 'The chosen messages are not valid.', 'INVALID_SOURCES');
}

export function addDistillingRoutes(api: Api): void {
  api.post('/api/training/consent', async (call) => {
    const body = await readBody<Pick<DistillRequest, 'dialogId' | 'e2eeConsent'>>(call);
    const { id: userId } = requireStaff(call);
    const world = call.get('world');
    const { dialog } = requireMembership(world, idField(body, 'dialogId'), userId);
    if (body.e2eeConsent !== true) {
      throw new Refusal(403, 'This needs your consent.', 'TRAINING_CONSENT_REQUIRED');
    }
    const key = consentKey(userId, dialog.id);
    const consents = world.table(consentsTable);
    // Asking again returns the existing id. After a withdrawal a new one is made, so a distill
    // request that still carries the old id is refused.
    const consent =
      consents.get(key) ?? consents.set(key, { id: randomUUID(), userId, dialogId: dialog.id });
    return answer(call, { id: consent.id });
  });

  api.delete('/api/training/consent/:id', (call) => {
    const { id: userId } = requireStaff(call);
    const world = call.get('world');
    // The id in this path is that of the dialog, not the one the consent route returned.
    const dialogId = idParam(call, 'id');
    world.table(consentsTable).delete(consentKey(userId, dialogId));
    // The records are collected first because their ids are needed to find the trainings. A
    // training still under way loses its row here, which it notices at its next step. Nothing
    // waits between these deletions, so no distill request can run halfway through them.
    const records = recordsOf(world, userId).filter((record) => record.dialogId === dialogId);
    forgetRunsWith(world, new Set(records.map(({ id }) => id)));
    for (const { id } of records) world.table(recordsTable).delete(id);
    return answer<ConsentCleanup>(call, { cleanup: [] });
  });

  api.post('/api/training/distill', async (call) => {
    const body = await readBody<DistillRequest>(call);
    const user = requireStaff(call);
    const world = call.get('world');
    requireService(world, 'distillation');
    // The client sends back the provider it showed when asking, and a different one now means that
    // the person agreed to something else.
    if (body.endpoint !== endpointOf(call) || body.model !== quotingModel) {
      throw new Refusal(409, 'The provider has changed.', 'PROVIDER_CHANGED');
    }
    const dialogId = idField(body, 'dialogId');
    requireMembership(world, dialogId, user.id);
    const consent = world.table(consentsTable).get(consentKey(user.id, dialogId));
    // Compared with true itself, so a text such as "true" or the number 1 does not count as
    // agreement.
    const agreed = body.e2eeConsent === true && body.reviewedLocally === true;
    if (!agreed || consent === undefined || consent.id !== body.consentId) {
      throw new Refusal(403, 'The consent was withdrawn.', 'TRAINING_CONSENT_REVOKED');
    }
    const domain = choiceField(body, 'domain', trainingDomains);
    const sources = readSources(body.sources);
    if (sources.some(({ text }) => holdsPrivateData(text))) {
      throw new Refusal(422, 'Private details were left in.', 'UNSCRUBBED_SOURCES');
    }
    // Message ids and the domain are left out, so the same texts in the same order count as a
    // duplicate even under another domain. JSON keeps the borders between texts: ["ab","c"] and
    // ["a","bc"] give different digests.
    const texts = JSON.stringify([dialogId, sources.map(({ text }) => text)]);
    const fingerprint = createHash('sha256').update(texts).digest('hex');
    if (recordsOf(world, user.id).some((record) => record.fingerprint === fingerprint)) {
      throw new Refusal(409, 'This example exists already.', 'DUPLICATE_TRAINING_RECORD');
    }
    // Comes after the checks above, so requests they refuse do not use up the hourly allowance.
    // Messages that turn out to say too little do, because the attempt is counted before the
    // example is made.
    refuseTooMany(world, `training:${user.id}`, EXAMPLES_PER_HOUR, 'TRAINING_RATE_LIMIT');
    countAttempt(world, `training:${user.id}`, HOUR);
    const example = makeExample(sources);
    if (example === null) {
      throw new Refusal(422, 'These messages say too little.', 'NO_TRAINABLE_KNOWLEDGE');
    }
    const id = world.table(recordsTable).nextId();
    // Starts as pending with a first revision. Quality grows with the keywords of the best text: 7
    // of them give 1 + floor(7 / 3) = 3, and 5 is the highest.
    world.table(recordsTable).set(id, {
      id,
      userId: user.id,
      dialogId,
      domain,
      fingerprint,
      status: 'pending',
      quality: example.quality,
      sources,
      revisions: [
        {
          revision_number: 1,
          edited_by: user.username,
          created_at: world.isoNow(),
          change_note: '',
          messages_json: example.messages,
        },
      ],
    });
    return answer(call, { id });
  });
}

whenAccountDeleted((world, userId) => {
  world.table(consentsTable).deleteWhere((consent) => consent.userId === userId);
});
