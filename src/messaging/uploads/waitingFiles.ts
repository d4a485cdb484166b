import * as v from 'valibot';
import { dialogType } from '@/contract/dialogs';
import { id } from '@/contract/fields';
import type { ChatMessage } from '@/contract/messages';
import {
  deleteSealedFile,
  describeSealedFile,
  type FilePlace,
  readAboutFile,
  readSealedFile,
  sealedFileNames,
  writeSealedFile,
} from '@/storage/sealedFiles';
import type { FileRequest, HeldFile } from './uploadRequest';

/*
 * What somebody has sent and the outbox does not have yet is stored with all that was chosen for it, so that it goes on
 * when its page is closed. It is sealed for this device alone, and for its readers when it leaves.
 */

export interface WaitingFile {
  request: FileRequest;
  /** What the conversation shows meanwhile. */
  row: ChatMessage;
  /** Only its author sends it again. */
  isFailed: boolean;
}

interface TabNews {
  userId: number;
  /** Absent where files have come that this tab may have to send one day. */
  cancelled?: { dialogId: number; operationId: string };
}

const otherTabs = new BroadcastChannel('osmire-files');

export function followOtherTabs(follow: (news: TabNews) => void): void {
  otherTabs.onmessage = ({ data }: MessageEvent<TabNews>) => follow(data);
}

const waitingFile = v.object({
  request: v.object({ dialogId: id, dialogType, fileName: v.string(), mimeType: v.string() }),
  row: v.object({ id: v.number(), dialogId: id, senderId: id, operationId: v.string() }),
  isFailed: v.boolean(),
});

function isValid(file: unknown, { userId, name }: FilePlace): file is WaitingFile {
  if (!v.is(waitingFile, file)) return false;
  const { request, row } = file;
  return row.senderId === userId && row.operationId === name && row.dialogId === request.dialogId;
}

const placeOf = ({ senderId, operationId }: ChatMessage): FilePlace => ({
  userId: senderId,
  name: operationId ?? '',
});

function describe(file: HeldFile, row: ChatMessage, isFailed = false): WaitingFile {
  const { data, localPreviewUrl, isStored, ...request } = file;
  const { _localPreviewUrl, ...shown } = row;
  return { request, row: shown, isFailed };
}

/** Tells a file that is being stored from one that a closed page has stored in part. */
const storingLock = ({ name }: FilePlace) => `osmire-storing:${name}`;

/** Rejects where the browser gives no room for it. */
export async function storeFile(
  file: HeldFile & { data: Blob },
  row: ChatMessage,
  signal: AbortSignal,
): Promise<void> {
  const place = placeOf(row);
  await navigator.locks.request(storingLock(place), () =>
    writeSealedFile(place, describe(file, row), file.data, signal),
  );
  otherTabs.postMessage({ userId: row.senderId } satisfies TabNews);
}

export async function noteFailure(
  file: HeldFile,
  row: ChatMessage,
  isFailed: boolean,
): Promise<void> {
  await describeSealedFile(placeOf(row), describe(file, row, isFailed));
  otherTabs.postMessage({ userId: row.senderId } satisfies TabNews);
}

async function readWaitingFile(place: FilePlace): Promise<WaitingFile | null> {
  const file = await readAboutFile(place);
  return isValid(file, place) ? file : null;
}

/** Null when another tab has sent it, or somebody has taken it back. */
export const findWaitingFile = (row: ChatMessage) => readWaitingFile(placeOf(row));

export const readFileOf = (row: ChatMessage, type: string) => readSealedFile(placeOf(row), type);

/** Whoever is at a file holds this, from its first byte on; the others wait, and go on when that tab is closed. */
export function takeCareOfFile(
  operationId: string,
  signal: AbortSignal,
  run: () => Promise<void>,
): Promise<void> {
  return navigator.locks.request(`osmire-file:${operationId}`, { signal }, run);
}

/** In the order in which they were sent. */
export async function readWaitingFiles(userId: number): Promise<WaitingFile[]> {
  const names = await sealedFileNames(userId);
  const readOne = async (name: string) => {
    const place = { userId, name };
    const file = await readWaitingFile(place);
    if (file !== null) return file;
    return navigator.locks.request(storingLock(place), { ifAvailable: true }, async (lock) => {
      if (lock === null) return null;
      // Another tab may have stored the rest meanwhile.
      const whole = await readWaitingFile(place);
      if (whole === null) await deleteSealedFile(place);
      return whole;
    });
  };
  const files = await Promise.all(names.map(readOne));
  return files.filter((file) => file !== null).sort((a, b) => b.row.id - a.row.id);
}

export const forgetFile = (row: ChatMessage) => deleteSealedFile(placeOf(row));

/** Other tabs may show it, or be at it. */
export async function forgetCancelledFile(
  userId: number,
  dialogId: number,
  operationId: string,
): Promise<void> {
  otherTabs.postMessage({ userId, cancelled: { dialogId, operationId } } satisfies TabNews);
  await deleteSealedFile({ userId, name: operationId });
}
