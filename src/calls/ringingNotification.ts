import { translate } from '@/i18n/translate';
import { openNotification } from '@/messaging/notifications/systemNotifications';
import { isSeenElsewhere } from '@/messaging/notifications/visiblePages';
import { canNotify } from '@/preferences/chatPrefsStore';
import { useCallStore } from './callStore';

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
  const title = peer?.name || translate('Unknown');
  const data = { type: 'call', dialogId, callId } as const;
  const close = openNotification({ title, body, tag, data, requireInteraction: true });
  signal.addEventListener('abort', close);
}
