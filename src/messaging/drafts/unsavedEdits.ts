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
  dialogId: number;
  text: string;
}

/**
 * What somebody has typed into messages of their own and not saved. It is stored beside the draft, so that it outlives
 * the page. The name of each edit tells the message and its revision: what was changed elsewhere meanwhile is not
 * written over.
 */
export const useUnsavedEdits = create<Readonly<Record<string, UnsavedEdit>>>()(() => ({}));

type Edited = Pick<ChatMessage, 'id' | 'dialogId' | 'revision'>;

const operationOf = ({ id, revision = 1 }: Edited) => `${EDIT}${id}:${revision}`;

/** The last message into which something was typed here, as it was then. */
export function editedMessage(dialogId: number): Edited | null {
  const edits = Object.entries(useUnsavedEdits.getState());
  const [operationId] = edits.findLast(([, edit]) => edit.dialogId === dialogId) ?? [];
  if (operationId === undefined) return null;
  const [id, revision] = operationId.slice(EDIT.length).split(':').map(Number);
  return { id: id ?? 0, dialogId, revision };
}

/** Undefined when nothing was typed into the message as it is. */
export const unsavedWords = (message: Edited): string | undefined =>
  useUnsavedEdits.getState()[operationOf(message)]?.text;

function store(operationId: string): void {
  const edit = useUnsavedEdits.getState()[operationId];
  if (edit === undefined) return;
  moveLeavingText(edit.dialogId, operationId, edit.text);
  recordLeavingTexts(edit.dialogId, false);
}

export function keepUnsavedWords(message: Edited, text: string): void {
  const { dialogId } = message;
  const operationId = operationOf(message);
  const { letGo } =
    useUnsavedEdits.getState()[operationId] ??
    // Another tab that has ended its edit of this message has removed the words of both.
    takeCareOf(operationId, async () => store(operationId));
  useUnsavedEdits.setState({ [operationId]: { dialogId, text, letGo } });
  store(operationId);
}

/** Saved or given up. */
export function endUnsavedEdit(message: Edited): void {
  const operationId = operationOf(message);
  const { [operationId]: edit, ...others } = useUnsavedEdits.getState();
  if (edit === undefined) return;
  const { dialogId, letGo } = edit;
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
      const isFree = useUnsavedEdits.getState()[operationId] === undefined;
      if (edit === undefined || ended.aborted || !isFree) letGo();
      else useUnsavedEdits.setState({ [operationId]: { dialogId, text: edit.text, letGo } });
    });
  }
}

// Whoever signs in again finds them where they were.
whenSessionEnds(() => {
  for (const { letGo } of Object.values(useUnsavedEdits.getState())) letGo();
  useUnsavedEdits.setState({}, true);
});
