import type { ReminderRecord } from '@/contract/reminders';
import { safeStorage } from '@/lib/storage';
import { isOpen } from '@/tools/reminders/reminderList';

const DAY = 86_400;

const dueSeconds = ({ due_at }: ReminderRecord) => Math.floor(Date.parse(due_at) / 1000);
/** Whoever snoozes a reminder is told again. */
const keyOf = (record: ReminderRecord) => `${record.id}@${dueSeconds(record)}`;

/** Which due times this device has told of, by all tabs and across starts. */
export class ToldReminders {
  private readonly entry: string;
  /** For a device that stores nothing. */
  private told: ReadonlySet<string> = new Set();

  constructor(userId: number) {
    this.entry = `osmire.reminders.told.${userId}`;
  }

  /** What is due and open, and was not told. */
  findNews(records: readonly ReminderRecord[], now: number): ReminderRecord[] {
    const stored = safeStorage.get(this.entry)?.split(' ') ?? [];
    this.told = new Set([...this.told, ...stored]);
    return records.filter(
      (record) =>
        isOpen(record) && dueSeconds(record) * 1000 <= now && !this.told.has(keyOf(record)),
    );
  }

  note(records: readonly ReminderRecord[], now: number): void {
    const passed = records.filter((record) => dueSeconds(record) * 1000 <= now).map(keyOf);
    // Another tab may know of a reminder that is not in this list yet.
    const isRecent = (key: string) => Number(key.split('@')[1]) > now / 1000 - DAY;
    this.told = new Set([...passed, ...[...this.told].filter(isRecent)]);
    safeStorage.set(this.entry, [...this.told].join(' '));
  }
}
