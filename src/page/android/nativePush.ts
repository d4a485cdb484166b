import { apiPost } from '@/api/client';
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';
import { sendPageEvent } from '@/lib/pageEvents';
import { currentUserId } from '@/session/authStore';
import { getDeviceId } from '@/session/device';
import { isSignedIn } from '@/session/session';
import { ShellBridge } from './shellBridge';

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

/** In English for people. */
class NativePushError extends CodedError<'SIGNED_OUT' | 'ACCOUNT_CHANGED'> {
  override readonly name = 'NativePushError';
}

const SERVER = '/api/notifications/mobile';

const bridge = new ShellBridge('OsmireNativePush', {
  missing: text('Update Android System WebView to enable native notifications.'),
  timedOut: text('Android notification setup timed out. Please try again.'),
});

interface Registration {
  /** False once push was switched off or another account has come. */
  isCurrent: () => boolean;
  result: Promise<NativePushState>;
}

let running: Registration | null = null;
/** What the server is being told; it may carry out a later request first. */
let registering: Promise<unknown> = Promise.resolve();
/** Rises whenever push is switched off or taken from an account. */
let detachments = 0;

export function nativePushAvailable(): boolean {
  return bridge.isAvailable();
}

export function nativePushRequest<Result = unknown>(
  action: string,
  fields: Record<string, unknown> = {},
): Promise<Result> {
  return bridge.request(action, fields);
}

/** Whoever shows the state of push reads it again. */
function announceState(): void {
  sendPageEvent('osmire:native-push-state');
}

async function register(
  userId: number,
  enable: boolean,
  isCurrent: () => boolean,
): Promise<NativePushState> {
  async function step<Result>(work: Promise<Result>): Promise<Result> {
    const result = await work;
    if (isCurrent()) return result;
    throw new NativePushError(
      text('Account changed during notification setup.'),
      'ACCOUNT_CHANGED',
    );
  }
  const state = await step(nativePushRequest<NativePushState>(enable ? 'enable' : 'state'));
  const { optedIn, permission, token, appInstanceId } = state;
  if (!optedIn || !permission || !token || !appInstanceId) return state;
  if (state.userId && state.userId !== String(userId)) await step(nativePushRequest('unbind'));
  const registered = apiPost(`${SERVER}/register`, {
    provider: 'fcm',
    platform: 'android',
    deviceLabel: 'Osmire Android Beta',
    token,
    appInstanceId,
    deviceId: getDeviceId(),
  });
  registering = registered.catch(() => undefined);
  await step(registered);
  const bound = await nativePushRequest<NativePushState>('bind', { userId: String(userId) });
  announceState();
  return bound;
}

/**
 * Tells the server where to reach this device, and the shell whose messages it gets. While one registration
 * runs, everybody who asks gets its outcome.
 */
export async function syncNativePush(enable = false): Promise<NativePushState> {
  if (running?.isCurrent()) return running.result;
  const userId = currentUserId();
  if (userId === null) {
    throw new NativePushError(text('Sign in before enabling notifications.'), 'SIGNED_OUT');
  }
  const startedIn = detachments;
  const isCurrent = () => detachments === startedIn && isSignedIn(userId);
  const registration: Registration = { isCurrent, result: register(userId, enable, isCurrent) };
  running = registration;
  try {
    return await registration.result;
  } finally {
    if (running === registration) running = null;
  }
}

export async function disableNativePush(): Promise<void> {
  if (!nativePushAvailable()) return;
  detachments += 1;
  // Side by side: a shell that does not answer must not leave the device registered at the server.
  await Promise.all([
    nativePushRequest('disable').finally(announceState),
    registering.then(() =>
      apiPost(`${SERVER}/unregister`, { provider: 'fcm', deviceId: getDeviceId() }),
    ),
  ]);
}

/** Takes the device from the account and leaves push switched on. Never fails. */
export async function unbindNativePush(): Promise<void> {
  detachments += 1;
  if (nativePushAvailable()) nativePushRequest('unbind').catch(() => undefined);
}
