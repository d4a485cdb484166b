import { isRecord } from '@/lib/isRecord';

/** Of this page, by conversation. */
const shown = new Map<number, Notification>();

/** Null where people have not allowed it. */
export function openNotification(title: string, options: NotificationOptions): Notification | null {
  try {
    return Notification.permission === 'granted' ? new Notification(title, options) : null;
  } catch {
    // Missing here, or left to the service worker, as on Android.
    return null;
  }
}

export function showSystemNotification(title: string, body: string, dialogId: number): void {
  // Under the same tag, a newer message of a conversation takes the place of the older one.
  const notification = openNotification(title, { body, tag: `osmire-dialog-${dialogId}` });
  if (notification !== null) shown.set(dialogId, notification);
}

/** What was read, here or on another device, is no news any more. */
export async function withdrawNotifications(dialogId: number): Promise<void> {
  shown.get(dialogId)?.close();
  shown.delete(dialogId);
  if (!('serviceWorker' in navigator && 'Notification' in window)) return;
  if (Notification.permission !== 'granted') return;
  // Those that came by push while no page was open.
  const registration = await navigator.serviceWorker.getRegistration();
  for (const notification of (await registration?.getNotifications()) ?? []) {
    const { data } = notification;
    if (isRecord(data) && data.dialogId === dialogId && data.type !== 'call') notification.close();
  }
}
