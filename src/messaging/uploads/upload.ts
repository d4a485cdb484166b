import { ApiError } from '@/api/errors';
import { isSocketConnected } from '@/api/socket';
import type { ChatMessage } from '@/contract/messages';
import { areKeysMissing, whenKeysAreThere } from '@/crypto/identity/ownKeys';
import { TaskChains } from '@/lib/taskChains';
import { uploadDialogFile } from '@/messaging/api/messages';
import { endUnsavedText, keepUnsavedText } from '@/messaging/drafts/unsavedTexts';
import {
  cancelOutboxItem,
  enqueueOutgoingMessage,
  isQueuedOrSent,
} from '@/messaging/outbox/outbox';
import { warnOfSkippedMembers } from '@/messaging/send/sealOutgoing';
import { deviceFull } from '@/messaging/send/sendError';
import { untilAnswered } from '@/messaging/send/untilAnswered';
import { isAway } from '@/messaging/store/connectionStatusStore';
import { useMessageStore } from '@/messaging/store/messageStore';
import { setBusy } from '@/page/busy';
import { askBeforeClosing } from '@/page/unsavedWork';
import { useAuthStore } from '@/session/authStore';
import type { Session } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { prepareAttachment, requireSendableSize } from './prepareAttachment';
import { isLineLost, reportFailure } from './uploadFailure';
import {
  cancelUpload,
  filesAreTakenUp,
  uploadControllers,
  uploadPreviewUrls,
  uploadRetryRequests,
  uploadsTo,
} from './uploadRegistry';
import type { HeldFile, UploadWatch } from './uploadRequest';
import {
  findWaitingFile,
  forgetFile,
  noteFailure,
  readFileOf,
  storeFile,
  takeCareOfFile,
} from './waitingFiles';

/** How long whoever has sent a file looks on while the line is broken, in milliseconds. */
const PATIENCE = 1000;
/** A line may break several times during one film. */
const RENEWALS = 4;

/** Files of one conversation arrive in the order in which they were sent. */
const turns = new TaskChains<number>();
/** One after the other: what is stored to its end survives the page, and the memory of a phone is small. */
const storings = new TaskChains<number>();

const store = () => useMessageStore.getState();

// A file that is still being stored, or for which there was no room.
askBeforeClosing('files', () => [...uploadRetryRequests.values()].some((file) => !file.isStored));

/** What was picked may have been changed or deleted since; the device keeps it as it was sent. */
async function readData({ data, isStored, mimeType }: HeldFile, row: ChatMessage): Promise<Blob> {
  try {
    await data?.slice(0, 1).arrayBuffer();
    if (data) return data;
  } catch (error) {
    if (!isStored) throw error;
  }
  return readFileOf(row, mimeType);
}

/** Of a file that is sent behind another. */
interface Turn {
  after: Promise<void>;
  /** Shows the file in its conversation. */
  show: () => void;
}

/** One file on its way to the outbox. */
export class Upload {
  private readonly operationId: string;
  private readonly controller = new AbortController();
  private readonly signal: AbortSignal;
  private isBehind = false;
  /** Whether this device has it, so that the page may close. */
  private stored = Promise.resolve(true);
  private readonly storing = new AbortController();
  private isRetry = false;
  private isAlone = false;
  /** An earlier page has sent it, or an earlier try has failed. */
  private readonly isOld: boolean;
  private letGo: (isSent: boolean) => void = () => undefined;
  private patience: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly session: Session,
    private readonly file: HeldFile,
    private readonly row: ChatMessage,
    private watch: UploadWatch = {},
    private readonly turn?: Turn,
  ) {
    this.operationId = row.operationId ?? '';
    this.isOld = file.isStored === true;
    this.signal = AbortSignal.any([this.controller.signal, session.ended]);
    if (turn === undefined) this.begin();
    uploadControllers.set(this.operationId, this.controller);
    watch.signal?.addEventListener('abort', this.cancel);
    turn?.after.catch(this.cancel);
  }

  private readonly cancel = () => cancelUpload(this.file.dialogId, this.operationId);

  /** From here on its row stands for it. */
  private begin(): void {
    const { dialogId, localPreviewUrl } = this.file;
    this.isBehind = uploadsTo(dialogId).some((other) => uploadControllers.has(other));
    uploadRetryRequests.set(this.operationId, this.file);
    if (localPreviewUrl) uploadPreviewUrls.set(this.operationId, localPreviewUrl);
  }

  /** Until then it is only stored, in the care of this page. */
  private async waitForTurn({ after, show }: Turn): Promise<void> {
    await after;
    this.signal.throwIfAborted();
    show();
    this.begin();
    const { data } = this.file;
    // Those before it may have made room.
    if (data) this.stored = this.stored.then((isStored) => isStored || this.keep(data));
    if (this.isBehind) void this.goOnAlone();
  }

  /** True when the message is queued, or waits for that without anybody's help; a failure has been reported by then. */
  run({ isRetry = false } = {}): Promise<boolean> {
    this.isRetry = isRetry;
    return new Promise((resolve) => {
      this.letGo = resolve;
      this.signal.addEventListener('abort', () => resolve(false));
      void this.carry().then(resolve);
      if (this.isBehind) void this.goOnAlone();
    });
  }

  /** No new release may reload the page while an upload is half done. */
  private setUnderWay(isUnderWay: boolean): void {
    setBusy(`upload ${this.operationId}`, isUnderWay);
  }

  private keepCaption(): void {
    const { caption, dialogId, isStored } = this.file;
    if (caption && !isStored) keepUnsavedText(this.operationId, dialogId, caption);
  }

  private async keep(data: Blob): Promise<boolean> {
    const { file, row, operationId } = this;
    this.keepCaption();
    try {
      const signal = AbortSignal.any([this.signal, this.storing.signal]);
      await storings.run(file.dialogId, () => storeFile({ ...file, data }, row, signal));
    } catch {
      return false;
    }
    file.isStored = true;
    endUnsavedText(operationId);
    return true;
  }

  /** Nobody has to look on while it waits: its row stands for it from here on. */
  private async goOnAlone(): Promise<void> {
    if (this.isAlone) return;
    this.isAlone = true;
    const isStored = await this.stored;
    if (uploadControllers.get(this.operationId) !== this.controller) return;
    if (!isStored) {
      toast.warning(
        'Keep Osmire open until this file is sent',
        'This device has no room left to store it.',
      );
    }
    this.watch.signal?.removeEventListener('abort', this.cancel);
    this.watch = {};
    this.letGo(true);
  }

  private async carry(): Promise<boolean> {
    const { file, signal, operationId } = this;
    const { dialogId, data, isStored } = file;
    try {
      if (data) requireSendableSize(data);
      if (data && !isStored) this.stored = this.keep(data);
      // What an earlier page has left was sent before.
      if (!isStored) await filesAreTakenUp();
      await takeCareOfFile(operationId, signal, async () => {
        if (this.turn) await this.waitForTurn(this.turn);
        await turns.run(dialogId, () => this.takeTurn());
      });
      return !this.controller.signal.aborted;
    } catch (error) {
      if (signal.aborted) return false;
      store().setSendStatus(dialogId, operationId, 'failed');
      reportFailure(error, this.watch);
      return false;
    } finally {
      clearTimeout(this.patience);
      this.watch.signal?.removeEventListener('abort', this.cancel);
      if (uploadControllers.get(operationId) === this.controller) {
        uploadControllers.delete(operationId);
      }
    }
  }

  private async takeTurn(): Promise<void> {
    const { session, file, row, signal, operationId } = this;
    const { dialogId } = row;
    const left = file.isStored ? await findWaitingFile(row) : undefined;
    if (left?.isFailed && !this.isRetry) {
      store().setSendStatus(dialogId, operationId, 'failed');
      return;
    }
    const operation = { userId: session.userId, dialogId, tempId: operationId };
    const isDone = left === null || (left && (await isQueuedOrSent(operation)));
    const patience = { isUnanswered: isLineLost, ended: signal, renewals: RENEWALS };
    try {
      if (!isDone) await untilAnswered(() => this.attempt(), patience);
    } catch (error) {
      const isKept = !signal.aborted && (await this.stored);
      if (isKept) await noteFailure(file, row, true).catch(() => undefined);
      throw error;
    }
    // From here on the outbox sends it again: a second upload would be a second message.
    uploadRetryRequests.delete(operationId);
    this.storing.abort();
    await this.stored;
    endUnsavedText(operationId);
    await forgetFile(row).catch(() => undefined);
  }

  private async attempt(): Promise<void> {
    const { session, file, signal } = this;
    signal.throwIfAborted();
    clearTimeout(this.patience);
    // Some browsers take a device for offline that is not.
    if (isAway() && !isSocketConnected()) {
      void this.goOnAlone();
      throw new ApiError(0);
    }
    // Another device may have replaced them meanwhile.
    const canWait = (this.isAlone || this.isOld) && file.dialogType !== 'channel';
    if (canWait) await whenKeysAreThere(session.userId);
    signal.throwIfAborted();
    // A tab without a connection keeps nobody else from sending.
    const turn = `osmire-files:${session.userId}:${file.dialogId}`;
    const sending = navigator.locks.request(turn, { signal }, async () => {
      this.setUnderWay(true);
      try {
        await this.send();
      } catch (error) {
        // What was uploaded before the line broke is gone.
        this.showProgress(0);
        if (isLineLost(error)) this.patience = setTimeout(() => this.goOnAlone(), PATIENCE);
        throw error;
      } finally {
        this.setUnderWay(false);
      }
    });
    try {
      await sending;
    } catch (error) {
      // Who comes back to the network may hear in the middle of it that they have been replaced.
      if (!canWait || !areKeysMissing(session.userId)) throw error;
      await this.attempt();
    }
  }

  private showProgress(fraction: number): void {
    const { dialogId, id } = this.row;
    store().patchMessage(dialogId, id, { _uploadProgress: fraction });
    this.watch.onProgress?.(fraction);
  }

  /** Encrypts, uploads and queues it. */
  private async send(): Promise<void> {
    const { session, file, row, signal, operationId } = this;
    const { userId } = session;
    const { dialogId, dialogType, type } = file;
    const data = await readData(file, row);
    const prepared = await prepareAttachment(userId, { ...file, data }, operationId, signal);
    signal.throwIfAborted();
    const ready = { ...row, ...prepared.row };
    store().addOptimistic(dialogId, ready);

    const onProgress = (fraction: number) => this.showProgress(fraction);
    const answer = await uploadDialogFile(dialogId, prepared.form, { onProgress, signal });
    signal.throwIfAborted();
    if (!answer?.fileUrl) throw new Error('The server did not say where the file is');
    const { fileUrl, fileName, fileSize } = answer;
    const address = dialogType === 'channel' ? { fileUrl, fileName, fileSize } : { fileUrl };
    const optimistic = { ...ready, ...address, _uploadProgress: 1 };
    store().addOptimistic(dialogId, optimistic);
    const isQueued = await enqueueOutgoingMessage({
      userId,
      sessionVersion: useAuthStore.getState().sessionVersion,
      tempId: operationId,
      dialogId,
      dialogType,
      payload: { dialogId, type, tempId: operationId, ...prepared.payload, ...address },
      optimistic,
      sealedBy: prepared.sealedBy,
    });
    // Nothing is queued for an account that has left.
    signal.throwIfAborted();
    if (!isQueued) {
      // The file stays here, from where it can be sent again: the outbox would lose it with the page.
      await cancelOutboxItem(operationId);
      this.keepCaption();
      throw deviceFull();
    }
    warnOfSkippedMembers(prepared.skippedMembers);
  }
}
