import type { MemoryCategoryId } from '@/contract/together';
import { text } from '@/i18n/text';

interface MemoryCategory {
  id: MemoryCategoryId;
  title: string;
  emoji: string;
}

export const memoryCategories: readonly MemoryCategory[] = [
  { id: 'appointments', title: text('Plans'), emoji: '📅' },
  { id: 'decisions', title: text('Decisions'), emoji: '🤝' },
  { id: 'favorites', title: text('Shared favorites'), emoji: '💛' },
  { id: 'promises', title: text('Promises'), emoji: '🪢' },
  { id: 'links', title: text('Important links'), emoji: '🔗' },
  { id: 'reminders', title: text('For later'), emoji: '🗂️' },
];

const SHORTEST = 12;
const LONGEST = 4000;

/** A day, and later on the same line a time or a place. "شنبه" is part of the names of five other days. */
const appointment =
  /(?:جمعه|شنبه|فردا|friday|saturday|sunday|monday|tuesday|wednesday|thursday|tomorrow).*(?:ساعت|کافه|بریم|قرار|[0-9]|cafe|meet|at)/i;

/** The first that fits counts. */
const signs: readonly (readonly [MemoryCategoryId, RegExp])[] = [
  ['links', /https?:\/\//i],
  ['promises', /قول|متعهد|promise|i['’]?ll make sure|i commit/i],
  ['decisions', /تصمیم|توافق کرد|قرار شد|decided|we agree|decision/i],
  ['reminders', /یادمون|یادت باش|یادمان|remember|remind|for later/i],
  ['favorites', /دوست داریم|موردعلاقه|مورد علاقه|our fav|we love|we both like/i],
  ['appointments', appointment],
];

/** What kind of memory a message could become, if any. Nothing leaves the device for it. */
export function detectMemoryCategory(message: string): MemoryCategoryId | undefined {
  if (message.length < SHORTEST || message.length > LONGEST) return undefined;
  return signs.find(([, sign]) => sign.test(message))?.[0];
}
