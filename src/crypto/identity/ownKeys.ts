import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { isSignedIn, type Session } from '@/session/session';
import { useE2eeStore } from './e2eeStore';

/** The keys of an account for as long as it is signed in; null before they are in use. */
export function ownKeys(session: Session | null): OwnIdentity | null {
  const { privateKey, publicKeyB64 } = useE2eeStore.getState();
  const isReady = session?.ended.aborted === false && privateKey !== null && publicKeyB64 !== null;
  return isReady ? { privateKey, publicKeyB64 } : null;
}

function whileKeys(isWaiting: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    if (!isWaiting()) return resolve();
    const stop = useE2eeStore.subscribe(() => {
      if (isWaiting()) return;
      stop();
      resolve();
    });
  });
}

/** People write, and calls ring, as soon as the page is there: before this device has opened its keys. */
export const whenKeysAreOpen = (userId: number): Promise<void> =>
  whileKeys(() => {
    const { status, privateKey } = useE2eeStore.getState();
    return status === 'loading' && privateKey === null && isSignedIn(userId);
  });

/** Whether this device lacks them until its person has entered their recovery key. */
export function areKeysMissing(userId: number): boolean {
  const { status, privateKey } = useE2eeStore.getState();
  return status !== 'disabled' && privateKey === null && isSignedIn(userId);
}

/** For what can wait for that. */
export const whenKeysAreThere = (userId: number): Promise<void> =>
  whileKeys(() => areKeysMissing(userId));
