import {
  emptySmartActionModule,
  normalizeSmartActionModule,
  type SmartActionModule,
} from '@/ai/modules';
import { withAsciiDigits } from '@/lib/asciiDigits';

export interface DetectedAction {
  module: SmartActionModule;
  /** The text names an hour that may be in the morning or in the evening. */
  needsTimeConfirmation: boolean;
}

const nothing: DetectedAction = { module: emptySmartActionModule, needsTimeConfirmation: false };

const LATENESS = 60_000;

/** How many days from today the text speaks of. */
const relativeDays: readonly (readonly [RegExp, number])[] = [
  [/پس[\u200c\s-]*فردا|day\s+after\s+tomorrow/, 2],
  [/فردا|tomorrow/, 1],
  [/امروز|today/, 0],
];

// Neither part of "17" nor of "5:30" is an hour by itself.
const bareHour = /(?:ساعت\s*|\bat\s+)(\d{1,2})(?!\d|\s*:)/;
// The longer Persian words for parts of the day hold one of these. "I am" names none.
const partOfDay = /صبح|ظهر|عصر|شب|\d\s*[ap]\.?m(?![a-z])/;

function hasAmbiguousHour(text: string): boolean {
  const hour = Number(bareHour.exec(text)?.[1] ?? 0);
  return hour >= 1 && hour <= 12 && !partOfDay.test(text);
}

function isDaysAfter(date: Date, now: Date, days: number): boolean {
  const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() + days);
  return day.toDateString() === date.toDateString();
}

/** Keeps of an action only what the message itself bears out: small models are often a day off. */
export function normalizeDetectedAction(
  found: unknown,
  sourceText: string,
  now: Date,
): DetectedAction {
  const module = normalizeSmartActionModule(found);
  if (!module.has_action) return nothing;
  const text = withAsciiDigits(sourceText).toLowerCase();
  const payload = module.saved_messages_payload;
  if (payload.datetime !== null) {
    const date = new Date(payload.datetime.replace(' ', 'T'));
    const days = relativeDays.find(([words]) => words.test(text))?.[1];
    if (date.getTime() < now.getTime() - LATENESS) return nothing;
    if (days !== undefined && !isDaysAfter(date, now, days)) return nothing;
  }
  const isTimed = module.intent === 'REMINDER' || module.intent === 'CALENDAR';
  if (!isTimed || !hasAmbiguousHour(text)) return { module, needsTimeConfirmation: false };
  return {
    module: {
      ...module,
      saved_messages_payload: { ...payload, datetime: null, set_local_alarm: false },
    },
    needsTimeConfirmation: true,
  };
}
