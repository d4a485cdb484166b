/*
 * Runs whole compositions between two people against a controllable server and checks what is left
 * in the preview, the conversation, the draft and the device storage. Each test starts with a new
 * dialog and an open composition, then goes through list(), prepare() and send(), because send()
 * fails for a file without a prepared copy. Faults on the upload path make an upload fail or last
 * long enough to be cancelled at a known point.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { useMessageStore } from '@/messaging/store/messageStore';
import { uploadRetryRequests } from '@/messaging/uploads/uploadRegistry';
import { useAuthStore } from '@/session/authStore';
import { sealedFileNames } from '@/storage/sealedFiles';
import { createDirect } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { controlServer } from '@/testing/world';
import { Composition, previewKind } from './composition';

let target: SendTarget;
let composition: Composition;

beforeEach(async () => {
  const [ada, bea] = await meetPeople();
  target = await createDirect(ada, bea);
  composition = new Composition(target.dialogId);
});
afterEach(async () => {
  // Some tests have closed it by now. That does no harm, as a second close() does not give the
  // caption back again.
  composition.close();
  await part();
});

/**
 * These helpers are functions because every change replaces the state object; a value kept from
 * before an await would be out of date.
 */
const state = () => composition.useStore.getState();
const waiting = () => state().items.map(({ file }) => file.name);
const shown = () => useMessageStore.getState().byDialog[target.dialogId]?.items ?? [];
const uploads = () => `/api/chat/dialogs/${target.dialogId}/upload`;
const notes = (...names: string[]) => names.map((name) => new File([name], name));

test('the caption travels once; what failed stays prepared and arrives once', async () => {
  composition.list(notes('a.txt', 'b.txt', 'c.txt'));
  composition.setCaption('  all three ');
  await composition.prepare();
  // The first upload passes and the second is refused, so a.txt arrives and b.txt fails. c.txt
  // waits for b.txt and fails with it.
  await controlServer({
    fault: { path: uploads(), times: 1, skip: 1, kind: 'refuse', status: 500, error: 'Full.' },
  });
  const onSent = vi.fn();
  await composition.send(target, onSent);
  // The error shown is that of the last file. c.txt awaits the one before it prior to throwing its
  // own failure, so the server's words about b.txt come through.
  expect([waiting(), state().error]).toEqual([['b.txt', 'c.txt'], 'Full.']);
  expect(state().items.every(({ prepared }) => prepared)).toBe(true);
  expect(shown().map(({ _status }) => _status)).toContain('failed');

  // Its field is free for words that belong to the next one.
  expect(state().caption).toBe('');
  composition.setCaption('the rest');
  // Now b.txt is the first in the row and takes the caption, and c.txt goes without one. Both
  // still have their prepared copies, so no second prepare() is needed.
  await composition.send(target, onSent);
  expect(onSent).toHaveBeenCalledOnce();
  // A failed message that stayed would be a fourth one.
  expect(shown().map(({ _captionPlain }) => _captionPlain)).toEqual([
    'all three',
    'the rest',
    undefined,
  ]);
  expect(uploadRetryRequests.size).toBe(0);
});

test('words that were written for files come back to the field when those are not sent', async () => {
  const { getDraft, setDraft } = useChatUiStore.getState();
  setDraft(target.dialogId, 'typed');
  composition.list(notes('a.txt'));
  composition.setCaption(' for you ');
  composition.close();
  composition.close();
  // The caption is trimmed and put before the typed draft on a line of its own. The second close()
  // must not add it once more.
  expect(getDraft(target.dialogId)).toBe('for you\ntyped');

  setDraft(target.dialogId, '');
  composition = new Composition(target.dialogId);
  composition.list(notes('a.txt'));
  composition.setCaption('for you');
  await composition.prepare();
  // The caption was cleared when its file arrived, before send() closed the composition, so
  // neither close() finds words to give back.
  await composition.send(target, () => composition.close());
  expect(getDraft(target.dialogId)).toBe('');

  composition = new Composition(target.dialogId);
  composition.list(notes('a.txt', 'b.txt'));
  composition.setCaption('for you');
  await composition.prepare();
  await controlServer({
    fault: { path: uploads(), times: 1, skip: 1, kind: 'refuse', status: 500, error: 'Full.' },
  });
  await composition.send(target, vi.fn());
  // The first caption left with a.txt. These words belong to no message yet, so they have to
  // survive in the draft.
  composition.setCaption('typed since');
  composition.close();
  expect(getDraft(target.dialogId)).toBe('typed since');
});

test('a cancelled upload leaves no message, and its file can still be sent', async () => {
  composition.list(notes('a.txt'));
  await composition.prepare();
  await controlServer({ fault: { path: uploads(), times: 1, kind: 'delay', ms: 500 } });
  const sent = composition.send(target, vi.fn());
  // Cancelling must wait until the message stands in the conversation; otherwise the test would
  // not show that it is taken away again.
  await expect.poll(shown).toHaveLength(1);
  composition.cancel();
  await sent;
  // An abort is no error to tell, so the field stays empty. The file keeps its prepared copy,
  // which lets the next send() start at once.
  expect([shown(), state().error, waiting()]).toEqual([[], '', ['a.txt']]);
  await composition.send(target, vi.fn());
  expect(shown()).toHaveLength(1);
});

test('what waits for its turn is on the device, and goes from there when it stays here', async () => {
  const { id = 0 } = useAuthStore.getState().user ?? {};
  const onDevice = () => sealedFileNames(id);
  composition.list(notes('a.txt', 'b.txt', 'c.txt'));
  await composition.prepare();
  await controlServer({ fault: { path: uploads(), times: 1, kind: 'delay', ms: 2000 } });
  const sent = composition.send(target, vi.fn());
  // All three files are handed over at once, though only the first has a message so far. The other
  // two are stored while they wait for it.
  await expect.poll(onDevice).toHaveLength(3);
  expect(shown()).toHaveLength(1);
  composition.cancel();
  await sent;
  await expect.poll(onDevice).toEqual([]);

  await controlServer({ clear: true });
  await controlServer({
    fault: { path: uploads(), times: 1, skip: 1, kind: 'refuse', status: 500, error: 'Full.' },
  });
  await composition.send(target, vi.fn());
  expect(waiting()).toEqual(['b.txt', 'c.txt']);
  // The failed one stands in the conversation, from where it can be sent again.
  const failed = shown().find(({ _status }) => _status === 'failed');
  // One stored file remains, under the operationId of the failed message, which needs it to send
  // again. c.txt never had its turn and leaves nothing behind.
  await expect.poll(onDevice).toEqual([failed?.operationId]);
});

test('added files begin afresh; the others keep what was chosen for them', async () => {
  const first = notes('a.txt', 'b.txt');
  composition.list(first);
  await composition.prepare();
  composition.remove(first[1] as File);
  // b.txt is handed in again but stays out, since remove() remembers the file. a.txt is known and
  // keeps its copy, while c.txt is new and has none.
  composition.list([...first, ...notes('c.txt')]);
  expect(state().items.map(({ prepared }) => prepared?.name)).toEqual(['a.txt', undefined]);
});

test('what needs no look is ready before anybody asks, as it was chosen last', async () => {
  const canvas = new OffscreenCanvas(3000, 2000);
  canvas.getContext('2d')?.fillRect(0, 0, 900, 900);
  const photo = new File([await canvas.convertToBlob()], 'lake.png', { type: 'image/png' });
  const edited = new File([photo], 'edited.png', { type: 'image/png' });
  composition.list([photo, edited, new File([], 'empty.txt')]);
  const [first, second] = state().items;
  if (!first || !second) throw new Error('The photos are missing');
  // A rotation is a visual edit, so this photo is left for its person to look at and is not
  // prepared ahead.
  composition.choose(second, { edits: { ...second.edits, rotation: 90 } });
  const ahead = composition.prepareAhead();
  // The first copy is already being made when this choice arrives. A copy whose settings no longer
  // match is thrown away, and the loop takes the photo up again with the new ones.
  composition.choose(first, { imageQuality: 'sd' });
  await ahead;
  expect(state()).toMatchObject({ phase: null, error: '' });
  // The empty file was tried and failed. That is kept silent here, which is why phase and error
  // are untouched above.
  expect(state().items.map(({ prepared }) => prepared !== null)).toEqual([true, false, false]);
  const { width } = await createImageBitmap(state().items[0]?.prepared as File);
  expect(width).toBe(1280);
});

test('the files say which of them cannot go, and why', async () => {
  composition.list([...notes('a.txt'), new File([], 'empty.txt')]);
  await composition.prepare();
  // prepare() stops at the first file that fails and selects it, so that the error stands beside
  // the file it is about.
  expect(state()).toMatchObject({
    selected: { name: 'empty.txt' },
    error: 'Files must be 200 MB or smaller. Choose a lower quality.',
  });
});

test('a film of gigabytes is refused before it is read', async () => {
  const film = new File(['?'], 'film.mp4', { type: 'video/mp4' });
  // Only the reported size is 3 GB; the file itself holds a single character.
  Object.defineProperty(film, 'size', { value: 3e9 });
  // Set before list(), because adding a video starts to probe it right away, and that must not
  // read it either.
  const read = vi.spyOn(film, 'slice');
  composition.list([film]);
  await composition.prepare();
  expect(state().error).toBe('Files must be 200 MB or smaller. Choose a lower quality.');
  expect(read).not.toHaveBeenCalled();
});

test('a photo that this browser cannot read is shown as a file, and goes as a photo', async () => {
  composition.list([new File(['?'], 'lake.heic', { type: 'image/heic' })]);
  const [item] = state().items;
  // This item was taken before the probe had failed, so it still counts as readable. Once it has
  // failed only the preview changes; kind stays 'image' and decides how the file is sent.
  expect(item && previewKind(item)).toBe('image');
  await expect.poll(() => state().items.map(previewKind)).toEqual(['file']);
  expect(state().items[0]?.kind).toBe('image');
});

test('every object address is given back, but for those that messages show', async () => {
  const live = new Set<string>();
  // Taken before the spies are set, as the mocks would otherwise call themselves.
  const { createObjectURL, revokeObjectURL } = URL;
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    const url = createObjectURL.call(URL, blob);
    live.add(url);
    return url;
  });
  vi.spyOn(URL, 'revokeObjectURL').mockImplementation((url) => {
    live.delete(url);
    revokeObjectURL.call(URL, url);
  });
  composition.list(notes('a.txt', 'b.txt'));
  await composition.prepare();
  const [item] = state().items;
  // Dropping a prepared copy has to give its address back too, so the second prepare() must not
  // leave the first one alive.
  if (item) composition.choose(item, { imageQuality: 'sd' });
  await composition.prepare();
  await composition.send(target, vi.fn());
  const previews = shown().map(({ _localPreviewUrl }) => _localPreviewUrl);
  expect([...live].sort()).toEqual(previews.sort());
  vi.restoreAllMocks();
});

test('what runs as a page gets no address that would let it, neither before nor after it is sent', async () => {
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><script/></svg>';
  composition.list([
    new File(['<script></script>'], 'page.html', { type: 'text/html' }),
    new File([svg], 'drawing.svg', { type: 'image/svg+xml' }),
  ]);
  // The address of a drawing is made asynchronously and arrives after list() has returned, hence
  // the poll.
  await expect.poll(() => state().items[1]?.url).toMatch(/^data:/);
  await composition.prepare();
  await composition.send(target, vi.fn());
  const addresses = shown().map(({ _localPreviewUrl = '' }) => _localPreviewUrl);
  expect(addresses[1]).toMatch(/^data:/);
  // Fetching a blob address tells the type it was made with. Browsers do not render
  // application/octet-stream as a page, so the script in it has nothing to run in.
  const page = await (await fetch(addresses[0] ?? '')).blob();
  expect(page.type).toBe('application/octet-stream');
});
