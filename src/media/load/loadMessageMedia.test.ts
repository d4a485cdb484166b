/*
 * Tests the media loader and its hook with a photo that Ada uploads and Bea loads. The request log
 * tells how often the file was downloaded, and the encrypted cache whether the device kept it.
 * Several tests hold back the server's answer or replace the clock, to act at a chosen moment of a
 * load. Mocks, timers, loader and devices are cleared after each test, so that no file or key
 * reaches the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { ChatMessage } from '@/contract/messages';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { sendPageEvent } from '@/lib/pageEvents';
import { getMessages } from '@/messaging/api/messages';
import { readEncryptedMediaCache } from '@/messaging/store/mediaCache';
import { uploadAttachment } from '@/messaging/uploads/uploadAttachment';
import { createChannel, createDirect, createGroup } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { holdRequests, requestLog } from '@/testing/network';
import { actAs, type Person } from '@/testing/people';
import { forgetMessageMedia, loadMessageMedia, purgeMediaLoader } from './loadMessageMedia';
import { useMessageMedia } from './useMessageMedia';

const png = new Uint8Array(
  await (
    await fetch(
      'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    )
  ).arrayBuffer(),
);

let ada: Person;
let bea: Person;

beforeEach(async () => {
  [ada, bea] = await meetPeople();
});
afterEach(async () => {
  // Mocks and timers go first, so that the cleaning up below has the real `fetch` and clock.
  vi.restoreAllMocks();
  vi.useRealTimers();
  purgeMediaLoader();
  await part();
});

/** A photo from Ada, as Bea's device finds it on the server. */
async function receivePhoto(create = createDirect, photo = png): Promise<ChatMessage> {
  const target = await create(ada, bea);
  const data = new Blob([photo]);
  // Declared as JPEG although the bytes are a PNG; the first test expects the loaded file to be
  // `image/png`.
  const file = { data, fileName: 'beach.jpg', mimeType: 'image/jpeg', type: 'image' } as const;
  await uploadAttachment({ ...target, ...file, meta: { w: 4, h: 3 } });
  const stored = async () => (await getMessages(target.dialogId)).messages;
  await expect.poll(stored).toHaveLength(1);
  await actAs(bea);
  // Asked again after the switch, so that this is the message as Bea gets it.
  const [message] = await stored();
  if (!message?.fileUrl) throw new Error('The photo did not arrive.');
  return message;
}

/**
 * Without the network, a load that finds nothing on the device fails with 'deferred'; the tests
 * use that to see whether something was kept.
 */
const load = (message: ChatMessage, allowNetwork = true, signal?: AbortSignal) =>
  loadMessageMedia(message, bea.userId, allowNetwork, null, signal);
const downloads = ({ fileUrl }: ChatMessage) =>
  requestLog.filter((line) => line === `GET ${fileUrl}`).length;
const isKept = async ({ dialogId, id: messageId, fileUrl }: ChatMessage) => {
  const reference = { userId: bea.userId, dialogId, messageId, source: fileUrl ?? '' };
  return (await readEncryptedMediaCache(reference, 'image/png')) !== null;
};

test.each([createDirect, createGroup, createChannel])(
  'a file is downloaded once, and comes back from the device',
  async (create) => {
    const message = await receivePhoto(create);
    await expect(load(message, false)).rejects.toMatchObject({ code: 'deferred' });
    // Two loads at the same time must share one download and one address.
    const [url, same] = await Promise.all([load(message), load(message)]);
    expect(same).toBe(url);
    const file = await (await fetch(url)).blob();
    expect(file.type).toBe('image/png');
    expect(new Uint8Array(await file.arrayBuffer())).toEqual(png);
    expect(await load(message)).toBe(url);
    // The device may finish writing after the load has resolved, and the load after the purge
    // depends on that copy.
    await expect.poll(() => isKept(message)).toBe(true);
    purgeMediaLoader();
    // A new address shows that the file was read from the device, not found in memory.
    expect(await load(message, false)).not.toBe(url);
    expect(downloads(message)).toBe(1);
  },
);

test('a load ends when nobody has waited for it for a while', async () => {
  const message = await receivePhoto();
  const beginAndLeave = async () => {
    const answer = holdRequests(message.fileUrl ?? '');
    const looking = new AbortController();
    const before = downloads(message);
    const loading = load(message, true, looking.signal);
    await expect.poll(() => downloads(message)).toBe(before + 1);
    // Faked only now, since the poll above needs the real clock, but before the abort, which
    // starts the wait that the test steps through.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    looking.abort();
    await expect(loading).rejects.toMatchObject({ name: 'AbortError' });
    return answer;
  };
  const answerFirst = await beginAndLeave();
  // After 200 ms the abandoned request still runs and the new load joins it, so one download is
  // enough. After 300 ms, further down, it has been given up.
  vi.advanceTimersByTime(200);
  const back = load(message);
  vi.useRealTimers();
  answerFirst();
  await back;
  expect(downloads(message)).toBe(1);

  // Otherwise the kept file would answer and no second request would go out.
  await forgetMessageMedia(message, bea.userId);
  const answerSecond = await beginAndLeave();
  vi.advanceTimersByTime(300);
  vi.useRealTimers();
  answerSecond();
  await load(message);
  // The first, the abandoned second, and the one that had to start over.
  expect(downloads(message)).toBe(3);
});

test('nothing is kept of a file that came while the keys changed', async () => {
  const message = await receivePhoto(createChannel);
  const answer = holdRequests(message.fileUrl ?? '');
  const loading = load(message);
  await expect.poll(() => downloads(message)).toBe(1);
  // The answer is still held back here, so the change falls into the middle of the load.
  sendPageEvent('osmire:e2ee-epoch-changed');
  answer();
  await expect(loading).rejects.toMatchObject({ name: 'AbortError' });
  await expect(load(message, false)).rejects.toMatchObject({ code: 'deferred' });
});

test('a file is fetched from the own server only, and not without its key', async () => {
  const message = await receivePhoto();
  const before = requestLog.length;
  for (const fileUrl of ['https://example.com/a.png', '//example.com/a.png', 'blob:x', null]) {
    await expect(load({ ...message, fileUrl })).rejects.toMatchObject({ code: 'missing' });
  }
  // Kept so that the keys can be put back after the locked case.
  const keys = useE2eeStore.getState();
  keys.clear();
  await expect(load(message)).rejects.toMatchObject({ code: 'locked' });
  useE2eeStore.setState(keys);
  // Requests for keys are allowed; the file itself must not be asked for in any of these cases.
  expect(requestLog.slice(before).filter((line) => !line.includes('/api/e2ee/'))).toEqual([]);
});

test('a slow line may take its time, a silent server may not', async () => {
  const message = await receivePhoto(createChannel);
  // Taken before the clock is replaced, so that `outcome` can still wait for real tasks.
  const nextTask = setTimeout.bind(window);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let isServerSlow = false;
  // Each piece takes 40 seconds. With four, the body ends properly after 160; with one, it falls
  // silent for good after the first. The limit must therefore count from the last piece, not from
  // the start.
  const answer = (chunks: number) => {
    let left = chunks;
    vi.spyOn(window, 'fetch').mockImplementation(async (_, init) => {
      const body = new ReadableStream<Uint8Array>(
        {
          // A mocked `fetch` does not heed the signal by itself; without this, a reader would wait
          // forever on the silent body.
          start: (stream) =>
            init?.signal?.addEventListener('abort', () => stream.error(init.signal?.reason)),
          pull: async (stream) => {
            if (left === 0 && chunks === 4) return stream.close();
            // Tells `outcome` that the load is waiting for the server, the only time at which the
            // fake clock may run.
            isServerSlow = true;
            if (left === 0) return new Promise(() => {});
            await new Promise((resolve) => setTimeout(resolve, 40_000));
            isServerSlow = false;
            left -= 1;
            stream.enqueue(png);
          },
        },
        // Nothing is on its way before the last piece has been taken in, which is not the line's fault either.
        { highWaterMark: 0 },
      );
      return new Response(body);
    });
  };
  const outcome = async () => {
    let result: string | undefined;
    isServerSlow = false;
    load(message).then(
      () => (result = 'loaded'),
      (error) => (result = error.code),
    );
    while (result === undefined) {
      // What the device does itself takes real time.
      if (isServerSlow) await vi.advanceTimersByTimeAsync(10_000);
      await new Promise((resolve) => nextTask(resolve));
    }
    return result;
  };
  // The failing case comes first, as a loaded file would be kept and spare the other its request.
  answer(1);
  expect(await outcome()).toBe('failed');
  answer(4);
  expect(await outcome()).toBe('loaded');
});

test('what is on the screen comes back after a purge, and a refused file is fetched once more', async () => {
  const message = await receivePhoto();
  const { result, rerender } = await renderHook(
    (props?: { message: ChatMessage }) => useMessageMedia(props?.message ?? message),
    { initialProps: { message } },
  );
  const shown = () => result.current;
  await expect.poll(shown).toMatchObject({ state: 'ready', descriptor: { payload: { w: 4 } } });
  const { url } = shown();
  // A new message object with the same file must not change the address on the screen.
  await rerender({ message: { ...message, isRead: true } });
  expect(shown().url).toBe(url);
  // The copy has to be on the device before the purge, or the photo would need a second download.
  await expect.poll(() => isKept(message)).toBe(true);
  // Also comes when two people have compared their codes.
  sendPageEvent('osmire:e2ee-epoch-changed');
  await expect
    .poll(shown)
    .toMatchObject({ state: 'ready', url: expect.not.stringMatching(url ?? '') });
  expect(downloads(message)).toBe(1);

  // The first error of the element fetches the file anew. The second ends in 'refused' without
  // another download, and the address stays.
  shown().onElementError();
  await expect.poll(() => downloads(message)).toBe(2);
  await expect.poll(shown).toMatchObject({ state: 'ready' });
  shown().onElementError();
  await expect
    .poll(shown)
    .toMatchObject({ state: 'refused', url: expect.stringMatching(/^blob:/) });
  expect(downloads(message)).toBe(2);
});

test('a picture that would fill the memory can only be saved', async () => {
  const huge = new Uint8Array(png);
  // In a PNG, width and height stand at bytes 16 and 20, big-endian, as `setUint32` writes by
  // default. At 16,000 each, the picture has 256 million pixels, about a gigabyte at four bytes
  // per pixel, while the file stays tiny.
  for (const at of [16, 20]) new DataView(huge.buffer).setUint32(at, 16_000);
  const message = await receivePhoto(createDirect, huge);
  const { result } = await renderHook(() => useMessageMedia(message));
  await expect.poll(() => result.current.state).toBe('refused');
  expect(result.current.url).toMatch(/^blob:/);
});
