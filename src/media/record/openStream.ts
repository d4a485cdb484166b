const refusals = ['NotAllowedError', 'NotFoundError'];

/**
 * Opens camera and microphone as the first of these wishes says; when the device cannot fulfil it, as the next one says.
 * The end of `signal` closes them, even when they open only after it.
 */
export async function openStream(
  [wish, ...simpler]: readonly MediaStreamConstraints[],
  signal: AbortSignal,
): Promise<MediaStream> {
  let stream: MediaStream;
  try {
    stream = await navigator.mediaDevices.getUserMedia(wish);
  } catch (error) {
    const isRefused = error instanceof Error && refusals.includes(error.name);
    if (simpler.length === 0 || isRefused || signal.aborted) throw error;
    return openStream(simpler, signal);
  }
  const close = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  if (signal.aborted) {
    close();
    throw new DOMException('Recording request was cancelled', 'AbortError');
  }
  signal.addEventListener('abort', close);
  return stream;
}
