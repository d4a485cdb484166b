import type { CallType } from '@/calls/callStore';
import { buildMicrophoneConstraints } from '@/calls/media/callAudio';
import { firstCamera } from '@/calls/media/callCamera';
import { startNativeCallSession } from '@/calls/media/nativeCallSession';
import { isInAndroidShell } from '@/page/android/shellBridge';
import { type LiveCall, stopTracks } from './liveCall';

/** Opens microphone and camera. In the Android app its shell has to hold the microphone first. */
export async function acquireCallMedia(call: LiveCall, type: CallType): Promise<MediaStream> {
  if (isInAndroidShell()) {
    call.nativeSession = `direct-${crypto.randomUUID()}`;
    await startNativeCallSession(call.nativeSession);
    call.requireLive();
  }
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: buildMicrophoneConstraints(),
    video: type === 'video' && firstCamera,
  });
  if (call.isOver) stopTracks(stream);
  call.requireLive();
  return stream;
}
