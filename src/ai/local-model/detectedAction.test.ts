/*
 * Checks which detected actions survive comparison with the message they came from, against a
 * fixed clock: kept whole, kept without a time, or dropped.
 */
import { expect, test } from 'vitest';
import { normalizeDetectedAction } from './detectedAction';

/**
 * Has no zone, so it is read as local time, like the dates in the table.
 */
const now = new Date('2027-01-01T10:00');

const found = (intent: string, datetime: string) => ({
  has_action: true,
  chip_label: 'Call Sara',
  intent,
  saved_messages_payload: { title: 'Call Sara', datetime, set_local_alarm: true },
});

test.each([
  ['call her tomorrow at 17:30', 'REMINDER', '2027-01-02 17:30', 'kept'],
  ['tomorrow at 5 pm', 'REMINDER', '2027-01-02 17:00', 'kept'],
  ['فردا ساعت ۵ عصر', 'CALENDAR', '2027-01-02 17:00', 'kept'],
  ['پس‌فردا ساعت ۱۷', 'CALENDAR', '2027-01-03 17:00', 'kept'],
  ['Today', 'REMINDER', '2027-01-01 09:59', 'kept'],
  ['I am free tomorrow at 5', 'REMINDER', '2027-01-02 17:00', 'asks for the hour'],
  ['فردا ساعت ۵', 'CALENDAR', '2027-01-02 05:00', 'asks for the hour'],
  ['tomorrow at 5', 'NOTE', '2027-01-02 17:00', 'kept'],
  ['tomorrow at 17:30', 'REMINDER', '2027-01-01 17:30', 'dropped'],
  ['the day after tomorrow', 'REMINDER', '2027-01-02 12:00', 'dropped'],
  ['this morning', 'REMINDER', '2027-01-01 09:58', 'dropped'],
])('"%s" as %s on %s is %s', (text, intent, datetime, outcome) => {
  const { module, needsTimeConfirmation } = normalizeDetectedAction(
    found(intent, datetime),
    text,
    now,
  );
  // "Today" at 09:59 is exactly the one minute of lateness allowed, while 09:58 is too late.
  // "Tomorrow" with today's date is dropped as well.
  expect(module.has_action).toBe(outcome !== 'dropped');
  // An unclear hour keeps the action but loses its time.
  expect(module.saved_messages_payload.datetime).toBe(outcome === 'kept' ? datetime : null);
  expect(needsTimeConfirmation).toBe(outcome === 'asks for the hour');
});
