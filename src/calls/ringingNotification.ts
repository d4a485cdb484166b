import { translate } from '@/i18n/translate';
import { isSeenElsewhere } from '@/messaging/notifications/visiblePages';
import { canNotify } from '@/preferences/chatPrefsStore';
import { useCallStore } from './callStore';

function show(title: string, options: NotificationOptions, signal: AbortSignal): void {
  try {
    if (Notification.permission !== 'granted') return;
    const notification = new Notification(title, options);
    notification.onclick = () => window.focus();
    signal.addEventListener('abort', () => notification.close());
  } catch {
    // Missing here, or left to the service worker, as on Android.
  }
}

/**
 * Tells of the call that rings to whoever looks at something else, until the signal: tones alone are missed where the
 * sound is off.
 */
export async function notifyOfRinging(signal: AbortSignal): Promise<void> {
  const { callId, callType, dialogId, peer } = useCallStore.getState();
  if (document.visibilityState === 'visible' || dialogId === null || !canNotify(dialogId)) return;
  if ((await isSeenElsewhere()) || signal.aborted) return;
  const body =
    callType === 'video' ? translate('Incoming video call') : translate('Incoming audio call');
  // As the service worker calls the one of a push: they replace each other.
  const tag = `call-${callId}`;
  show(peer?.name || translate('Unknown'), { body, tag, requireInteraction: true }, signal);
}
