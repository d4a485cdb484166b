import type { CallType } from '@/calls/callStore';
import { buildMicrophoneConstraints } from '@/calls/media/callAudio';
import { firstCamera } from '@/calls/media/callCamera';
import { describeMediaError } from '@/calls/media/describeMediaError';
import { startNativeCallSession } from '@/calls/media/nativeCallSession';
import { text } from '@/i18n/text';
import { isInAndroidShell } from '@/page/android/shellBridge';
import { toast } from '@/ui/overlays/toast';
import { type LiveCall, stopTracks } from './liveCall';

/** Whether the microphone opens without another question. */
async function mayListen(): Promise<boolean> {
  const name = 'microphone' as PermissionName;
  const permission = await navigator.permissions?.query({ name }).catch(() => null);
  return permission?.state === 'granted';
}

/** A camera that is missing, in use or refused costs nobody the call: they are heard, and see the other. */
async function openDevices(call: LiveCall, type: CallType): Promise<MediaStream> {
  const audio = buildMicrophoneConstraints();
  const { mediaDevices } = navigator;
  if (type === 'audio') return mediaDevices.getUserMedia({ audio, video: false });
  try {
    return await mediaDevices.getUserMedia({ audio, video: firstCamera });
  } catch (error) {
    const isRefused = error instanceof DOMException && error.name === 'NotAllowedError';
    if (isRefused && !(await mayListen())) throw error;
    call.requireLive();
    const voice = await mediaDevices.getUserMedia({ audio, video: false });
    if (!call.isOver) toast.error(text('Camera unavailable'), describeMediaError(error));
    return voice;
  }
}

/** Opens microphone and camera. In the Android app its shell has to hold the microphone first. */
export async function acquireCallMedia(call: LiveCall, type: CallType): Promise<MediaStream> {
  if (isInAndroidShell()) {
    call.nativeSession = `direct-${crypto.randomUUID()}`;
    await startNativeCallSession(call.nativeSession);
    call.requireLive();
  }
  const stream = await openDevices(call, type);
  if (call.isOver) stopTracks(stream);
  call.requireLive();
  return stream;
}
