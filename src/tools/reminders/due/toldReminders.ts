import type { ReminderRecord } from '@/contract/reminders';
import { safeStorage } from '@/lib/storage';
import { isOpen } from '@/tools/reminders/reminderList';

const DAY = 86_400;

type DueTime = Pick<ReminderRecord, 'id' | 'due_at'>;

const dueSeconds = ({ due_at }: DueTime) => Math.floor(Date.parse(due_at) / 1000);
/** Whoever snoozes a reminder is told again. */
const keyOf = (reminder: DueTime) => `${reminder.id}@${dueSeconds(reminder)}`;
const secondsOf = (key: string) => Number(key.split('@')[1]);

/** Which due times this device has told of, by all tabs and across starts. */
export class ToldReminders {
  private readonly entry: string;
  private told: ReadonlySet<string> = new Set();
  /** Tells the other tabs also where storage is full. */
  private readonly tabs: BroadcastChannel;

  constructor(userId: number, signal: AbortSignal) {
    this.entry = `osmire.reminders.told.${userId}`;
    this.tabs = new BroadcastChannel(this.entry);
    this.tabs.onmessage = ({ data }: MessageEvent<string[]>) => {
      this.told = new Set([...this.told, ...data]);
    };
    signal.addEventListener('abort', () => this.tabs.close());
  }

  private read(now: number): ReadonlySet<string> {
    const stored = safeStorage.get(this.entry)?.split(' ') ?? [];
    const known = [...this.told, ...stored];
    // A clock that was ahead has told too early.
    this.told = new Set(known.filter((key) => secondsOf(key) * 1000 <= now));
    if (known.some((key) => !this.told.has(key))) this.save();
    return this.told;
  }

  private save(): void {
    safeStorage.set(this.entry, [...this.told].join(' '));
  }

  /** What is due and open, and was not told. */
  findNews(records: readonly ReminderRecord[], now: number): ReminderRecord[] {
    const told = this.read(now);
    return records.filter(
      (record) => isOpen(record) && dueSeconds(record) * 1000 <= now && !told.has(keyOf(record)),
    );
  }

  note(reminders: readonly DueTime[], records: readonly ReminderRecord[], now: number): void {
    const listed = new Set(records.map(keyOf));
    // Another tab may know of a reminder that is not in this list yet.
    const isUseful = (key: string) => listed.has(key) || secondsOf(key) > now / 1000 - DAY;
    const news = reminders.map(keyOf);
    this.told = new Set([...news, ...[...this.read(now)].filter(isUseful)]);
    this.save();
    this.tabs.postMessage(news);
  }
}
