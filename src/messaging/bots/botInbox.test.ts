/*
 * Checks the order of a merged inbox with rows for which each sort key has to decide in turn.
 */
import { expect, test } from 'vitest';
import type { BotInboxEntry } from '@/contract/bots';
import type { DialogSummary } from '@/contract/dialogs';
import { mergeInboxEntries } from './botInbox';

const day = (n: number) => `2026-01-0${n}T10:00:00.000Z`;
const dialog = (dialogId: number, fields: Partial<DialogSummary> = {}) =>
  ({
    dialogId,
    savedMessages: false,
    createdAt: day(2),
    lastMessage: null,
    ...fields,
  }) as DialogSummary;
const bot = (id: string, fields: Partial<BotInboxEntry> = {}) =>
  ({ id, activityAt: day(2), pinnedAt: null, ...fields }) as BotInboxEntry;

test('saved messages stand first, then what is pinned, then the latest; ties are always broken alike', () => {
  const dialogs = [
    dialog(9),
    dialog(10),
    dialog(3, { pinnedAt: day(4) }),
    dialog(4, { lastMessage: { createdAt: day(3) } as DialogSummary['lastMessage'] }),
    dialog(1, { savedMessages: true, createdAt: day(1) }),
  ];
  // The unreadable activity time does not cost this bot its place, as its pin of day 5 already
  // beats the one of day 4.
  const bots = [bot('9'), bot('10'), bot('5', { pinnedAt: day(5), activityAt: 'never' })];
  const order = mergeInboxEntries(dialogs, bots).map((entry) =>
    entry.kind === 'bot' ? `bot ${entry.bot.id}` : entry.dialog.dialogId,
  );
  // The last four share day 2, so their names decide: b:10, b:9, d:10, d:9. These compare as text,
  // where 1 comes before 9 and b before d.
  expect(order).toEqual([1, 'bot 5', 3, 4, 'bot 10', 'bot 9', 10, 9]);
});
