import { create } from 'zustand';
import type { ChatMessage } from '@/contract/messages';
import { whenSessionEnds } from '@/session/accounts';
import { currentSession, type Session } from '@/session/session';
import {
  draftsAreStored,
  leavingTextIsStored,
  moveLeavingText,
  recordLeavingTexts,
} from './composerDrafts';
import { EDIT, takeCareOf, type Waiting } from './unsentText';

interface UnsavedEdit extends Waiting {
  /** Names the message and its revision. What was changed elsewhere meanwhile is not written over. */
  operationId: string;
  text: string;
}

/**
 * By conversation, what somebody has typed into a message of their own and not saved. It is stored beside the draft, so
 * that it outlives the page.
 */
export const useUnsavedEdits = create<Readonly<Record<number, UnsavedEdit>>>()(() => ({}));

type Edited = Pick<ChatMessage, 'id' | 'dialogId' | 'revision'>;

const operationOf = ({ id, revision = 1 }: Edited) => `${EDIT}${id}:${revision}`;

const find = (message: Edited): UnsavedEdit | undefined => {
  const edit = useUnsavedEdits.getState()[message.dialogId];
  return edit?.operationId === operationOf(message) ? edit : undefined;
};

/** The message in whose place it was typed, as it was then. */
export function editedMessage(dialogId: number): Edited | null {
  const operationId = useUnsavedEdits.getState()[dialogId]?.operationId;
  if (operationId === undefined) return null;
  const [id, revision] = operationId.slice(EDIT.length).split(':').map(Number);
  return { id: id ?? 0, dialogId, revision };
}

/** Undefined when nothing was typed into the message as it is. */
export const unsavedWords = (message: Edited): string | undefined => find(message)?.text;

export function keepUnsavedWords(message: Edited, text: string): void {
  const { dialogId } = message;
  const operationId = operationOf(message);
  const before = useUnsavedEdits.getState()[dialogId];
  const isSame = before?.operationId === operationId;
  if (!isSame) end(dialogId);
  const { letGo } = isSame ? before : takeCareOf(operationId);
  useUnsavedEdits.setState({ [dialogId]: { operationId, text, letGo } });
  moveLeavingText(dialogId, operationId, text);
  recordLeavingTexts(dialogId, false);
}

/** Saved or given up. */
export function endUnsavedEdit(message: Edited): void {
  if (find(message)) end(message.dialogId);
}

function end(dialogId: number): void {
  const { [dialogId]: edit, ...others } = useUnsavedEdits.getState();
  if (edit === undefined) return;
  const { operationId, letGo } = edit;
  useUnsavedEdits.setState(others, true);
  moveLeavingText(dialogId, operationId, null);
  recordLeavingTexts(dialogId, true);
  void leavingTextIsStored(operationId).then(letGo);
}

let searched: Session | null = null;

/** Finds the edits of pages that were closed; those of a page that is open once it closes. */
export async function findUnsavedEdits(): Promise<void> {
  const session = currentSession();
  if (session === null || session === searched) return;
  searched = session;
  const { userId, ended } = session;
  const load = async () => {
    await draftsAreStored();
    const { loadLeavingTexts } = await import('./draftRecords');
    const texts = await loadLeavingTexts(userId);
    return texts.filter(({ operationId }) => operationId.startsWith(EDIT));
  };
  for (const { dialogId, operationId } of await load()) {
    const { letGo } = takeCareOf(operationId, async () => {
      // Another page may have gone on with it, or ended it.
      const edit = (await load()).find((each) => each.operationId === operationId);
      const isFree = useUnsavedEdits.getState()[dialogId] === undefined;
      if (edit === undefined || ended.aborted || !isFree) letGo();
      else useUnsavedEdits.setState({ [dialogId]: { operationId, text: edit.text, letGo } });
    });
  }
}

// Whoever signs in again finds them where they were.
whenSessionEnds(() => {
  for (const { letGo } of Object.values(useUnsavedEdits.getState())) letGo();
  useUnsavedEdits.setState({}, true);
});
