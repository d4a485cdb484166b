import { isRecord } from '@/lib/isRecord';
import { markNumberRuns } from '@/lib/numberRuns';
import { safeStorage } from '@/lib/storage';
import { pushRoute } from '@/page/backNavigation';
import { uncoverPage } from '@/page/pageCover';
import { currentSession } from '@/session/session';
import { useMessageBannerStore } from './messageBannerStore';

const SWITCHED_OFF = 'osmire.notifications.off';

/** Where a press leads: `sw/notifications.ts` reads it, too, of what the service worker shows. */
type NotificationTarget =
  | { type: 'message' | 'call'; dialogId: number; callId?: string | null }
  | { type: 'reminder'; url: string };

interface SystemNotification {
  title: string;
  body: string;
  /** A newer one takes the place of that with the same tag. */
  tag: string;
  /** Without it, the one that takes another's place comes without a sound, and nobody looks. */
  renotify?: boolean;
  data: NotificationTarget;
  requireInteraction?: boolean;
}

/** How to take back what this page has shown, by conversation. */
const shown = new Map<number, () => void>();

/** How often each conversation was read, here or on another device. */
const readings = new Map<number, number>();

/** Gives a function that tells whether the conversation has been read since. */
export function watchReading(dialogId: number): () => boolean {
  const before = readings.get(dialogId);
  return () => readings.get(dialogId) !== before;
}

/** For this device alone; what the browser allows is another matter. */
export function switchNotifications(on: boolean): void {
  if (on) safeStorage.remove(SWITCHED_OFF);
  else safeStorage.set(SWITCHED_OFF, 'true');
}

export function areNotificationsOn(): boolean {
  return (
    'Notification' in window &&
    Notification.permission === 'granted' &&
    safeStorage.get(SWITCHED_OFF) === null
  );
}

async function closeShownByWorker(
  registration: ServiceWorkerRegistration | undefined,
  isMeant: (notification: Notification) => boolean,
): Promise<void> {
  const notifications = (await registration?.getNotifications()) ?? [];
  for (const notification of notifications.filter(isMeant)) notification.close();
}

/** Phones leave it to the service worker. */
function showByWorker(title: string, options: NotificationOptions): () => void {
  const showing = navigator.serviceWorker?.getRegistration().then(async (registration) => {
    await registration?.showNotification(title, options);
    return registration;
  });
  showing?.catch(() => undefined);
  return () => {
    showing
      ?.then((registration) => closeShownByWorker(registration, ({ tag }) => tag === options.tag))
      .catch(() => undefined);
  };
}

/** In this page, which rings already when it tells of a call. */
function openTarget(target: NotificationTarget): void {
  uncoverPage();
  const address = target.type === 'reminder' ? target.url : `/chat/${target.dialogId}`;
  if (address !== location.pathname + location.search) pushRoute(address);
}

/** Shows nothing where people do not want it. Gives how to take it back. */
export function openNotification({ title, ...options }: SystemNotification): () => void {
  if (!areNotificationsOn()) return () => undefined;
  const shownTitle = markNumberRuns(title);
  options.body = markNumberRuns(options.body);
  try {
    const notification = new Notification(shownTitle, options);
    const session = currentSession();
    notification.onclick = () => {
      notification.close();
      window.focus();
      if (currentSession() === session) openTarget(options.data);
    };
    return () => notification.close();
  } catch {
    return showByWorker(shownTitle, options);
  }
}

export function showSystemNotification(title: string, body: string, dialogId: number): void {
  const tag = `osmire-dialog-${dialogId}`;
  const data = { type: 'message', dialogId } as const;
  shown.set(dialogId, openNotification({ title, body, tag, renotify: true, data }));
}

/** What was read, here or on another device, is no news any more. */
export async function withdrawNotifications(dialogId: number): Promise<void> {
  readings.set(dialogId, (readings.get(dialogId) ?? 0) + 1);
  const { current, dismiss } = useMessageBannerStore.getState();
  if (current?.dialogId === dialogId) dismiss();
  shown.get(dialogId)?.();
  shown.delete(dialogId);
  if (!('serviceWorker' in navigator && 'Notification' in window)) return;
  if (Notification.permission !== 'granted') return;
  // Those that came by push while no page was open.
  await closeShownByWorker(
    await navigator.serviceWorker.getRegistration(),
    ({ data }) => isRecord(data) && data.dialogId === dialogId && data.type !== 'call',
  );
}
