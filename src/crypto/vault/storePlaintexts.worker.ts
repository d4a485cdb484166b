import { type DecryptedText, storePlaintexts } from './plaintextRows';

addEventListener('message', async ({ data }: MessageEvent<DecryptedText[]>) => {
  // Without an answer the page tries itself, and hears what is wrong.
  postMessage(await storePlaintexts(data).catch(() => null));
});
