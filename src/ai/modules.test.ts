import { expect, test } from 'vitest';
import {
  checkLocalDateTime,
  emptySmartActionModule,
  emptySummaryModule,
  normalizeSmartActionModule,
  normalizeSummaryModule,
  parseSmartActionRecord,
} from './modules';

const summary = { has_summary: true, text: ' Two\n\tnew ', category: 'urgent' };

test.each([
  ['no record', null, emptySummaryModule],
  ['white space', { ...summary, text: ' \n' }, emptySummaryModule],
  ['another category', { ...summary, category: 'toString' }, emptySummaryModule],
  ['a yes that is no boolean', { ...summary, has_summary: 'true' }, emptySummaryModule],
  ['a summary', summary, { ...summary, text: 'Two new' }],
  ['a long one', { ...summary, text: 'x'.repeat(300) }, { ...summary, text: 'x'.repeat(220) }],
])('of %s, the right thing is left', (_, answer, expected) => {
  expect(normalizeSummaryModule(answer)).toEqual(expected);
});

const payload = {
  target_tab: 'notes',
  title: 'Call Ada',
  content: null,
  datetime: '2026-02-28 09:30',
  set_local_alarm: true,
};
const action = {
  has_action: true,
  chip_label: 'Remind me',
  intent: 'REMINDER',
  saved_messages_payload: payload,
};
const without = (fields: object) => ({ ...action, ...fields });
const withPayload = (fields: object) =>
  without({ saved_messages_payload: { ...payload, ...fields } });

test('an action goes where its intent belongs, with an alarm only at a time that exists', () => {
  const saved = (value: unknown) => normalizeSmartActionModule(value).saved_messages_payload;
  expect(saved(action)).toEqual({ ...payload, target_tab: 'reminders' });
  const impossible = withPayload({ datetime: '2026-02-30 09:30' });
  expect(saved(impossible)).toMatchObject({ datetime: null, set_local_alarm: false });
  const meeting = saved(without({ intent: 'CALENDAR' }));
  expect(meeting).toMatchObject({ target_tab: 'calendar', set_local_alarm: false });
  for (const fields of [
    { intent: 'NONE' },
    { chip_label: ' ' },
    { saved_messages_payload: null },
  ]) {
    expect(normalizeSmartActionModule(without(fields))).toBe(emptySmartActionModule);
  }
});

test.each(['2026-01-05 9:30', '2026-01-05 24:00', '2026-13-05 09:30', '0026-01-05 09:30', 5])(
  '%s is no local time',
  (value) => expect(checkLocalDateTime(value)).toBeNull(),
);

const record = {
  v: 2,
  kind: 'smart_action',
  intent: 'CALENDAR',
  targetTab: 'calendar',
  sourceDialogId: 4,
  sourceMessageId: 9,
  note: 'kept',
};

test('a saved action is read back if it is one', () => {
  const parse = (fields: object) =>
    parseSmartActionRecord(JSON.stringify({ ...record, ...fields }));
  expect(parse({ at: 'tomorrow' })).toEqual(record);
  expect(parse({ at: '2026-01-05 09:30' })).toEqual({ ...record, at: '2026-01-05 09:30' });
  const damaged = [{ v: 3 }, { kind: 'note' }, { targetTab: 'notes' }, { sourceMessageId: 0 }];
  for (const fields of damaged) expect(parse(fields)).toBeNull();
  for (const text of [null, '', '{', '[]']) expect(parseSmartActionRecord(text)).toBeNull();
});
