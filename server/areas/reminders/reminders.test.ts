/*
 * Checks the promises that reminders make to clients which retry, share a dialog or use several
 * devices. Each test starts in a fresh world and talks to the real routes through two helpers, one
 * that creates a valid reminder and one that changes it. Several checks keep all but one field
 * correct, so that the status shows which rule refused the request.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiGet, apiPatch, apiPost } from '@/api/client';
import type { CreateReminderRequest, ReminderRecord } from '@/contract/reminders';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

const HOUR = 3_600_000;
const inHours = (hours: number) => new Date(Date.now() + hours * HOUR).toISOString();
/**
 * Short texts are enough: the server looks at the version and at the fields being text, and does
 * not open the title.
 */
const sealedTitle = { v: 1, publicKey: 'k', content: 'c', iv: 'i', hmac: 'h', pqEnvelope: 'e' };

/**
 * The defaults make a valid reminder without a source, due in one hour. The given fields are
 * spread last and so win, and each call has a new operation id unless the test passes one.
 */
async function create(fields: Partial<CreateReminderRequest> = {}): Promise<ReminderRecord> {
  const { reminder } = await apiPost<{ reminder: ReminderRecord }>('/api/reminders', {
    dialogId: null,
    messageId: null,
    dueAt: inHours(1),
    timezone: 'Asia/Tehran',
    priority: 'normal',
    operationId: crypto.randomUUID(),
    sealedTitle,
    e2eeConsent: true,
    reuseSource: false,
    ...fields,
  });
  return reminder;
}

const change = (id: ReminderRecord['id'], fields: object) =>
  apiPatch<{ reminder: ReminderRecord }>(`/api/reminders/${id}`, fields);

beforeEach(enterFreshWorld);

test('a repeated creation gives the first reminder, also when its time has passed', async () => {
  await registerTestAccount();
  const operationId = crypto.randomUUID();
  const dueAt = inHours(1);
  // Created first but due last, so the order of the list at the end can only come from the due
  // time.
  const later = await create({ dueAt: inHours(5) });
  const first = await create({ operationId, dueAt });
  expect(first).toMatchObject({ status: 'pending', version: 1, due_at: dueAt });
  expect(first.sealed_title).toEqual(sealedTitle);
  // The due time of one hour is now past. The repetition still succeeds because it is recognised
  // before the time is checked; the same time under a new operation id is refused.
  await controlServer({ moveClock: 2 * HOUR });
  expect(await create({ operationId, dueAt })).toEqual(first);
  await expect(create({ dueAt })).rejects.toMatchObject({ status: 400 });
  await expect(create({ dueAt: 'tomorrow' })).rejects.toMatchObject({ status: 400 });
  const { reminders } = await apiGet<{ reminders: ReminderRecord[] }>('/api/reminders');
  expect(reminders).toEqual([first, later]);
});

test('a message has one open reminder, which only its owner sees', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestDialog(ali.id, bea.id);
  const [messageId = 0] = await addTestMessages(dialogId, ali.id, ['Thursday at nine']);
  const source = { dialogId, messageId, reuseSource: true };
  const first = await create(source);
  // The operation id and the due time are new, yet the open reminder of this message comes back
  // unchanged.
  expect(await create({ ...source, dueAt: inHours(9) })).toEqual(first);
  await change(first.id, { status: 'completed', version: 1 });
  // A completed reminder is no longer open, so the same source now gives a second one.
  expect((await create(source)).id).not.toBe(first.id);

  const path = `/api/reminders/sources/${dialogId}`;
  expect((await apiGet<{ reminders: object[] }>(path)).reminders).toHaveLength(2);
  await controlServer({ actAs: ali.id });
  // The other member may ask about this dialog, but finds none of the reminders that are not their
  // own.
  expect(await apiGet(path)).toEqual({ reminders: [] });
  // Version 2 is the current one, so the refusal comes from ownership and not from a version
  // conflict.
  const theft = change(first.id, { status: 'pending', version: 2 });
  await expect(theft).rejects.toMatchObject({ status: 404 });
  await registerTestAccount();
  await expect(create(source)).rejects.toMatchObject({ status: 404 });
});

test('two devices never overwrite each other’s change', async () => {
  await registerTestAccount();
  const { id } = await create();
  const dueAt = inHours(3);
  const { reminder } = await change(id, { status: 'postponed', version: 1, dueAt });
  expect(reminder).toMatchObject({ status: 'postponed', version: 2, due_at: dueAt });
  // Version 1 was right until the postponement made it 2.
  await expect(change(id, { status: 'cancelled', version: 1 })).rejects.toMatchObject({
    status: 409,
  });
  // Here the version is right and the time is not. The refused change must leave the version at 2,
  // from which the last one goes to 3.
  const past = { status: 'postponed', version: 2, dueAt: inHours(-1) };
  await expect(change(id, past)).rejects.toMatchObject({ status: 400 });
  // No due time is sent, so the postponed one has to stay.
  expect(await change(id, { status: 'completed', version: 2 })).toMatchObject({
    reminder: { due_at: dueAt, version: 3 },
  });
});
