import { onPageEvent } from '@/lib/pageEvents';
import { pausePlaying } from '@/media/player/onePlaying';

/** Some browsers never say that they have stopped. */
const STOP_PATIENCE_MS = 4000;
const ROUNDS_WITHOUT_DATA = 4;

interface StreamRecorderOptions {
  mimeType: string | undefined;
  audioBitsPerSecond: number;
  videoBitsPerSecond?: number;
  /** How often the recording so far is handed over. */
  sliceMs: number;
  /**
   * A phone call, another app or a fault has ended the recording. What there is until then can still be had from `stop`.
   */
  onInterrupted: (hasFailed: boolean) => void;
}

function createRecorder(stream: MediaStream, options: StreamRecorderOptions): MediaRecorder {
  const { mimeType, audioBitsPerSecond, videoBitsPerSecond } = options;
  const type = mimeType === undefined ? {} : { mimeType };
  try {
    return new MediaRecorder(stream, {
      ...type,
      audioBitsPerSecond,
      ...(videoBitsPerSecond && { videoBitsPerSecond }),
    });
  } catch {
    return new MediaRecorder(stream, type);
  }
}

/** Records a stream from the moment on in which it is made. */
export class StreamRecorder {
  private readonly recorder: MediaRecorder;
  private readonly chunks: Blob[] = [];
  private readonly startedAt: number;
  private restingSince: number | null = null;
  private restedMs = 0;
  /** Browsers say so with their first data, which takes a slow device longer than a second. */
  private hasBegun = false;
  private hasFailed = false;
  private readonly over = new AbortController();

  constructor(stream: MediaStream, options: StreamRecorderOptions) {
    const recorder = createRecorder(stream, options);
    this.recorder = recorder;
    const interrupt = () => {
      if (this.over.signal.aborted) return;
      this.over.abort();
      this.rest();
      options.onInterrupted(this.hasFailed);
    };
    recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) this.chunks.push(data);
    };
    recorder.onstart = () => {
      this.hasBegun = true;
    };
    recorder.onstop = interrupt;
    recorder.onerror = () => {
      this.hasFailed = true;
      // The last of the recording follows the error.
      setTimeout(interrupt);
    };
    // With only one of them left, the browser would go on with a still picture or without a sound.
    for (const track of stream.getTracks()) track.addEventListener('ended', interrupt);
    pausePlaying();
    try {
      recorder.start(options.sliceMs);
    } catch {
      recorder.start();
    }
    this.startedAt = performance.now();
    // A call of the app takes no microphone away: the recording would go on with it.
    onPageEvent('osmire:call-begins', interrupt, this.over.signal);
  }

  /** How long it is, without the pauses. */
  get seconds(): number {
    const now = this.restingSince ?? performance.now();
    return Math.max(0, (now - this.startedAt - this.restedMs) / 1000);
  }

  get isPaused(): boolean {
    return this.recorder.state === 'paused';
  }

  private rest(): void {
    this.restingSince ??= performance.now();
  }

  pause(): void {
    if (this.over.signal.aborted || this.recorder.state !== 'recording') return;
    this.recorder.pause();
    this.rest();
  }

  resume(): void {
    if (this.over.signal.aborted || !this.isPaused) return;
    pausePlaying();
    this.recorder.resume();
    this.restedMs += performance.now() - (this.restingSince ?? performance.now());
    this.restingSince = null;
  }

  /** Everything that was recorded. */
  async stop(): Promise<Blob> {
    const { recorder, chunks } = this;
    this.over.abort();
    this.rest();
    if (recorder.state !== 'inactive') {
      await new Promise<void>((resolve) => {
        recorder.onstop = () => resolve();
        const giveUp = (rounds: number) => {
          // A slow device may still be encoding: without its first data there would be no recording at all.
          if (chunks.length > 0 || rounds === 0) resolve();
          else setTimeout(giveUp, STOP_PATIENCE_MS, rounds - 1);
        };
        setTimeout(giveUp, STOP_PATIENCE_MS, ROUNDS_WITHOUT_DATA);
        const end = () => {
          try {
            recorder.stop();
          } catch {
            resolve();
          }
        };
        if (this.hasBegun) return end();
        // Stopped before, it would be empty, whatever was said.
        recorder.onstart = end;
        setTimeout(end, STOP_PATIENCE_MS);
      });
    }
    if (chunks.length === 0 && this.hasFailed) {
      throw new Error('Media recorder failed while stopping');
    }
    return new Blob(chunks, { type: recorder.mimeType || chunks[0]?.type || '' });
  }

  discard(): void {
    this.over.abort();
    this.recorder.ondataavailable = null;
    if (this.recorder.state !== 'inactive') this.recorder.stop();
  }
}
