import type { ChatMessage } from '@/contract/messages';
import { whenHistoryIsForgotten } from '@/messaging/store/forgetMessages';
import { goOnAfter } from '@/messaging/store/localMessage';
import { useMessageStore } from '@/messaging/store/messageStore';
import { currentSession, isSignedIn, type Session } from '@/session/session';
import {
  cancelUpload,
  filesAreTakenUp,
  forgetUpload,
  holdNewFiles,
  uploadControllers,
  uploadPreviewUrls,
  uploadRetryRequests,
  uploadsTo,
} from './uploadRegistry';
import type { HeldFile } from './uploadRequest';
import { followOtherTabs, readFileOf, readWaitingFiles, type WaitingFile } from './waitingFiles';

/** Of larger ones the row shows no picture until they are sent: nobody should wait for that, or run out of memory. */
const LARGEST_PREVIEW = 33_554_432;
/** Anything else could run as a page. */
const PICTURE_OR_SOUND = /^(audio|video|image)\/(?!svg)/;

/** How long a new file is left to the tab in which it was sent, in milliseconds. */
const PATIENCE = 3000;

/** For which session the files of earlier pages are on their way. */
let takenUpFor: Session | null = null;

interface TakenFile {
  file: HeldFile;
  row: ChatMessage;
  operationId: string;
}

const isStillWaiting = ({ file, operationId }: TakenFile) =>
  uploadRetryRequests.get(operationId) === file;

async function showPreview(taken: TakenFile): Promise<void> {
  const { file, row, operationId } = taken;
  if (!PICTURE_OR_SOUND.test(file.mimeType) || (row.fileSize ?? 0) > LARGEST_PREVIEW) return;
  const data = await readFileOf(row, file.mimeType);
  if (!isStillWaiting(taken)) return;
  const url = URL.createObjectURL(data);
  Object.assign(file, { data, localPreviewUrl: url });
  uploadPreviewUrls.set(operationId, url);
  useMessageStore.getState().patchMessage(row.dialogId, row.id, { _localPreviewUrl: url });
}

/** One after the other: each has to be read and opened. */
async function showPreviews(files: readonly TakenFile[]): Promise<void> {
  for (const taken of files) await showPreview(taken).catch(() => undefined);
}

/** Shows a file in its conversation, and what can be done about it. */
function show({ request, row, isFailed }: WaitingFile): TakenFile {
  const { dialogId, operationId } = row;
  const taken = { file: { ...request, isStored: true }, row, operationId: operationId ?? '' };
  const { addOptimistic, setSendStatus } = useMessageStore.getState();
  uploadRetryRequests.set(taken.operationId, taken.file);
  goOnAfter(-row.id);
  addOptimistic(dialogId, row);
  setSendStatus(dialogId, taken.operationId, isFailed ? 'failed' : 'sending');
  return taken;
}

async function takeUp(session: Session): Promise<void> {
  const files = await readWaitingFiles(session.userId);
  if (session.ended.aborted) return;
  // What had failed here may have been sent again in another tab.
  const isNew = ({ row, isFailed }: WaitingFile) =>
    !(isFailed ? uploadRetryRequests : uploadControllers).has(row.operationId ?? '');
  const found = files.filter(isNew);
  const failed = found.filter(({ isFailed }) => isFailed).map(show);
  const waiting = found.filter(({ isFailed }) => !isFailed).map(show);
  void showPreviews([...waiting, ...failed]);
  if (waiting.length === 0) return;
  const { Upload } = await import('./upload');
  if (session.ended.aborted) return;
  for (const taken of waiting.filter(isStillWaiting)) {
    void new Upload(session, taken.file, taken.row).run();
  }
}

/** One tab after the other, so that none gets a file while another has an earlier one. */
function takeUpInTurn(session: Session): void {
  takenUpFor = session;
  const turn = navigator.locks.request(`osmire-files:${session.userId}`, () => takeUp(session));
  holdNewFiles(turn);
  turn.catch(() => {
    // Without a network not all code may be there.
    takenUpFor = null;
  });
}

/** Goes on with the files that an earlier page of the account could not send. */
export function takeUpFiles(): Promise<void> {
  const session = currentSession();
  if (session !== null && session !== takenUpFor) takeUpInTurn(session);
  return filesAreTakenUp();
}

followOtherTabs(({ userId, cancelled }) => {
  if (!isSignedIn(userId)) return;
  if (cancelled) return forgetUpload(cancelled.dialogId, cancelled.operationId);
  setTimeout(() => {
    const session = currentSession(userId);
    if (session !== null) takeUpInTurn(session);
  }, PATIENCE);
});

whenHistoryIsForgotten((_, dialogId, untilMessageId) => {
  if (untilMessageId !== undefined) return;
  for (const operationId of uploadsTo(dialogId)) cancelUpload(dialogId, operationId);
});
