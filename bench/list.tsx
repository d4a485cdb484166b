import '../src/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { BrowserRouter } from 'react-router';
import { queryClient } from '../src/api/queryClient';
import type { ChatMessage } from '../src/contract/messages';
import { MessageList } from '../src/conversation/list/MessageList';
import { saveScrollPlace } from '../src/conversation/list/scrollPlaces';
import { encodePrivateTextPayload } from '../src/crypto/protocol/privatePayload';
import { writePlaintext } from '../src/crypto/vault/plaintextStore';
import { sendPageEvent } from '../src/lib/pageEvents';
import { heldMedia } from '../src/media/load/blobUrls';
import { getMessages } from '../src/messaging/api/messages';
import { useMessageStore } from '../src/messaging/store/messageStore';
import { useAiSettingsStore } from '../src/preferences/aiSettingsStore';
import { addTestMessages, createTestDialog } from '../src/testing/conversations';
import { actAs, registerPerson } from '../src/testing/people';
import { fillFiles } from './fillFiles';

/** Of several lengths, as people write. */
const texts = [
  'Yes',
  'Did the tickets arrive?',
  'Just now. Two seats by the window, and the train leaves at seven.',
  'Bring the map, two thermoses and good shoes. '.repeat(4),
  'Bring the tickets to the **north gate** on Thursday at 9:00.',
];

const PAGE = 100;

let dialogId = 0;
let myId = 0;
let peerId = 0;
let all: ChatMessage[] = [];
const root = createRoot(document.getElementById('root') ?? document.body);
const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));
const list = () => document.querySelector('[data-chat-scroll]') as HTMLElement;

const sayText = (n: number) =>
  encodePrivateTextPayload({ body: `${texts[n % texts.length] ?? ''} ${n}` });

interface SealedMessage {
  content: string;
  /** What this device has read of it. */
  text: string;
}

/** Whether everything that can be seen of files is there. */
function areFilesShown(): boolean {
  const { top, bottom } = list().getBoundingClientRect();
  const missing = '.message-box:not([data-drawn]), .media-waiting, .video-blank, .pulsing';
  return [...document.querySelectorAll(missing)].every((place) => {
    const box = place.getBoundingClientRect();
    return box.bottom < top || box.top > bottom;
  });
}

const bench = {
  /** An encrypted conversation whose texts this device has kept. */
  prepare: (count: number): Promise<void> =>
    bench.fill(() =>
      Array.from({ length: count }, (_, n) => ({ content: `sealed ${n}`, text: sayText(n) })),
    ),

  /** The same with files, of which the device has the keys only. */
  prepareFiles: (count: number): Promise<void> => bench.fill(() => fillFiles(dialogId, count)),

  async fill(write: () => SealedMessage[] | Promise<SealedMessage[]>): Promise<void> {
    const peer = await registerPerson();
    const me = await registerPerson();
    await actAs(me);
    [myId, peerId] = [me.userId, peer.userId];
    dialogId = await createTestDialog(me.userId, peer.userId);
    // A fifth of the messages asks for something, and has its suggestions below it.
    useAiSettingsStore.getState().enableForDialog(dialogId);
    const e2eePeerPublicKeyAtSend = me.identity.publicKeyB64;
    const written = await write();
    for (let done = 0; done < written.length; done += 1000) {
      const rows = written.slice(done, done + 1000).map(({ text: _, ...row }) => ({
        ...row,
        e2eePeerPublicKeyAtSend,
      }));
      await addTestMessages(dialogId, peer.userId, rows);
    }
    all = [];
    for (let beforeId: number | null | undefined; beforeId !== null; ) {
      const page = await getMessages(dialogId, { limit: PAGE, beforeId });
      all.unshift(...page.messages);
      beforeId = page.nextBeforeId;
    }
    await Promise.all(
      all.map(({ id, content, revision }, n) => {
        const text = written[n]?.text ?? '';
        return writePlaintext(myId, dialogId, id, text, content, revision, peerId);
      }),
    );
  },

  /** Opens it with its newest messages loaded, as they are restored after a start: without their texts. */
  async open(count: number): Promise<number> {
    flushSync(() => root.render(null));
    sendPageEvent('osmire:e2ee-epoch-changed');
    // It begins at its newest message.
    saveScrollPlace(myId, dialogId, null);
    const items = all.slice(-count);
    const hasMore = items.length < all.length;
    const nextBeforeId = hasMore ? (items[0]?.id ?? null) : null;
    useMessageStore.getState().hydrateCache({
      [dialogId]: { items, hasMore, nextBeforeId, loaded: true, syncedAt: Date.now() },
    });
    await nextFrame();
    const began = performance.now();
    root.render(
      <QueryClientProvider client={queryClient}>
        <BrowserRouter>
          <main className="app-viewport flex flex-col">
            <MessageList dialogId={dialogId} isDirect canModerate={false} />
          </main>
        </BrowserRouter>
      </QueryClientProvider>,
    );
    while (!document.querySelector('.message-text, .media-frame')) await nextFrame();
    // In the frame after, it has been painted.
    await nextFrame();
    return performance.now() - began;
  },

  /** Scrolls from the newest message to the oldest. Gives the time of each frame, and where nothing was to see. */
  async scroll(pixels: number, longest = Number.POSITIVE_INFINITY) {
    const element = list();
    const frames: number[] = [];
    let empty = 0;
    let before = await nextFrame();
    while (element.scrollTop > 0 && frames.length < longest) {
      element.scrollTop -= pixels;
      const now = await nextFrame();
      frames.push(now - before);
      before = now;
      const { top, bottom } = element.getBoundingClientRect();
      const isSeen = (row: Element) => {
        const box = row.getBoundingClientRect();
        return box.bottom > top && box.top < bottom;
      };
      if (![...element.querySelectorAll('[data-mid]')].some(isSeen)) empty += 1;
    }
    return { frames, empty };
  },

  /**
   * Goes on in steps, up or down, and looks at everything that comes, until so many other messages have been seen. Gives
   * the number of downloads, and the most that was held in memory.
   */
  async lookThrough(step: number, count: number) {
    const element = list();
    const seen = new Set<string>();
    let most = heldMedia();
    performance.clearResourceTimings();
    performance.setResourceTimingBufferSize(10_000);
    const isAtEdge = () =>
      step < 0
        ? element.scrollTop <= 0
        : element.scrollTop + element.clientHeight >= element.scrollHeight - 1;
    while (seen.size < count && !isAtEdge()) {
      element.scrollTop += step;
      // Rows that fly past are not loaded.
      await new Promise((resolve) => setTimeout(resolve, 60));
      while (!areFilesShown()) await nextFrame();
      const { top, bottom } = element.getBoundingClientRect();
      for (const row of element.querySelectorAll<HTMLElement>('[data-mid]')) {
        const box = row.getBoundingClientRect();
        if (box.bottom > top && box.top < bottom) seen.add(row.dataset.mid ?? '');
      }
      const held = heldMedia();
      if (held.bytes > most.bytes) most = held;
    }
    const files = new Set(all.map(({ fileUrl }) => new URL(fileUrl ?? '', location.href).href));
    const requests = performance.getEntriesByType('resource').filter(({ name }) => files.has(name));
    return { downloads: requests.length, most };
  },

  /** The time that the page works for one message that arrives. */
  arrive(): number {
    const last = all.at(-1);
    if (last === undefined) return Number.NaN;
    const message: ChatMessage = {
      ...last,
      id: last.id + 1,
      content: 'plain',
      operationId: null,
      createdAt: new Date().toISOString(),
      _plaintext: 'Here I am',
    };
    all.push(message);
    const began = performance.now();
    flushSync(() => useMessageStore.getState().upsertIncoming(dialogId, message));
    document.body.getBoundingClientRect();
    return performance.now() - began;
  },

  /** Answers once older messages have come in while somebody scrolls: how much moved on the screen meanwhile. */
  async watchOlderPage(): Promise<number> {
    const loaded = () => useMessageStore.getState().byDialog[dialogId]?.items.length ?? 0;
    const before = loaded();
    let shift = 0;
    const observer = new PerformanceObserver((entries) => {
      for (const entry of entries.getEntries()) shift += (entry as unknown as Shift).value;
    });
    observer.observe({ type: 'layout-shift' });
    while (loaded() === before) await nextFrame();
    for (let frame = 0; frame < 30; frame += 1) await nextFrame();
    observer.disconnect();
    return shift;
  },
};

interface Shift {
  value: number;
}

declare global {
  interface Window {
    listBench: typeof bench;
  }
}

window.listBench = bench;
