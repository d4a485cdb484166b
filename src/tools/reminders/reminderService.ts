import { useQuery } from '@tanstack/react-query';
import { answerField } from '@/api/answerField';
import { repeatIfLost } from '@/api/askAgain';
import { apiGet, apiPatch, apiPost } from '@/api/client';
import { doOnce } from '@/api/doOnce';
import { isApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import type {
  CreateReminderRequest,
  ReminderPriority,
  ReminderRecord,
  ReminderStatus,
  UpdateReminderRequest,
} from '@/contract/reminders';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { text } from '@/i18n/text';
import { runInBatches } from '@/lib/batches';
import { isPositiveId } from '@/lib/ids';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useAuthStore } from '@/session/authStore';
import { AccountChangedError, currentSession, requireSession } from '@/session/session';
import { deviceTimezone } from './parser/parseReminderIntent';
import { openReminderTitle, type Reminder, sealReminderTitle } from './reminderTitles';

export type { Reminder } from './reminderTitles';

const REFRESH = 30_000;
/** So many titles are opened before the page may do something else. */
const TITLES_AT_ONCE = 10;

interface NewReminder {
  title: string;
  /** ISO 8601 */
  dueAt: string;
  timezone?: string;
  priority?: ReminderPriority;
  /** The same id again gives the same reminder. */
  operationId?: string;
  dialogId?: number | null;
  messageId?: number | null;
  /** An open reminder of the same message is given back in place of a second one. */
  reuseSource?: boolean;
}

const sourcesKey = (userId: number | undefined, dialogId: number) => [
  'reminders',
  'sources',
  userId,
  dialogId,
];

/** Shows a reminder under its message before the list is read again. */
function upsertSourceReminder(userId: number, reminder: ReminderRecord): void {
  if (!reminder.dialog_id) return;
  queryClient.setQueryData<ReminderRecord[]>(
    sourcesKey(userId, reminder.dialog_id),
    (known = []) => [reminder, ...known.filter(({ id }) => id !== reminder.id)],
  );
}

export const readRecords = (signal?: AbortSignal) =>
  answerField<ReminderRecord[]>(apiGet('/api/reminders', { signal }), 'reminders');

const refresh = () => queryClient.invalidateQueries({ queryKey: ['reminders'] });

async function takeOver(userId: number, reminder: ReminderRecord): Promise<void> {
  // What is on its way may have been answered before the change.
  await queryClient.cancelQueries({ queryKey: ['reminders'] });
  upsertSourceReminder(userId, reminder);
  await refresh();
}

/** Whoever saves a reminder of a conversation lets the app look for more in it. */
function rememberConsent(dialogId: number | null): void {
  if (dialogId === null) return;
  try {
    useAiSettingsStore.getState().grantE2eeConsent(dialogId);
  } catch {
    // A full storage is no reason to lose the reminder.
  }
}

const positiveOrNull = (id: number | null | undefined) => (isPositiveId(id) ? id : null);

export async function createReminder(input: NewReminder): Promise<Reminder> {
  const session = currentSession();
  if (session === null) throw new Error(text('You must be signed in to create reminders.'));
  const { userId, ended } = session;
  const title = input.title.trim();
  const dialogId = positiveOrNull(input.dialogId);
  rememberConsent(dialogId);
  const sealedTitle = await sealReminderTitle(userId, title);
  requireSession(userId);

  const request: CreateReminderRequest = {
    dialogId,
    messageId: positiveOrNull(input.messageId),
    dueAt: input.dueAt,
    timezone: input.timezone ?? deviceTimezone(),
    priority: input.priority ?? 'normal',
    operationId: input.operationId ?? crypto.randomUUID(),
    sealedTitle,
    e2eeConsent: true,
    reuseSource: input.reuseSource === true,
  };
  const save = () =>
    apiPost<{ reminder: ReminderRecord }>('/api/reminders', request, { signal: ended });
  const reminder = await answerField<ReminderRecord>(repeatIfLost(save), 'reminder');
  requireSession(userId);
  await takeOver(userId, reminder);
  // The server may have given back a reminder that was there before, with a title of its own.
  const isNew = reminder.sealed_title?.content === sealedTitle.content;
  return isNew ? { ...reminder, title } : openReminderTitle(reminder);
}

/** Gives the reminder as the server has it now. */
export async function updateReminderStatus(
  { id, version }: Pick<ReminderRecord, 'id' | 'version'>,
  status: ReminderStatus,
  dueAt?: string,
): Promise<ReminderRecord> {
  const change: UpdateReminderRequest = { status, version, ...(dueAt !== undefined && { dueAt }) };
  const session = currentSession();
  if (session === null) throw new AccountChangedError();
  const path = `/api/reminders/${encodeURIComponent(id)}`;
  const isChanged = (reminder: ReminderRecord) =>
    reminder.id === id &&
    reminder.version !== version &&
    reminder.status === status &&
    (dueAt === undefined || Date.parse(reminder.due_at) === Date.parse(dueAt));
  const find = async () => (await readRecords(session.ended)).find(isChanged);
  let reminder: ReminderRecord;
  try {
    reminder = await doOnce(session.ended, [path, change], {
      before: async () => undefined,
      work: () => answerField<ReminderRecord>(apiPatch(path, change), 'reminder'),
      find,
    });
  } catch (error) {
    const wasFaster = isApiError(error) && error.code === 'CONFLICT';
    const same = wasFaster ? await find().catch(() => undefined) : undefined;
    if (same === undefined) {
      // Without the version of the other device, every further try would fail as well.
      if (wasFaster) void refresh();
      throw error;
    }
    reminder = same;
  }
  if (!session.ended.aborted) await takeOver(session.userId, reminder);
  return reminder;
}

export async function openTitles(records: readonly ReminderRecord[]): Promise<Reminder[]> {
  const opened = new Map<ReminderRecord, Reminder>();
  await runInBatches(records, TITLES_AT_ONCE, async (record) => {
    opened.set(record, await openReminderTitle(record));
  });
  return records.flatMap((record) => opened.get(record) ?? []);
}

/** All reminders, with their titles. */
export function useReminders(enabled = true) {
  const userId = useAuthStore(({ user }) => user?.id);
  // Titles become readable when the keys are unlocked.
  const status = useE2eeStore((keys) => keys.status);
  const keyVersion = useE2eeStore((keys) => keys.keyVersion);
  return useQuery({
    queryKey: ['reminders', userId, status, keyVersion],
    queryFn: async ({ signal }) => openTitles(await readRecords(signal)),
    enabled: enabled && userId !== undefined,
    refetchInterval: REFRESH,
  });
}

/** What was made of the messages of a conversation; titles stay sealed. */
export function useReminderSources<Selected = ReminderRecord[]>(
  dialogId: number,
  enabled: boolean,
  select?: (reminders: ReminderRecord[]) => Selected,
) {
  const userId = useAuthStore(({ user }) => user?.id);
  return useQuery({
    queryKey: sourcesKey(userId, dialogId),
    queryFn: ({ signal }) =>
      answerField<ReminderRecord[]>(
        apiGet(`/api/reminders/sources/${dialogId}`, { signal }),
        'reminders',
      ),
    enabled: enabled && userId !== undefined && isPositiveId(dialogId),
    staleTime: REFRESH / 2,
    refetchInterval: REFRESH,
    refetchOnWindowFocus: true,
    ...(select && { select }),
  });
}
