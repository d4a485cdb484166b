import { create } from 'zustand';
import { whenSessionEnds } from '@/session/accounts';
import { leavingTextIsStored, moveLeavingText, recordLeavingTexts } from './composerDrafts';

/** Begins the operations of edits, whose words stay beside the draft until they are saved. */
export const EDIT = 'edit:';
export const isEdit = (operationId: string) => operationId.startsWith(EDIT);

export const LEAVING_LOCK = 'osmire-leaving:';

interface UnsavedText {
  dialogId: number;
  text: string;
  /** Ends the lock that tells other tabs that somebody takes care of the text. */
  letGo: () => void;
}

/**
 * What stands beside the drafts, so that it outlives the page: texts on their way to the outbox, and what somebody types
 * for a conversation, but not as its draft, such as a change of an own message, an article, the words with a file that
 * only this page has, or those that the server has refused. By operation.
 */
export const useUnsavedTexts = create<Readonly<Record<string, UnsavedText>>>()(() => ({}));

/** `begin` runs once no other tab takes care of it. */
export function takeCareOf(operationId: string, begin?: () => Promise<void>) {
  let letGo: () => void = () => undefined;
  const isOver = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  void navigator.locks.request(LEAVING_LOCK + operationId, async () => {
    await begin?.();
    await isOver;
  });
  return { letGo };
}

/** Takes it out of this page, which has to let go of it once nothing more is stored of it. */
export function takeOut(operationId: string): UnsavedText | undefined {
  const { [operationId]: unsaved, ...others } = useUnsavedTexts.getState();
  if (unsaved !== undefined) useUnsavedTexts.setState(others, true);
  return unsaved;
}

function store(operationId: string): void {
  const unsaved = useUnsavedTexts.getState()[operationId];
  if (unsaved === undefined) return;
  moveLeavingText(unsaved.dialogId, operationId, unsaved.text);
  recordLeavingTexts(unsaved.dialogId, false);
}

export function keepUnsavedText(operationId: string, dialogId: number, text: string): void {
  const { letGo } =
    useUnsavedTexts.getState()[operationId] ??
    // Another tab that has ended the same operation has removed the words of both.
    takeCareOf(operationId, async () => store(operationId));
  useUnsavedTexts.setState({ [operationId]: { dialogId, text, letGo } });
  store(operationId);
}

/** Saved, sent or given up. */
export function endUnsavedText(operationId: string): void {
  const unsaved = takeOut(operationId);
  if (unsaved === undefined) return;
  const { dialogId, letGo } = unsaved;
  moveLeavingText(dialogId, operationId, null);
  recordLeavingTexts(dialogId, true);
  void leavingTextIsStored().then(letGo);
}

// Whoever signs in again finds them where they were.
whenSessionEnds(() => {
  for (const { letGo } of Object.values(useUnsavedTexts.getState())) letGo();
  useUnsavedTexts.setState({}, true);
});
