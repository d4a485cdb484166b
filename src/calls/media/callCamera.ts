export type CameraFacing = 'user' | 'environment';

const picture = {
  width: { ideal: 1280, max: 1920 },
  height: { ideal: 720, max: 1080 },
};

/** For a call that begins with a picture, and for one that gets it later. */
export const firstCamera: MediaTrackConstraints = {
  ...picture,
  facingMode: 'user',
  frameRate: { ideal: 30, max: 30 },
};

export async function openCamera(video: MediaTrackConstraints): Promise<MediaStreamTrack | null> {
  const stream = await navigator.mediaDevices.getUserMedia({ video, audio: false });
  return stream.getVideoTracks()[0] ?? null;
}

const openFacing = (facing: CameraFacing) =>
  openCamera({ ...picture, facingMode: { ideal: facing }, frameRate: { ideal: 30 } });

/**
 * The camera on the other side. Many phones run only one at a time: there, `current` is stopped for it, and comes
 * back as a new track when the other one does not open. Null when no camera opens any more.
 */
export async function changeCamera(
  current: MediaStreamTrack | null,
  from: CameraFacing,
): Promise<{ track: MediaStreamTrack; facing: CameraFacing } | null> {
  const to = from === 'user' ? 'environment' : 'user';
  const attempts: CameraFacing[] = [to, to, from];
  for (const [i, facing] of attempts.entries()) {
    if (i === 1) current?.stop();
    const track = await openFacing(facing).catch(() => null);
    if (track !== null) return { track, facing };
  }
  return null;
}
