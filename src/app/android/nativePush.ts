import { text } from '@/i18n/text';

export interface NativePushState {
  /** Push is on for this device. */
  enabled: boolean;
  /** The person was asked for permission before. */
  asked: boolean;
  optedIn: boolean;
  permission: boolean;
  token?: string;
  appInstanceId?: string;
  /** The account that the shell delivers to; absent when it is bound to none. */
  userId?: string;
}

export class NativePushError extends Error {
  override readonly name = 'NativePushError';

  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

/** The Android shell offers push through an object on the page; no browser has it. */
export function nativePushAvailable(): boolean {
  return 'OsmireNativePush' in globalThis;
}

export async function nativePushRequest<T = unknown>(
  _action: string,
  _fields: Record<string, unknown> = {},
): Promise<T> {
  throw new NativePushError(
    'NATIVE_PUSH_MISSING',
    text('Update Android System WebView to enable native notifications.'),
  );
}

export function syncNativePush(_enable = false): Promise<NativePushState> {
  return nativePushRequest<NativePushState>('state');
}

export async function disableNativePush(): Promise<void> {
  if (nativePushAvailable()) await nativePushRequest('disable');
}

export async function unbindNativePush(): Promise<void> {
  if (nativePushAvailable()) await nativePushRequest('unbind').catch(() => undefined);
}
