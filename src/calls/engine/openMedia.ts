import type { CallType } from '@/calls/callStore';
import { buildMicrophoneConstraints } from '@/calls/media/callAudio';
import { firstCamera } from '@/calls/media/callCamera';
import { describeMediaError } from '@/calls/media/describeMediaError';
import { startNativeCallSession } from '@/calls/media/nativeCallSession';
import { text } from '@/i18n/text';
import { isInAndroidShell } from '@/page/android/shellBridge';
import { toast } from '@/ui/overlays/toast';
import { type LiveCall, stopTracks } from './liveCall';

/**
 * Opens microphone and camera. Where no camera opens, the call goes on without: whoever accepts would seem to decline
 * otherwise. In the Android app its shell has to hold the microphone first.
 */
export async function acquireCallMedia(call: LiveCall, type: CallType): Promise<MediaStream> {
  if (isInAndroidShell()) {
    call.nativeSession = `direct-${crypto.randomUUID()}`;
    await startNativeCallSession(call.nativeSession);
    call.requireLive();
  }
  const { mediaDevices } = navigator;
  const audio = buildMicrophoneConstraints();
  let noCamera: unknown = null;
  const stream = await mediaDevices
    .getUserMedia({ audio, video: type === 'video' && firstCamera })
    .catch((error) => {
      if (type === 'audio' || call.isOver) throw error;
      noCamera = error;
      return mediaDevices.getUserMedia({ audio });
    });
  if (call.isOver) stopTracks(stream);
  call.requireLive();
  if (noCamera !== null) toast.error(text('Camera unavailable'), describeMediaError(noCamera));
  return stream;
}
