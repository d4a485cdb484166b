/*
 * Turns the text of a push into the notification to show, and the data of a clicked notification
 * into an address. Fields arrive as unknown and are checked where they are used, with a default
 * for what is missing or of the wrong type. The data travels inside the notification, which is how
 * `clickTarget` can read it later.
 */
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';

type PushType = 'message' | 'private_message_wake' | 'call' | 'call_cancel';

interface PushData {
  type?: PushType;
  dialogId?: unknown;
  callId?: unknown;
  url?: unknown;
}

interface PushMessage {
  title?: unknown;
  body?: unknown;
  icon?: unknown;
  badge?: unknown;
  tag?: unknown;
  renotify?: unknown;
  requireInteraction?: unknown;
  vibrate?: unknown;
  data?: PushData;
}

/** What browsers know beyond the options of the DOM's own types. */
interface ShownNotification extends NotificationOptions {
  renotify: boolean;
  timestamp: number;
  vibrate?: number[];
}

/**
 * Milliseconds, vibration and pause in turn: three pulses of 400 with 200 between them.
 */
const RINGING = [400, 200, 400, 200, 400];

const textOr = (value: unknown, fallback: string) =>
  typeof value === 'string' && value !== '' ? value : fallback;

/**
 * Text that is not JSON becomes the body itself, so `Hello` is shown as it is. JSON that is no
 * object, such as `5`, gives an empty message and thus the defaults.
 */
export function parsePush(text: string | undefined): PushMessage {
  if (text === undefined) return {};
  try {
    const message: unknown = JSON.parse(text);
    if (!isRecord(message)) return {};
    // Data that is no object is dropped, so that later code can read its fields without checking
    // again.
    return isRecord(message.data) ? message : { ...message, data: undefined };
  } catch {
    return { title: 'Osmire', body: text };
  }
}

/** The tag of the notification that rings for a call. */
export function callTag(data: PushData | undefined): string {
  // The same call always gives the same tag, such as `call-a1`, by which its notification can be
  // found or replaced.
  return `call-${data?.callId}`;
}

/** Somebody who looks at the app sees the message there. */
export function isShownByApp(message: PushMessage): boolean {
  const type = message.data?.type;
  return type === 'message' || type === 'private_message_wake';
}

export function notificationFor(
  message: PushMessage,
  now: number,
): { title: string; options: ShownNotification } {
  // The default applies to undefined alone, and a click then opens the root of the app.
  const { data = { url: '/' }, vibrate } = message;
  const isCall = data.type === 'call';
  return {
    title: textOr(message.title, 'Osmire'),
    options: {
      body: textOr(message.body, ''),
      icon: textOr(message.icon, '/icon-192.png'),
      badge: textOr(message.badge, '/favicon-32.png'),
      tag: textOr(message.tag, 'osmire-message'),
      renotify: message.renotify === true,
      timestamp: now,
      data,
      silent: false,
      requireInteraction: isCall || message.requireInteraction === true,
      vibrate: Array.isArray(vibrate) ? vibrate : isCall ? RINGING : undefined,
    },
  };
}

function addressWithin(origin: string, url: unknown): string {
  try {
    // Relative addresses are resolved against the app's origin. `/chat/7?x=1` comes back
    // unchanged, while an address of another origin falls through to `/chat`.
    const address = new URL(String(url), origin);
    if (address.origin === origin) return address.pathname + address.search + address.hash;
  } catch {
    // Not an address at all.
  }
  return '/chat';
}

/** What a click opens: always an address of the app, whatever the push says. */
export function clickTarget(data: unknown, origin: string): string {
  const { type, dialogId, callId, url }: PushData = isRecord(data) ? data : {};
  // A valid dialog goes before any `url`. For a call with dialog 7 and the id `a b`, the result is
  // `/chat/7?incomingCall=a%20b`; without a string as call id, the plain chat opens.
  if (isPositiveId(dialogId)) {
    const isCall = type === 'call' && typeof callId === 'string';
    return `/chat/${dialogId}${isCall ? `?incomingCall=${encodeURIComponent(callId)}` : ''}`;
  }
  return url ? addressWithin(origin, url) : '/chat';
}
