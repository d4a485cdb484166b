/*
 * Registers the device for push while an account is signed in inside the Android shell, and
 * unbinds it when the account changes or the component unmounts. A return to the page, a regained
 * connection and a token event all run the same register step again, so a failed attempt needs no
 * timer of its own.
 */
import { useEffect } from 'react';
import { onPageEvent } from '@/lib/pageEvents';
import {
  type NativePushState,
  nativePushAvailable,
  nativePushRequest,
  syncNativePush,
  unbindNativePush,
} from '@/page/android/nativePush';
import { useAuthStore } from '@/session/authStore';

function keepRegistered(): () => void {
  let hasStopped = false;

  async function register(): Promise<void> {
    if (document.visibilityState !== 'visible') return;
    try {
      const { asked } = await nativePushRequest<NativePushState>('state');
      // Looked at after the await: a state answer that arrives once the cleanup has run must not
      // start a new sync behind the unbind.
      if (!hasStopped) await syncNativePush(!asked);
    } catch {
      // Tried again whenever the person comes back.
    }
  }

  void register();
  window.addEventListener('online', register);
  const stopToken = onPageEvent('osmire:native-push-token', register);
  document.addEventListener('visibilitychange', register);
  return () => {
    hasStopped = true;
    window.removeEventListener('online', register);
    stopToken();
    document.removeEventListener('visibilitychange', register);
    void unbindNativePush();
  };
}

/** Keeps the Android shell delivering to the signed-in account. */
export function NativePushKeeper() {
  const userId = useAuthStore(({ user }) => user?.id);
  useEffect(() => {
    if (userId !== undefined && nativePushAvailable()) return keepRegistered();
  }, [userId]);
  return null;
}
