import { text } from '@/i18n/text';
import { ShellBridge, ShellBridgeError } from '@/page/android/shellBridge';

const bridge = new ShellBridge('OsmireNativeCall', {
  missing: text('Update Osmire Beta and Android System WebView to enable background calls.'),
  timedOut: text('Android call setup timed out. Return to Osmire and try again.'),
});

/** Holds the microphone for a call or a room while the Android app is in the background. */
export async function startNativeCallSession(session: string, microphone = true): Promise<void> {
  try {
    await bridge.request('start', { session, microphone });
  } catch (error) {
    // The shell may still come to it when nobody waits any more.
    const isLate = error instanceof ShellBridgeError && error.code === 'TIMED_OUT';
    if (isLate) stopNativeCallSession(session);
    throw error;
  }
}

export function stopNativeCallSession(session: string): void {
  bridge.request('stop', { session, microphone: true }).catch(() => undefined);
}
