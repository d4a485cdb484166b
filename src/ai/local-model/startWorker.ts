/** Whatever imports this file brings the model's runtime, of 10 MB, into the build. */
export const startWorker = (): Worker =>
  new Worker(new URL('./worker/localAi.worker.ts', import.meta.url), {
    type: 'module',
    name: 'osmire-ai',
  });
