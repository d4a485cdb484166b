import { create } from 'zustand';
import { whenSessionEnds } from '@/session/accounts';
import { leavingTextIsStored, moveLeavingText, recordLeavingTexts } from './composerDrafts';
import { takeCareOf, type Waiting } from './unsentText';

interface UnsavedText extends Waiting {
  dialogId: number;
  text: string;
}

/**
 * What somebody types for a conversation, but not as its draft: a change of an own message, an article, the words with a
 * file that only this page has, or those that the server has refused. It is stored beside the draft, so that it outlives
 * the page. By operation.
 */
export const useUnsavedTexts = create<Readonly<Record<string, UnsavedText>>>()(() => ({}));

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
  const { [operationId]: unsaved, ...others } = useUnsavedTexts.getState();
  if (unsaved === undefined) return;
  const { dialogId, letGo } = unsaved;
  useUnsavedTexts.setState(others, true);
  moveLeavingText(dialogId, operationId, null);
  recordLeavingTexts(dialogId, true);
  void leavingTextIsStored(operationId).then(letGo);
}

// Whoever signs in again finds them where they were.
whenSessionEnds(() => {
  for (const { letGo } of Object.values(useUnsavedTexts.getState())) letGo();
  useUnsavedTexts.setState({}, true);
});
