import type { SummaryModule } from '@/contract/ai';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';

/**
 * What AI answers keeps no shape by itself. Screens show only what these functions return: a valid record, or the
 * empty one.
 */

const MAX_SUMMARY = 220;

export const emptySummaryModule: Readonly<SummaryModule> = Object.freeze({
  has_summary: false,
  text: null,
  category: 'casual',
});

const smartActionTabs = {
  REMINDER: 'reminders',
  CALENDAR: 'calendar',
  NOTE: 'notes',
  CARD_NUM: 'vault',
} as const;

type SmartActionIntent = keyof typeof smartActionTabs;
type SmartActionTab = (typeof smartActionTabs)[SmartActionIntent];

export interface SmartActionModule {
  readonly has_action: boolean;
  readonly chip_label: string | null;
  readonly intent: SmartActionIntent | 'NONE';
  readonly saved_messages_payload: {
    readonly target_tab: SmartActionTab | 'none';
    readonly title: string | null;
    readonly content: string | null;
    /** "YYYY-MM-DD HH:MM" by the local clock. */
    readonly datetime: string | null;
    readonly set_local_alarm: boolean;
  };
}

export const emptySmartActionModule: SmartActionModule = Object.freeze({
  has_action: false,
  chip_label: null,
  intent: 'NONE',
  saved_messages_payload: Object.freeze({
    target_tab: 'none',
    title: null,
    content: null,
    datetime: null,
    set_local_alarm: false,
  }),
});

/** What is stored with an action that somebody saved to the assistant. */
interface SmartActionRecord {
  v: 1 | 2;
  kind: 'smart_action';
  intent: SmartActionIntent;
  targetTab: SmartActionTab;
  sourceDialogId: number;
  sourceMessageId: number;
  at?: string;
}

export function cleanModuleText(value: unknown, limit: number): string | null {
  if (typeof value !== 'string') return null;
  return value.replace(/\s+/g, ' ').trim().slice(0, limit) || null;
}

/** The value itself if it names a minute that the local clock has. */
export function checkLocalDateTime(value: unknown): string | null {
  if (typeof value !== 'string') return null;
  const parts = /^(\d{4})-(\d\d)-(\d\d) (\d\d):(\d\d)$/.exec(value)?.slice(1).map(Number);
  if (parts === undefined) return null;
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0] = parts;
  const date = new Date(year, month - 1, day, hour, minute);
  const readBack = [
    date.getFullYear(),
    date.getMonth() + 1,
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
  ];
  return readBack.every((part, place) => part === parts[place]) ? value : null;
}

function isCategory(value: unknown): value is SummaryModule['category'] {
  return value === 'urgent' || value === 'normal' || value === 'casual';
}

export function normalizeSummaryModule(value: unknown): Readonly<SummaryModule> {
  if (!isRecord(value)) return emptySummaryModule;
  const text = cleanModuleText(value.text, MAX_SUMMARY);
  const { has_summary, category } = value;
  if (has_summary !== true || text === null || !isCategory(category)) return emptySummaryModule;
  return { has_summary, text, category };
}

function isIntent(value: unknown): value is SmartActionIntent {
  return typeof value === 'string' && Object.hasOwn(smartActionTabs, value);
}

export function normalizeSmartActionModule(value: unknown): SmartActionModule {
  if (!isRecord(value) || value.has_action !== true || !isIntent(value.intent)) {
    return emptySmartActionModule;
  }
  const { intent, saved_messages_payload: payload } = value;
  const chipLabel = cleanModuleText(value.chip_label, 48);
  if (!isRecord(payload) || chipLabel === null) return emptySmartActionModule;
  const datetime = checkLocalDateTime(payload.datetime);
  return {
    has_action: true,
    chip_label: chipLabel,
    intent,
    saved_messages_payload: {
      // Not the tab that the model names: it may not fit what it found.
      target_tab: smartActionTabs[intent],
      title: cleanModuleText(payload.title, 100),
      content: cleanModuleText(payload.content, 2000),
      datetime,
      set_local_alarm:
        intent === 'REMINDER' && datetime !== null && payload.set_local_alarm === true,
    },
  };
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

export function parseSmartActionRecord(text: string | null | undefined): SmartActionRecord | null {
  const record = text ? parseJson(text) : null;
  if (!isRecord(record) || record.kind !== 'smart_action') return null;
  const { v, intent, targetTab, sourceDialogId, sourceMessageId, at, ...others } = record;
  if (v !== 1 && v !== 2) return null;
  if (!isIntent(intent) || targetTab !== smartActionTabs[intent]) return null;
  if (!isPositiveId(sourceDialogId) || !isPositiveId(sourceMessageId)) return null;
  const time = checkLocalDateTime(at);
  return {
    ...others,
    v,
    kind: 'smart_action',
    intent,
    targetTab: smartActionTabs[intent],
    sourceDialogId,
    sourceMessageId,
    ...(time !== null && { at: time }),
  };
}
