/*
 * Measures whether a page that stays open for long keeps more and more memory. Conversations are
 * filled and sealed messages prepared in advance; then one page lives through eight rounds, each
 * standing for an hour in which messages arrive and a `Person` reads, writes and looks around.
 * `measure` takes stock after the first round and after the last, and the report compares the two.
 * The first round is no part of the growth, because it loads and caches what every later one uses
 * again.
 */
import { writeFileSync } from 'node:fs';
import type { CDPSession, Page } from '@playwright/test';
import { goTo } from '../e2e/goTo.ts';
import { OtherDevice } from './otherDevice.ts';
import { test } from './release.ts';

const HOURS = 8;
const WRITERS = 3;
const SEALED_BEFORE = 200;
const SEALED_AN_HOUR = 40;
/** In each channel, twice an hour. */
const PLAIN_AT_ONCE = 40;

/**
 * What the page holds at one moment. The report compares two of these, so both have to be taken on
 * the same screen.
 */
interface Held {
  /** The bytes of all objects, texts and elements. */
  heap: number;
  /** Those of the program. The browser goes on compiling it for hours, and drops that when it likes. */
  code: number;
  /**
   * Counted by the browser for DOM nodes, so nodes outside the document that are still referenced
   * count too.
   */
  elements: number;
  listeners: number;
  /**
   * Addresses made with createObjectURL and not yet revoked.
   */
  files: number;
}

declare global {
  interface Window {
    heldFiles: Set<string>;
  }
}

/** Notes the files that have an address, which no garbage collection takes. */
function watchFiles(): void {
  // Taken before they are replaced below, as the replacements call them. Looking them up on URL at
  // that time would make them call themselves without end.
  const { createObjectURL, revokeObjectURL } = URL;
  // Each document that loads starts with an empty set, so the count covers only the time since the
  // last full load.
  window.heldFiles = new Set();
  URL.createObjectURL = (file) => {
    const url = createObjectURL.call(URL, file);
    window.heldFiles.add(url);
    return url;
  };
  URL.revokeObjectURL = (url) => {
    window.heldFiles.delete(url);
    revokeObjectURL.call(URL, url);
  };
}

/** Leaves the snapshot in `test-results/bench`: the browser's developer tools show there what has grown. */
async function readHeap(
  devtools: CDPSession,
  moment: string,
): Promise<Pick<Held, 'heap' | 'code'>> {
  const chunks: string[] = [];
  // A snapshot comes in pieces, as events sent before the command is answered. The listener
  // therefore has to be there before the command, and by the time of the answer all pieces are in.
  const take = ({ chunk }: { chunk: string }) => chunks.push(chunk);
  devtools.on('HeapProfiler.addHeapSnapshotChunk', take);
  await devtools.send('HeapProfiler.takeHeapSnapshot', { reportProgress: false });
  devtools.off('HeapProfiler.addHeapSnapshotChunk', take);
  const json = chunks.join('');
  // The name is the same in each round of `measure`, so the last snapshot of a moment replaces
  // those before it.
  writeFileSync(test.info().outputPath(`${moment}.heapsnapshot`), json);
  const { snapshot, nodes, strings } = JSON.parse(json);
  // The nodes are one flat list of numbers, and the field names tell what stands where. With seven
  // fields to a node, the third node begins at place 14.
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [type, name, size] = ['type', 'name', 'self_size'].map((field) => fields.indexOf(field));
  // A node holds its type as a place in this list of names, not as a word.
  const codeType = types[type].indexOf('code');
  // What the developer tools note of each request, for as long as they are open.
  const notes = strings.indexOf('blink::NetworkResourcesData::ResourceData');
  const bytes = { heap: 0, code: 0 };
  for (let node = 0; node < nodes.length; node += fields.length) {
    // Skipped altogether: these bytes count neither as heap nor as code.
    if (nodes[node + name] === notes) continue;
    bytes[nodes[node + type] === codeType ? 'code' : 'heap'] += nodes[node + size];
  }
  return bytes;
}

/** What is still held once all that the last screens began has ended. */
async function measure(page: Page, devtools: CDPSession, name: string): Promise<Held> {
  // Infinity makes the first comparison true, so there are at least two snapshots.
  let bytes = { heap: Number.POSITIVE_INFINITY, code: 0 };
  let before: number;
  do {
    before = bytes.heap;
    await page.waitForTimeout(8000);
    // What is finalized takes more along in the next collection.
    for (let round = 0; round < 3; round += 1) await devtools.send('HeapProfiler.collectGarbage');
    // Goes on while a round still frees more than one percent. With 100, 95 and 94.5 MB it stops
    // after the third, because 94.5 is not below 94.05. Only the heap decides, as the code may
    // shrink at any time.
    bytes = await readHeap(devtools, name);
  } while (bytes.heap < before * 0.99);
  const { nodes, jsEventListeners } = await devtools.send('Memory.getDOMCounters');
  const files = await page.evaluate(() => window.heldFiles.size);
  return { ...bytes, elements: nodes, listeners: jsEventListeners, files };
}

/** Somebody who does everything in a page that stays open. */
class Person {
  constructor(private readonly page: Page) {}

  private press(name: string): Promise<void> {
    // Where several buttons share a name, the last one in the document is taken.
    return this.page.getByRole('button', { name, exact: true }).last().click();
  }

  private async openTab(name: string): Promise<void> {
    await this.page.getByRole('tab', { name, exact: true }).click();
    await this.page.waitForTimeout(200);
  }

  /** In steps that are all drawn, and slowly enough for older messages to arrive. */
  private scroll(pixels: number, steps: number): Promise<void> {
    return this.page.evaluate(
      async ([step, count]) => {
        for (let turn = 0; turn < count; turn += 1) {
          // Looked up again at each step, so a list that the page replaces in between is still
          // scrolled.
          document.querySelector('[data-chat-scroll]')?.scrollBy(0, step);
          await new Promise((resolve) => setTimeout(resolve, 100));
        }
      },
      [pixels, steps] as const,
    );
  }

  async read(dialogId: number): Promise<void> {
    await goTo(this.page, `/chat/${dialogId}`);
    await this.page.getByRole('log').getByRole('article').last().waitFor();
    // Up to 15,000 pixels upwards in 1.5 seconds. This brings older messages in and makes the
    // button appear that leads back to the newest.
    await this.scroll(-1000, 15);
    const toNewest = this.page.getByRole('button', { name: /^Jump to/ });
    await toNewest.click();
    // Leaving only after the return to the newest message ends each visit in the same state.
    await toNewest.waitFor({ state: 'hidden' });
  }

  /**
   * Needs an open conversation. In `liveAnHour` that is the last one read.
   */
  async write(text: string): Promise<void> {
    const field = this.page.getByRole('textbox', { name: 'Message', exact: true });
    await field.pressSequentially(text);
    await this.press('Send message');
    await this.press('Emoji, stickers, GIFs and gifts');
    for (const tab of ['Stickers', 'GIFs', 'Gifts', 'Emoji']) await this.openTab(tab);
    await this.press('Close picker');
  }

  async lookAtPictures(dialogId: number): Promise<void> {
    await goTo(this.page, `/chat/${dialogId}`);
    const photo = this.page.getByRole('log').getByRole('button', { name: /photo\.jpg|tower\.jpg/ });
    await photo.last().waitFor();
    // Smaller steps than in `read`, but 40 of them, so that pictures along up to 10,000 pixels
    // come into view.
    await this.scroll(-250, 40);
    await photo.last().click();
    const viewer = this.page.getByRole('dialog');
    await viewer.waitFor();
    // Each picture stays for a moment, so the viewer has time to show it before the next.
    for (let turn = 0; turn < 5; turn += 1) {
      await this.page.keyboard.press('ArrowLeft');
      await this.page.waitForTimeout(150);
    }
    await this.page.keyboard.press('Escape');
    await viewer.waitFor({ state: 'hidden' });
  }

  async lookAround(boardId: string): Promise<void> {
    const screens = ['explore', 'boards', `boards/${boardId}`, 'zubi', 'bots'];
    const settings = ['profile', 'ai', 'appearance', 'language', 'privacy', 'security'];
    // Eleven screens in all, each left after half a second.
    for (const path of [
      ...screens.map((screen) => `/chat/${screen}`),
      ...settings.map((section) => `/settings/${section}`),
    ]) {
      await goTo(this.page, path);
      await this.page.waitForTimeout(500);
    }
  }

  async openMemoryMap(savedDialogId: number): Promise<void> {
    await goTo(this.page, `/chat/${savedDialogId}`);
    await this.page.getByRole('button', { name: 'Osmire AI', exact: true }).first().click();
    await this.openTab('Mind Map');
    await this.page.locator('.memory-work').waitFor();
    await this.page.waitForTimeout(500);
  }
}

test('a day without a break', async ({ context, benchPage, control, baseURL, report }) => {
  // On a busy machine it takes longer.
  test.setTimeout(1_200_000);
  const filled = await benchPage.evaluate(() => window.fillDay());
  const { channelIds, senderId, albumId, savedDialogId, reader } = filled;
  await benchPage.goto('about:blank');
  const first = await context.newPage();
  await first.goto('/chat');
  // Its keys are there now, with which others write.
  await first.waitForTimeout(4000);
  await first.close();
  await benchPage.goto('/bench/index.html');
  // Sealed ahead for all hours, so that the page which seals can be closed before anything is
  // measured. Each writer prepares 200 + 8 × 40 = 520 messages.
  const mail = await benchPage.evaluate(
    async ([to, writers, count]) => {
      const sealed = [];
      while (sealed.length < writers) sealed.push(await window.sealMessages(to, count));
      return sealed;
    },
    [reader, WRITERS, SEALED_BEFORE + HOURS * SEALED_AN_HOUR] as const,
  );
  await benchPage.close();
  await context.addCookies([{ name: 'csrf_token', value: 'bench', url: baseURL ?? '' }]);
  const board = await new OtherDevice(context.request).makeBoard();

  const deliver = (data: object) => control('/messages', data);
  // Takes the next messages of each writer out of the supply, so none is sent twice. 200 at the
  // start and 20 twice in each of eight hours use up the 520 exactly; another call would send an
  // empty list.
  const deliverSealed = async (count: number) => {
    for (const { messages, ...place } of mail) {
      await deliver({ ...place, messages: messages.splice(0, count) });
    }
  };
  const deliverPlain = async (hour: number) => {
    const messages = Array.from({ length: PLAIN_AT_ONCE }, (_, n) => ({
      content: `${hour}:${n} We leave at nine, and somebody brings the tickets. `,
    }));
    // Called twice an hour, which makes 80 messages in each channel, read or not.
    for (const dialogId of channelIds) await deliver({ dialogId, senderId, messages });
  };
  // These conversations have a past, as the others have.
  await deliverSealed(SEALED_BEFORE);

  // Added only now, and before the page is made: it has to replace the functions before the app
  // first uses them.
  await context.addInitScript(watchFiles);
  const page = await context.newPage();
  page.setDefaultTimeout(60_000);
  await page.goto('/chat');
  const person = new Person(page);
  // Messages arrive in two halves around the first reading, so some come while the person is in a
  // conversation and others while the page is elsewhere.
  const liveAnHour = async (hour: number) => {
    await deliverPlain(hour);
    await deliverSealed(SEALED_AN_HOUR / 2);
    for (const dialogId of channelIds.slice(0, 5)) await person.read(dialogId);
    await deliverPlain(hour);
    await deliverSealed(SEALED_AN_HOUR / 2);
    for (const { dialogId } of mail) await person.read(dialogId);
    await person.write(`Hour ${hour}`);
    // A short break in the connection, so that what the page does when it comes back is part of
    // each hour.
    await context.setOffline(true);
    await page.waitForTimeout(700);
    await context.setOffline(false);
    await person.lookAtPictures(albumId);
    await person.lookAround(board.id);
    await person.openMemoryMap(savedDialogId);
    // Ends on the same screen every time, as otherwise the two measurements would compare
    // different content.
    await goTo(page, '/chat');
  };

  const devtools = await context.newCDPSession(page);
  // Hour 0 comes before the first measurement, and hours 1 to 7 lie between the two.
  await liveAnHour(0);
  const early = await measure(page, devtools, 'early');
  for (let hour = 1; hour < HOURS; hour += 1) await liveAnHour(hour);
  const late = await measure(page, devtools, 'late');
  // In percent of the early value: from 50 to 54 is 8. What has shrunk counts as 0.
  const growth = (part: keyof Held) => Math.max(0, (late[part] / early[part] - 1) * 100);
  await report([
    {
      name: 'A day without a break: memory at its end, above that after its first hour',
      value: growth('heap'),
      unit: '%',
      limit: 10,
    },
    { name: '… memory after the first hour', value: early.heap / 2 ** 20, unit: 'MB' },
    {
      name: '… compiled code, above that after the first hour',
      value: (late.code - early.code) / 2 ** 20,
      unit: 'MB',
    },
    {
      name: '… elements, above those after the first hour',
      value: growth('elements'),
      unit: '%',
      limit: 10,
    },
    { name: '… listeners', value: growth('listeners'), unit: '%', limit: 10 },
    // The app keeps 120 files at most, and some more are on the screen.
    { name: '… files held at the end', value: late.files, unit: '', limit: 140 },
  ]);
});
