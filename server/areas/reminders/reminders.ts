/*
 * Keeps each user's reminders, with a title that arrives sealed and is stored that way. Creation
 * first looks for a repetition, then checks the fields, then may reuse an open reminder of the
 * same message, and only then writes a row. Changes carry the version that the client last saw,
 * and a stale one is refused. Rows are found by their owner, so other members of a dialog do not
 * see them; toRecord gives them the field names that clients expect.
 */
import {
  type CreateReminderRequest,
  type ReminderPriority,
  type ReminderRecord,
  type ReminderStatus,
  reminderPriorities,
  reminderStatuses,
  type SealedReminderTitle,
  type UpdateReminderRequest,
} from '../../../src/contract/reminders.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { choiceField, futureField, uuidField } from '../../fields.ts';
import {
  type Api,
  answer,
  idParam,
  Refusal,
  readBody,
  requireUserId,
  textField,
} from '../../http.ts';
import { requireMembership } from '../../rows/conversations.ts';
import { requireMessage } from '../../rows/messages.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';

/**
 * A messageId comes only together with a dialogId, and both are null for a reminder without a
 * source. The version starts at 1 and grows by one with each change that a client makes.
 */
interface ReminderRow {
  id: number;
  userId: number;
  operationId: string;
  sealedTitle: SealedReminderTitle;
  dueAt: string;
  timezone: string;
  status: ReminderStatus;
  priority: ReminderPriority;
  dialogId: number | null;
  messageId: number | null;
  version: number;
}

const remindersTable = defineTable<ReminderRow>('reminders');
const DAY = 24 * 3_600_000;
const byUser: Index<ReminderRow> = (reminder) => reminder.userId;

function toRecord(reminder: ReminderRow): ReminderRecord {
  return {
    id: reminder.id,
    sealed_title: reminder.sealedTitle,
    due_at: reminder.dueAt,
    timezone: reminder.timezone,
    status: reminder.status,
    priority: reminder.priority,
    dialog_id: reminder.dialogId,
    message_id: reminder.messageId,
    operation_id: reminder.operationId,
    version: reminder.version,
  };
}

function remindersOf(world: World, userId: number): readonly ReminderRow[] {
  return world.table(remindersTable).where(byUser, userId);
}

/**
 * Checks the form only: version 1 and five text fields. The object is built anew, so other fields
 * in the request are not stored.
 */
function readSealedTitle(value: unknown): SealedReminderTitle {
  if (!isRecord(value) || value.v !== 1) throw new Refusal(400, 'The title is not sealed.');
  const text = (name: string) => textField(value, name, 20_000);
  return {
    v: 1,
    publicKey: text('publicKey'),
    content: text('content'),
    iv: text('iv'),
    hmac: text('hmac'),
    pqEnvelope: text('pqEnvelope'),
  };
}

function readTimezone(body: Record<string, unknown>): string {
  const timezone = textField(body, 'timezone', 100);
  try {
    // Made only for its check: the constructor throws a RangeError for a zone that it does not
    // know.
    new Intl.DateTimeFormat('en', { timeZone: timezone });
    return timezone;
  } catch {
    throw new Refusal(400, 'This time zone is not known.');
  }
}

/**
 * Without a numeric dialogId a given messageId is ignored. With one, the user must be a member,
 * and the message must be one that requireMessage lets them have.
 */
function readSource(world: World, userId: number, body: Record<string, unknown>) {
  if (typeof body.dialogId !== 'number') return { dialogId: null, messageId: null };
  const { dialog } = requireMembership(world, body.dialogId, userId);
  if (typeof body.messageId !== 'number') return { dialogId: dialog.id, messageId: null };
  const { message } = requireMessage(world, body.messageId, userId);
  // The user may have access to a message of another dialog. Without this check, dialog and
  // message of a reminder could point to different conversations.
  if (message.dialogId !== dialog.id) throw new Refusal(404, 'This message was not found.');
  return { dialogId: dialog.id, messageId: message.id };
}

const isOpen = ({ status }: ReminderRow) => status === 'pending' || status === 'postponed';

/** Moves the open ones by whole days, so that all are still ahead. */
export function postponeReminders(world: World): void {
  const table = world.table(remindersTable);
  const open = table.filter(isOpen);
  // With no open reminder this is Infinity, which makes the shift below 0, and the loop has
  // nothing to do.
  const first = Math.min(...open.map(({ dueAt }) => Date.parse(dueAt)));
  // If the earliest was due 30 hours ago, 1.25 days are rounded up to 2, so each moves by 48 hours
  // and the earliest is due in 18. One shift for all keeps the distances between them. When the
  // earliest is still ahead, the result is 0.
  const passed = Math.max(0, Math.ceil((world.now() - first) / DAY)) * DAY;
  for (const reminder of open) {
    const dueAt = new Date(Date.parse(reminder.dueAt) + passed).toISOString();
    // The version stays, so a client that knows the reminder from before can still change it.
    table.set(reminder.id, { ...reminder, dueAt });
  }
}

export function addRemindersArea(api: Api): void {
  api.get('/api/reminders', (call) => {
    const own = remindersOf(call.get('world'), requireUserId(call));
    // Due times are compared as text, which follows time only while they are all kept in the same
    // ISO form. Equal times go by id, and toSorted leaves the table's own list untouched.
    const byDueTime = own.toSorted((a, b) => a.dueAt.localeCompare(b.dueAt) || a.id - b.id);
    return answer(call, { reminders: byDueTime.map(toRecord) });
  });

  api.get('/api/reminders/sources/:id', (call) => {
    const { world, userId, dialog } = requireDialogCall(call);
    const found = remindersOf(world, userId).filter(({ dialogId }) => dialogId === dialog.id);
    return answer(call, { reminders: found.map(toRecord) });
  });

  api.post('/api/reminders', async (call) => {
    const body = await readBody<CreateReminderRequest>(call);
    const userId = requireUserId(call);
    const world = call.get('world');
    const operationId = uuidField(body, 'operationId');
    const own = remindersOf(world, userId);
    // Before any check: a repetition may come when the time has passed or the message is gone.
    const repeated = own.find((reminder) => reminder.operationId === operationId);
    if (repeated !== undefined) return answer(call, { reminder: toRecord(repeated) });

    if (body.e2eeConsent !== true) {
      throw new Refusal(403, 'Reminders need your consent.', 'E2EE_CONSENT_REQUIRED');
    }
    const source = readSource(world, userId, body);
    // All fields are checked before an open reminder is reused, so a bad title or time is refused
    // even when nothing new would be stored.
    const reminder = {
      userId,
      operationId,
      sealedTitle: readSealedTitle(body.sealedTitle),
      dueAt: futureField(world, body, 'dueAt'),
      timezone: readTimezone(body),
      status: 'pending' as const,
      priority: choiceField(body, 'priority', reminderPriorities),
      ...source,
      version: 1,
    };
    // The message must be there: otherwise null would equal null, and any open reminder without a
    // message would count as the same source.
    if (body.reuseSource === true && source.messageId !== null) {
      const open = own.find((known) => isOpen(known) && known.messageId === source.messageId);
      if (open !== undefined) return answer(call, { reminder: toRecord(open) });
    }
    const table = world.table(remindersTable);
    const id = table.nextId();
    return answer(call, { reminder: toRecord(table.set(id, { id, ...reminder })) });
  });

  api.patch('/api/reminders/:id', async (call) => {
    const body = await readBody<UpdateReminderRequest>(call);
    const userId = requireUserId(call);
    const world = call.get('world');
    const table = world.table(remindersTable);
    const reminder = table.get(idParam(call, 'id'));
    // A row that does not exist gives undefined here, so it gets the same answer as a reminder of
    // somebody else.
    if (reminder?.userId !== userId) throw new Refusal(404, 'This reminder was not found.');
    const status = choiceField(body, 'status', reminderStatuses);
    // A kept due time is not checked again, so an overdue reminder can still be completed. A new
    // one must lie ahead.
    const dueAt = body.dueAt === undefined ? reminder.dueAt : futureField(world, body, 'dueAt');
    // When two devices both hold version 1, the first change makes it 2 and the second is refused.
    // Nothing is awaited between reading the row and writing it, so the comparison still holds at
    // the write.
    if (body.version !== reminder.version) {
      throw new Refusal(409, 'This reminder was changed in the meantime.');
    }
    const changed = { ...reminder, status, dueAt, version: reminder.version + 1 };
    return answer(call, { reminder: toRecord(table.set(reminder.id, changed)) });
  });
}

// Registered when the module loads; the reminders then go with their owner.
whenAccountDeleted((world, userId) => {
  world.table(remindersTable).deleteWhere((reminder) => reminder.userId === userId);
});
