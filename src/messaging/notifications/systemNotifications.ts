import { isRecord } from '@/lib/isRecord';

/** Of this page, by conversation. */
const shown = new Map<number, Notification>();

/** Does nothing where people have not allowed it. */
export function showSystemNotification(title: string, body: string, dialogId: number): void {
  try {
    if (Notification.permission !== 'granted') return;
    // Under the same tag, a newer message of a conversation takes the place of the older one.
    shown.set(dialogId, new Notification(title, { body, tag: `osmire-dialog-${dialogId}` }));
  } catch {
    // Missing here, or left to the service worker, as on Android.
  }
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
