import { create } from 'zustand';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isAbort } from '@/lib/isAbort';
import {
  hasVisualEdits,
  type MediaInfo,
  needsVideoExport,
  trimmedDuration,
} from '@/media/editor/mediaEdits';
import { PrepareError } from '@/media/editor/prepareError';
import { createMediaUrl } from '@/media/load/mediaTypes';
import { type FileKind, guessFileMime, kindOfFile } from '@/media/payload/guessFileMime';
import { messageTypeForMime } from '@/media/payload/mediaPayload';
import { addEarlierText } from '@/messaging/drafts/unsentText';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { nameForPeople } from '@/messaging/uploads/nameForPeople';
import { uploadAttachment } from '@/messaging/uploads/uploadAttachment';
import { cancelUpload, failedUploadOf } from '@/messaging/uploads/uploadRegistry';
import type { AttachmentUploadRequest } from '@/messaging/uploads/uploadRequest';
import { ShellBridgeError } from '@/page/android/shellBridge';
import { currentSession } from '@/session/session';
import { type ComposerFileState, defaultComposerFileState, prepareFile } from './prepareFile';
import { probeMediaInfo, probeRenderSize } from './probeMediaInfo';

/** One file that waits to be sent. */
export interface ComposerItem extends ComposerFileState {
  /** As it was picked. */
  file: File;
  /** An object address of `file`. */
  url: string;
  kind: FileKind;
  /** Null until it is read, and for what cannot be read. */
  info: MediaInfo | null;
  /** False once this browser has failed to. */
  isReadable: boolean;
  isSpoiler: boolean;
}

/** What this browser cannot read is a file to look at. */
export const previewKind = ({ kind, isReadable }: ComposerItem): FileKind =>
  isReadable ? kind : 'file';

/** What people see and hear of a file: photos and videos that were taken here have no name of their own. */
export const shownName = (name: string, kind: FileKind): string =>
  nameForPeople(name) ?? (kind === 'file' ? name : translate(kind === 'video' ? 'Video' : 'Photo'));

interface CompositionState {
  items: readonly ComposerItem[];
  selected: File | null;
  caption: string;
  phase: 'prepare' | 'send' | null;
  /** From 0 to 1, where it is known. */
  progress: number | null;
  /** In English. */
  error: string;
}

class UploadFailure extends Error {
  override readonly name = 'UploadFailure';
}

function reasonOf(error: unknown, otherwise: string): string {
  const isForPeople =
    error instanceof PrepareError ||
    error instanceof ShellBridgeError ||
    error instanceof UploadFailure;
  return (isForPeople && error.message) || otherwise;
}

/** Neither takes long nor makes anything that its person has to look at first. */
const isSimple = ({ kind, edits, quality }: ComposerItem) =>
  kind === 'video' ? !needsVideoExport(edits, quality) : !hasVisualEdits(edits);

/** The files of one preview: what was chosen for each, and their way to the conversation. */
export class Composition {
  readonly useStore = create<CompositionState>()(() => ({
    items: [],
    selected: null,
    caption: '',
    phase: null,
    progress: null,
    error: '',
  }));

  private readonly removed = new Set<File>();
  private readonly probes = new AbortController();
  private running: AbortController | null = null;
  /** Previews of the messages whose upload has failed, by the file that they were to carry. */
  private readonly failed = new Map<File, string>();
  /** Words that a message keeps whose upload has failed. */
  private failedCaption = '';
  private isAhead = false;
  private readonly notAhead = new WeakSet<File>();
  private isClosed = false;
  private readonly session = currentSession();

  constructor(private readonly dialogId: number) {}

  private get state(): CompositionState {
    return this.useStore.getState();
  }

  private set(change: Partial<CompositionState>): void {
    if (!this.isClosed) this.useStore.setState(change);
  }

  private change(file: File, change: Partial<ComposerItem>): void {
    const items = this.state.items.map((item) =>
      item.file === file ? { ...item, ...change } : item,
    );
    this.set({ items });
  }

  /** What the person has picked so far. Those that were there before keep what was chosen for them. */
  list(files: readonly File[]): void {
    const known = new Map(this.state.items.map((item) => [item.file, item]));
    const items = files
      .filter((file) => !this.removed.has(file))
      .map((file) => known.get(file) ?? this.add(file));
    for (const item of known.values()) if (!items.includes(item)) release(item);
    this.set({ items });
  }

  private add(file: File): ComposerItem {
    const kind = kindOfFile(file);
    if (kind !== 'file') {
      probeMediaInfo(file, this.probes.signal).then(
        (info) => this.change(file, { info }),
        // It can still be sent as it is, and others may see it.
        () => this.change(file, { isReadable: false }),
      );
    }
    // As a page of its own, a drawing could do whatever this page can: it gets an address that does not allow that.
    const isDrawing = guessFileMime(file) === 'image/svg+xml';
    const url = isDrawing ? '' : URL.createObjectURL(file);
    if (isDrawing)
      void createMediaUrl(file, 'image').then((safe) => this.change(file, { url: safe }));
    return {
      ...defaultComposerFileState,
      file,
      url,
      kind,
      info: null,
      isReadable: true,
      isSpoiler: false,
    };
  }

  select(file: File): void {
    this.set({ selected: file });
  }

  setCaption(caption: string): void {
    this.set({ caption });
  }

  toggleSpoiler({ file, isSpoiler }: ComposerItem): void {
    this.change(file, { isSpoiler: !isSpoiler });
  }

  remove(file: File): void {
    this.removed.add(file);
    const items = this.state.items.filter((item) => {
      if (item.file === file) release(item);
      return item.file !== file;
    });
    this.set({ items });
  }

  /** The file has to be prepared again. */
  choose(
    item: ComposerItem,
    choice: Partial<Pick<ComposerFileState, 'edits' | 'quality' | 'imageQuality'>>,
  ): void {
    if (item.preparedUrl) URL.revokeObjectURL(item.preparedUrl);
    this.change(item.file, { ...choice, prepared: null, preparedUrl: null });
    this.set({ error: '' });
  }

  /**
   * Prepares simple files while their person still looks at them, so that one press sends them. What fails here is
   * told when they ask for it.
   */
  async prepareAhead(): Promise<void> {
    if (this.isAhead) return;
    this.isAhead = true;
    while (!this.running && !this.isClosed) {
      const item = this.state.items.find(
        (each) => !each.prepared && isSimple(each) && !this.notAhead.has(each.file),
      );
      if (!item) break;
      await this.prepareOneAhead(item).catch(() => this.notAhead.add(item.file));
    }
    this.isAhead = false;
  }

  private async prepareOneAhead(item: ComposerItem): Promise<void> {
    const prepared = await prepareFile(item, this.probes.signal, () => undefined);
    const preparedUrl = await createMediaUrl(prepared, messageTypeForMime(prepared.type));
    const now = this.state.items.find(({ file }) => file === item.file);
    const isSame =
      now?.prepared === null &&
      now.edits === item.edits &&
      now.quality === item.quality &&
      now.imageQuality === item.imageQuality;
    if (isSame && !this.running && !this.isClosed)
      this.change(item.file, { prepared, preparedUrl });
    else URL.revokeObjectURL(preparedUrl);
  }

  prepare(): Promise<void> {
    return this.run('prepare', text('Could not prepare these files.'), async (signal) => {
      for (const { file } of this.state.items) {
        const item = this.state.items.find((candidate) => candidate.file === file);
        if (!item || item.prepared) continue;
        try {
          const prepared = await prepareFile(item, signal, (progress) => this.set({ progress }));
          signal.throwIfAborted();
          const preparedUrl = await createMediaUrl(prepared, messageTypeForMime(prepared.type));
          this.change(file, { prepared, preparedUrl });
        } catch (error) {
          // What is said is about this one.
          if (!signal.aborted) this.select(file);
          throw error;
        }
        this.set({ progress: null });
      }
    });
  }

  /**
   * Sends one file after the other; `onSent` follows the last one. All are handed over at once: phones end pages in the
   * background, and what waits for its turn leaves from the next page only when the device has it.
   */
  send(target: SendTarget, onSent: () => void): Promise<void> {
    return this.run('send', text('Could not send these files. Try again.'), async (signal) => {
      this.failedCaption = '';
      let sent: Promise<void> | undefined;
      try {
        for (const item of this.state.items) {
          signal.throwIfAborted();
          const message = await describe(item);
          sent = this.sendFile({ ...target, ...message, signal, after: sent }, item.file);
          // Those behind it fail as well, and the last one tells why.
          sent.catch(() => undefined);
        }
      } finally {
        await sent;
      }
      this.close();
      onSent();
    });
  }

  private async sendFile(request: AttachmentUploadRequest, file: File): Promise<void> {
    const { after, localPreviewUrl = '', signal } = request;
    const caption = after ? '' : this.state.caption.trim();
    this.takeBackFailed(request, file);
    let reason = '';
    const isSent = await uploadAttachment({
      ...request,
      ...(caption && { caption }),
      onProgress: (progress) => this.set({ progress }),
      onError: (message) => {
        reason = message;
      },
    });
    if (isSent) {
      // What is typed from now on goes with the next file.
      if (caption) this.set({ caption: '' });
      // The last one stays in view while the preview leaves.
      if (this.state.items.length > 1) this.remove(file);
      return;
    }
    if (failedUploadOf(localPreviewUrl) === undefined) URL.revokeObjectURL(localPreviewUrl);
    else {
      this.failed.set(file, localPreviewUrl);
      this.failedCaption = caption;
    }
    await after;
    signal?.throwIfAborted();
    throw new UploadFailure(
      reason || text('One file could not be sent. The remaining files are still here.'),
    );
  }

  /** A failed message offers to send its file again, which would then arrive twice. */
  private takeBackFailed({ dialogId }: SendTarget, file: File): void {
    const previewUrl = this.failed.get(file);
    const operationId = previewUrl && failedUploadOf(previewUrl);
    if (operationId) cancelUpload(dialogId, operationId);
    this.failed.delete(file);
  }

  private async run(
    phase: 'prepare' | 'send',
    otherwise: string,
    work: (signal: AbortSignal) => Promise<void>,
  ): Promise<void> {
    if (this.running || this.state.items.length === 0) return;
    const running = new AbortController();
    this.running = running;
    this.set({ phase, progress: null, error: '' });
    try {
      await work(running.signal);
    } catch (error) {
      if (!running.signal.aborted && !isAbort(error)) {
        this.set({ error: reasonOf(error, otherwise) });
      }
    } finally {
      this.running = null;
      this.set({ phase: null, progress: null });
    }
  }

  cancel(): void {
    this.running?.abort();
  }

  /** Whoever takes the files back may still want to say it. */
  private giveBackCaption(): void {
    const words = this.state.caption.trim();
    if (words && words !== this.failedCaption && this.session?.ended.aborted === false)
      addEarlierText(this.dialogId, words);
  }

  /** Ends everything that is under way. What is on the screen stays there until the dialog has left. */
  close(): void {
    if (!this.isClosed) this.giveBackCaption();
    this.isClosed = true;
    this.probes.abort();
    this.cancel();
    for (const item of this.state.items) release(item);
  }
}

/** What its readers get, and what its message shows until then. */
async function describe({ prepared, kind, info, edits, isSpoiler }: ComposerItem) {
  if (prepared === null) throw new Error('The file has not been prepared');
  const type = messageTypeForMime(prepared.type);
  const size = kind === 'file' ? null : await probeRenderSize(prepared);
  const duration = kind === 'video' && info ? trimmedDuration(info, edits) : null;
  return {
    data: prepared,
    fileName: prepared.name,
    mimeType: prepared.type,
    type,
    meta: {
      ...size,
      ...(duration !== null && { dur: duration }),
      ...(isSpoiler && { spoiler: true }),
    },
    // Belongs to the message, which shows it for longer than this preview is open.
    localPreviewUrl: await createMediaUrl(prepared, type),
  };
}

function release({ url, preparedUrl }: ComposerItem): void {
  URL.revokeObjectURL(url);
  if (preparedUrl) URL.revokeObjectURL(preparedUrl);
}
