import { expect, test } from 'vitest';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { testMessage } from '@/testing/messages';
import { applyMessageToDialogList } from './dialogList';
import { sortDialogs } from './sortDialogs';

const day = (n: number) => `2026-01-0${n}T10:00:00.000Z`;
const dialog = (dialogId: number, fields: Partial<DialogSummary> = {}) =>
  ({
    dialogId,
    savedMessages: false,
    createdAt: day(1),
    lastMessage: null,
    ...fields,
  }) as DialogSummary;
const withLast = (dialogId: number, fields: Partial<ChatMessage>) =>
  applyMessageToDialogList(
    [dialog(dialogId)],
    testMessage({ dialogId, ...fields }),
  )[0] as DialogSummary;
const idsOf = (list: DialogSummary[] | undefined) => list?.map(({ dialogId }) => dialogId);

test('Saved Messages stand before what is pinned, and that before the rest, the latest first', () => {
  const expected = [
    dialog(1, { savedMessages: true }),
    dialog(2, { pinnedAt: day(5) }),
    dialog(3, { pinnedAt: day(4) }),
    withLast(4, { createdAt: day(3) }),
    dialog(9, { createdAt: day(2) }),
    dialog(5, { createdAt: day(2) }),
    dialog(6, { createdAt: 'never', pinnedAt: 'never' }),
  ];
  expect(sortDialogs(expected.toReversed())).toEqual(expected);
});

test('a new message lifts its conversation; an old one that has changed does not', () => {
  const last = { id: 20, createdAt: day(4), content: 'newest' };
  const list = [dialog(1, { createdAt: day(5) }), withLast(2, last)];
  const apply = (fields: Partial<ChatMessage>) => {
    const result = applyMessageToDialogList(list, testMessage({ dialogId: 2, ...fields }));
    return [idsOf(result), result.find(({ dialogId }) => dialogId === 2)?.lastMessage?.content];
  };
  expect(apply({ id: 21, createdAt: day(6), content: 'hello' })).toEqual([[2, 1], 'hello']);
  expect(apply({ id: 3, createdAt: day(2), content: 'old' })).toEqual([[1, 2], 'newest']);
  // The clock of this device may be slow, or have been fast when the message was written.
  expect(apply({ id: -1, createdAt: day(2), content: 'mine' })).toEqual([[1, 2], 'mine']);
  const acknowledged = applyMessageToDialogList(
    list,
    testMessage({ ...last, dialogId: 2, createdAt: day(3) }),
  );
  expect(acknowledged.find(({ dialogId }) => dialogId === 2)?.lastMessage?.createdAt).toBe(day(3));

  expect(applyMessageToDialogList(list, testMessage({ dialogId: 7 }))).toBe(list);
  expect(applyMessageToDialogList(undefined, testMessage())).toBeUndefined();
});
