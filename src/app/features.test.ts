/*
 * Fills the stores, caches, outbox, sealed files and upload registry on behalf of one account,
 * leaves that account, and checks that its traces are gone. The same run is repeated for three
 * reasons of leaving. Only a refused session keeps the unsent message and the sealed file, since
 * the same person may sign in again and send it.
 */
import { expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { useCallStore } from '@/calls/callStore';
import { useRoomStore } from '@/calls/rooms/roomStore';
import type { CurrentUser } from '@/contract/users';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { getVoiceTranscript, setVoiceTranscript } from '@/media/voice/transcript/transcriptCache';
import { hasOutboxRecord, writeOutboxRecord } from '@/messaging/outbox/outboxRecords';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { uploadControllers } from '@/messaging/uploads/uploadRegistry';
import type { Leaving } from '@/session/accounts';
import { useAuthStore } from '@/session/authStore';
import { leaveAccount } from '@/session/leaveAccount';
import { sealedFileNames, writeSealedFile } from '@/storage/sealedFiles';

const mina = { id: 21, username: 'mina' } as CurrentUser;
const auth = () => useAuthStore.getState();

// The second value says whether the waiting outbox record must outlive the leaving; the sealed
// file is expected to share its fate.
test.each<[Leaving, { messageWaits: boolean }]>([
  ['signed-out', { messageWaits: false }],
  ['refused', { messageWaits: true }],
  ['replaced', { messageWaits: false }],
])('nothing of an account that is %s shows up under the next one', async (why, after) => {
  auth().setAuthenticated(mina);
  await writeOutboxRecord(mina.id, 'waiting', '{}');
  const file = { userId: mina.id, name: 'photo' };
  await writeSealedFile(file, {}, new Blob(['private']), new AbortController().signal);
  queryClient.setQueryData(['dialogs'], ['private']);
  setVoiceTranscript(5, 'private');
  useE2eeStore.getState().setPendingRecovery('PRIVATE');
  usePresenceStore.getState().setPresence(2, true);
  useCallStore.getState().patch({ status: 'active' });
  useRoomStore.getState().patch({ status: 'connected' });
  useRoomStore
    .getState()
    .setPresence(1, { active: true, participantCount: 1, participants: [], startedAt: null });
  // Stands for an upload in progress. It has to be aborted on leaving, or it would go on under an
  // account that is no longer there.
  const upload = new AbortController();
  uploadControllers.set('upload', upload);

  await leaveAccount(why);
  expect(upload.signal.aborted).toBe(true);
  expect(await hasOutboxRecord(mina.id, 'waiting')).toBe(after.messageWaits);
  // A waiting message may still need its attachment, so 'refused' expects ['photo'] and the two
  // other reasons expect an empty list.
  expect(await sealedFileNames(mina.id)).toEqual(after.messageWaits ? ['photo'] : []);
  expect(queryClient.getQueryData(['dialogs'])).toBeUndefined();
  expect(getVoiceTranscript(5)).toBeUndefined();
  expect(useE2eeStore.getState().pendingRecovery).toBeNull();
  expect(usePresenceStore.getState().online).toEqual({});
  expect(useCallStore.getState().status).toBe('idle');
  expect(useRoomStore.getState()).toMatchObject({ status: 'idle', presence: {} });
});
