const SAMPLES = 512;
const INTERVAL_MS = 80;
/** Speech stays far below the loudest that there could be. */
const GAIN = 5;

/** Tells again and again how loud it is, from 0 to 1, until `signal` ends. */
export function followLevel(
  stream: MediaStream,
  signal: AbortSignal,
  onLevel: (level: number) => void,
): void {
  const context = new AudioContext();
  const analyser = new AnalyserNode(context, { fftSize: SAMPLES });
  context.createMediaStreamSource(stream).connect(analyser);
  // Closed before it is awake, it refuses.
  context.resume().catch(() => undefined);

  const samples = new Uint8Array(SAMPLES / 2);
  let last = 0;
  let frame = requestAnimationFrame(read);
  function read(now: number) {
    frame = requestAnimationFrame(read);
    if (now - last < INTERVAL_MS) return;
    last = now;
    analyser.getByteTimeDomainData(samples);
    const sum = samples.reduce((total, sample) => total + ((sample - 128) / 128) ** 2, 0);
    onLevel(Math.min(1, GAIN * Math.sqrt(sum / samples.length)));
  }
  signal.addEventListener('abort', () => {
    cancelAnimationFrame(frame);
    void context.close();
  });
}
