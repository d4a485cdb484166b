/*
 * Makes an edited video by playing it into a canvas and recording that canvas, so an export takes
 * about as long as the kept part. The checks for a canvas and an encoder come first, before
 * anything needs cleaning up. Then the video is loaded, moved to the start of the trim and joined
 * with its sound, and `recordCanvas` draws and records until it hands back the chunks. Whatever
 * happens, the `finally` block lets go of the video, tracks, audio and address.
 */
import { text } from '@/i18n/text';
import { nameWithoutEnding } from '@/lib/nameWithoutEnding';
import {
  type MediaEdits,
  type MediaInfo,
  mediaOutputSize,
  type VideoQuality,
} from '@/media/editor/mediaEdits';
import { PrepareError } from '@/media/editor/prepareError';
import { renderEditedFrame } from '@/media/editor/renderEditedFrame';
import { recordCanvas } from './recordCanvas';
import { SOUND_BITRATE, videoBitrateForSide } from './videoBitrate';

const FRAMES_PER_SECOND = 30;
/**
 * In milliseconds, for each wait separately.
 */
const PATIENCE = 10_000;

/**
 * In order of preference, as the first supported one wins. The last two leave the codecs to the
 * browser.
 */
const recordingTypes = [
  'video/mp4;codecs=avc1.42E01E,mp4a.40.2',
  'video/webm;codecs=vp9,opus',
  'video/webm;codecs=vp8,opus',
  'video/mp4',
  'video/webm',
];

/**
 * Has to be true before `exportVideoInBrowser` is called, which uses both without asking.
 */
export const canExportVideoInBrowser = () =>
  'MediaRecorder' in globalThis && 'captureStream' in HTMLCanvasElement.prototype;

/** Waits for an event that a video sends after `begin`. */
async function waitFor(
  video: HTMLVideoElement,
  event: 'loadeddata' | 'seeked',
  begin: () => void,
  tooLate: string,
): Promise<void> {
  // Aborting this removes both listeners and stops the timer, whichever of them settled the
  // promise.
  const over = new AbortController();
  const { signal } = over;
  try {
    await new Promise<void>((resolve, reject) => {
      const unreadable = text('This video format cannot be edited in this browser.');
      video.addEventListener(event, () => resolve(), { signal });
      video.addEventListener('error', () => reject(new PrepareError(unreadable, 'UNREADABLE')), {
        signal,
      });
      const timer = setTimeout(() => reject(new PrepareError(tooLate, 'TIMED_OUT')), PATIENCE);
      signal.addEventListener('abort', () => clearTimeout(timer));
      // Comes last, so the event cannot slip by before somebody listens.
      begin();
    });
  } finally {
    over.abort();
  }
}

/** The sound goes into the recording and is not heard. */
function addSound(video: HTMLVideoElement, stream: MediaStream): AudioContext {
  const graph = new AudioContext();
  const recorded = graph.createMediaStreamDestination();
  // From here on the sound flows into the graph, and as nothing leads to its speakers, it stays
  // unheard.
  graph.createMediaElementSource(video).connect(recorded);
  for (const track of recorded.stream.getAudioTracks()) stream.addTrack(track);
  graph.resume().catch(() => undefined);
  // A muted element would pass on silence. This must follow the rerouting, or the sound could be
  // heard.
  video.muted = false;
  return graph;
}

/** Encoders take pictures with even sides alone. */
const even = (side: number) => Math.max(2, side - (side % 2));

/** Plays the video into a canvas and records that, for as long as the kept part lasts. */
export async function exportVideoInBrowser(
  file: File,
  info: MediaInfo,
  edits: MediaEdits,
  quality: VideoQuality,
  signal: AbortSignal,
  onProgress: (fraction: number) => void,
): Promise<File> {
  const size = mediaOutputSize(info, edits, quality);
  const canvas = document.createElement('canvas');
  // Rounds down, so 405 becomes 404, but never below 2.
  canvas.width = even(size.width);
  canvas.height = even(size.height);
  const context = canvas.getContext('2d');
  if (context === null) {
    throw new PrepareError(text('Video tools are unavailable.'), 'UNSUPPORTED');
  }
  const mimeType = recordingTypes.find((type) => MediaRecorder.isTypeSupported(type));
  if (mimeType === undefined) {
    throw new PrepareError(
      text('No supported video encoder is available. Send the original.'),
      'UNSUPPORTED',
    );
  }

  const url = URL.createObjectURL(file);
  const video = document.createElement('video');
  Object.assign(video, { playsInline: true, preload: 'auto', muted: true });
  let stream: MediaStream | null = null;
  let sound: AudioContext | null = null;
  try {
    await waitFor(
      video,
      'loadeddata',
      () => {
        video.src = url;
      },
      text('Video preview timed out. Try sending the original.'),
    );
    // `waitFor` does not watch `signal`, so a cancellation takes effect after the wait.
    signal.throwIfAborted();
    // A freshly loaded video already stands at 0, so no seek is needed.
    if (edits.trimStart > 0) {
      await waitFor(
        video,
        'seeked',
        () => {
          video.currentTime = edits.trimStart;
        },
        text('Could not seek this video.'),
      );
      signal.throwIfAborted();
    }
    stream = canvas.captureStream(FRAMES_PER_SECOND);
    // Before the recorder is made, since tracks must not join during a recording.
    if (!edits.muted) sound = addSound(video, stream);
    const recorder = new MediaRecorder(stream, {
      mimeType,
      videoBitsPerSecond: videoBitrateForSide(Math.min(canvas.width, canvas.height)),
      audioBitsPerSecond: SOUND_BITRATE,
    });
    const chunks = await recordCanvas({
      recorder,
      video,
      info,
      edits,
      draw: () => renderEditedFrame(context, video, info, edits),
      signal,
      onProgress,
    });
    // The file gets the plain type without codecs, which also gives the ending: 'film.mov'
    // recorded as WebM becomes 'film-edited.webm'.
    const type = mimeType.startsWith('video/mp4') ? 'video/mp4' : 'video/webm';
    const name = `${nameWithoutEnding(file.name)}-edited.${type.slice('video/'.length)}`;
    return new File(chunks, name, { type });
  } finally {
    video.pause();
    // Together with `load`, this makes the element drop the file before its address is revoked.
    video.removeAttribute('src');
    video.load();
    for (const track of stream?.getTracks() ?? []) track.stop();
    sound?.close().catch(() => undefined);
    URL.revokeObjectURL(url);
  }
}
