import { type RefObject, useEffect } from 'react';
import { isMotionOff } from '@/appearance/perfStore';

const LOUD = 90;

/** Tells with every frame how loud the stream is, from 0 to 1, until the returned function is called. */
function followLoudness(stream: MediaStream, tell: (level: number) => void): () => void {
  const context = new AudioContext();
  const analyser = new AnalyserNode(context, { fftSize: 256, smoothingTimeConstant: 0.8 });
  const source = context.createMediaStreamSource(stream);
  source.connect(analyser);
  const bins = new Uint8Array(analyser.frequencyBinCount);
  let frame = requestAnimationFrame(read);
  function read() {
    frame = requestAnimationFrame(read);
    analyser.getByteFrequencyData(bins);
    tell(Math.min(1, bins.reduce((sum, bin) => sum + bin, 0) / bins.length / LOUD));
  }
  return () => {
    cancelAnimationFrame(frame);
    source.disconnect();
    analyser.disconnect();
    context.close().catch(() => undefined);
  };
}

/** Keeps the loudness of a voice in `--voice` of the element, so that nothing is rendered again for it. */
export function useAudioLevel(
  element: RefObject<HTMLElement | null>,
  stream: MediaStream | null,
  isEnabled: boolean,
  revision: number,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the stream stays the same when its voice arrives
  useEffect(() => {
    if (!isEnabled || !stream?.getAudioTracks().length || isMotionOff()) return;
    const show = (level: number) =>
      element.current?.style.setProperty('--voice', String(1 + 0.35 * level));
    try {
      const stop = followLoudness(stream, show);
      return () => {
        stop();
        show(0);
      };
    } catch {
      // The glow stands still, no more.
    }
  }, [element, stream, isEnabled, revision]);
}
