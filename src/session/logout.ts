import { disconnectSocket, setSocketToken } from '@/api/sharedSocket';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { settledWithin } from '@/lib/settledWithin';
import { clearOutbox } from '@/messaging/outbox/outbox';
import { cancelAllUploads } from '@/messaging/uploads/uploadRegistry';
import { clearPersistedCaches } from '@/storage/persistedCaches';
import { currentUserId, useAuthStore } from './authStore';
import { finishSignOut } from './finishSignOut';
import { markSignOut, setLeaving } from './sessionExchange';

const PUSH_PATIENCE = 3_000;
/** A store that another page blocks must not keep anybody signed in. */
const STORAGE_PATIENCE = 5_000;

async function switchOffPush(): Promise<void> {
  const { disableNativePush } = await import('@/page/android/nativePush');
  await disableNativePush();
}

/** Signs out and empties the device of the account, whether or not the server can be reached. */
export async function logout(): Promise<void> {
  markSignOut();
  setLeaving(true);
  await settledWithin(PUSH_PATIENCE, switchOffPush());
  const userId = currentUserId();
  // Work that began before drops its results from here on.
  useAuthStore.getState().invalidateSession();
  setSocketToken(null);
  disconnectSocket();
  const outboxCleared = userId === null ? Promise.resolve() : clearOutbox(userId);
  cancelAllUploads();
  await finishSignOut();
  await settledWithin(STORAGE_PATIENCE, outboxCleared);
  useE2eeStore.getState().clear();
  await settledWithin(STORAGE_PATIENCE, clearPersistedCaches());
  useAuthStore.getState().setUnauthenticated();
  setLeaving(false);
}
