import { createEntityTokenizer } from '@/ai/privacy/entityTokenizer';
import { readKnownNames } from '@/ai/privacy/readKnownNames';
import { runWithAiConsent } from '@/ai/processingBoundary';
import { apiPost } from '@/api/client';
import type { ActionAnalysis } from '@/contract/ai';
import { type AiSettingsState, useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { whenAccountLeaves } from '@/session/accounts';
import {
  deviceTimezone,
  onDayAtWrittenHour,
  parseReminderIntent,
  type ReminderIntent,
} from '@/tools/reminders/parser/parseReminderIntent';

const LONGEST_TEXT = 2000;
const MOST_KNOWN = 200;
const PATIENCE = 4000;
const AT_ONCE = 2;

interface DetectionOptions {
  dialogId: number;
  /** When the message was sent. */
  createdAt?: string | null;
  e2eeConsent: boolean;
  /** Ends the question to AI, and leaves it to be asked again. */
  signal?: AbortSignal;
}

/** Null where there is nothing to do. */
const known = new Map<string, ReminderIntent | null>();

function remember(key: string, intent: ReminderIntent | null): ReminderIntent | null {
  const [oldest] = known.keys();
  if (known.size >= MOST_KNOWN && oldest !== undefined) known.delete(oldest);
  known.set(key, intent);
  return intent;
}

const isLessAllowed = (after: AiSettingsState, before: AiSettingsState) =>
  (before.enabled && !after.enabled) ||
  (before.allowAllDialogs && !after.allowAllDialogs) ||
  Object.keys(before.e2eeConsent).some((id) => !after.e2eeConsent[Number(id)]);

// These are words of conversations, and some were found by AI.
whenAccountLeaves(() => known.clear());
useAiSettingsStore.subscribe((after, before) => {
  if (isLessAllowed(after, before)) known.clear();
});

const keyOf = (text: string, { dialogId, e2eeConsent, createdAt }: DetectionOptions) =>
  [dialogId, e2eeConsent, createdAt ?? Math.floor(Date.now() / 60_000), text.trim()].join(':');

/** What was found before; undefined when nobody has looked yet. */
export const knownMessageAction = (text: string, options: DetectionOptions) =>
  known.get(keyOf(text, options));

let asking = 0;
const waiting: (() => void)[] = [];

/** Scrolling through a conversation must not send it all at once. */
async function inTurn<T>(work: () => Promise<T>): Promise<T> {
  if (asking >= AT_ONCE) await new Promise<void>((resolve) => waiting.push(resolve));
  else asking += 1;
  try {
    return await work();
  } finally {
    const next = waiting.shift();
    if (next === undefined) asking -= 1;
    else next();
  }
}

async function askAi(
  text: string,
  { dialogId, createdAt, signal }: DetectionOptions,
): Promise<ReminderIntent | null> {
  const names = await readKnownNames([dialogId]);
  signal?.throwIfAborted();
  const { tokenize, restore, clear } = createEntityTokenizer(names);
  const timezone = deviceTimezone();
  const request = {
    text: tokenize(text),
    e2eeConsent: true,
    dialogId,
    referenceDate: createdAt ?? new Date().toISOString(),
    timezone,
  };
  const endings = [AbortSignal.timeout(PATIENCE), ...(signal ? [signal] : [])];
  try {
    const { hasAction, title, dueAt, confidence, needsTimeConfirmation } = await runWithAiConsent(
      [dialogId],
      (allowed) =>
        apiPost<ActionAnalysis>('/api/advisor/analyze-action', request, { signal: allowed }),
      AbortSignal.any(endings),
    );
    if (hasAction !== true || !title?.trim()) return null;
    if (dueAt && Number.isNaN(Date.parse(dueAt))) return null;
    const due = {
      dueAt: dueAt || new Date(Date.now() + 3_600_000).toISOString(),
      needsTimeConfirmation: needsTimeConfirmation === true || !dueAt,
    };
    return {
      title: restore(title.trim()),
      timezone,
      confidence: typeof confidence === 'number' ? confidence : 0.95,
      ...due,
      // Numbers do not leave the device: AI knows the day, and not the hour.
      ...(dueAt && onDayAtWrittenHour(text, new Date(dueAt), timezone)),
    };
  } finally {
    clear();
  }
}

/** What a message asks to be done. The device is asked first, and AI only when it found nothing and may be asked. */
export async function detectMessageAction(
  text: string,
  options: DetectionOptions,
): Promise<ReminderIntent | null> {
  const { createdAt, e2eeConsent, signal } = options;
  const words = text.trim();
  if (words === '' || words.length > LONGEST_TEXT) return null;
  const key = keyOf(words, options);
  const before = known.get(key);
  if (before !== undefined) return before;

  const found = parseReminderIntent(words, createdAt ? { now: new Date(createdAt) } : {});
  if (found !== null) return remember(key, found);
  if (e2eeConsent !== true) return null;
  return inTurn(async () => {
    if (signal?.aborted) return null;
    try {
      return remember(key, await askAi(words, options));
    } catch {
      // Whoever scrolled on may come back; any other failure is as good as an answer.
      return signal?.aborted ? null : remember(key, null);
    }
  });
}
