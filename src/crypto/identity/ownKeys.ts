import type { OwnIdentity } from '@/crypto/direct/handshake';
import type { Session } from '@/session/session';
import { useE2eeStore } from './e2eeStore';

/** The keys of an account for as long as it is signed in; null before they are in use. */
export function ownKeys(session: Session | null): OwnIdentity | null {
  const { privateKey, publicKeyB64 } = useE2eeStore.getState();
  const isReady = session?.ended.aborted === false && privateKey !== null && publicKeyB64 !== null;
  return isReady ? { privateKey, publicKeyB64 } : null;
}
