/** Has a worker that was made for it do one thing. The worker ends with its answer, or at once when `signal` aborts. */
export function askWorker<Answer>(
  worker: Worker,
  request: unknown,
  signal?: AbortSignal,
): Promise<Answer> {
  return new Promise<Answer>((resolve, reject) => {
    const end = () => {
      worker.terminate();
      signal?.removeEventListener('abort', abort);
    };
    const abort = () => {
      end();
      reject(signal?.reason);
    };
    if (signal?.aborted) return abort();
    signal?.addEventListener('abort', abort);
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      end();
      resolve(data);
    };
    worker.onerror = (event) => {
      // Whoever asked hears of it; the page itself has not failed.
      event.preventDefault();
      end();
      // Without a message its script did not come. People read this.
      const reason = event.message && `The worker failed: ${event.message}`;
      reject(new Error(reason || 'Check your connection and try again.'));
    };
    worker.postMessage(request);
  });
}
