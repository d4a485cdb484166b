import type { ChatMessage } from '@/contract/messages';
import { currentSession, type Session } from '@/session/session';
import { draftsAreStored } from './composerDrafts';
import type { LeavingText } from './draftRecords';
import {
  EDIT,
  endUnsavedText,
  isEdit,
  keepUnsavedText,
  takeCareOf,
  useUnsavedTexts,
} from './unsavedTexts';

type Edited = Pick<ChatMessage, 'id' | 'dialogId' | 'revision'>;

/** Names the message and its revision: what was changed elsewhere meanwhile is not written over. */
const operationOf = ({ id, revision = 1 }: Edited) => `${EDIT}${id}:${revision}`;

/** The last message into which something was typed here, as it was then. */
export function editedMessage(dialogId: number): Edited | null {
  const texts = Object.entries(useUnsavedTexts.getState());
  const [operationId] =
    texts.findLast(([id, text]) => text.dialogId === dialogId && isEdit(id)) ?? [];
  if (operationId === undefined) return null;
  const [id, revision] = operationId.slice(EDIT.length).split(':').map(Number);
  return { id: id ?? 0, dialogId, revision };
}

/** Undefined when nothing was typed into the message as it is. */
export const unsavedWords = (message: Edited): string | undefined =>
  useUnsavedTexts.getState()[operationOf(message)]?.text;

export const keepUnsavedWords = (message: Edited, text: string) =>
  keepUnsavedText(operationOf(message), message.dialogId, text);

export const endUnsavedEdit = (message: Edited) => endUnsavedText(operationOf(message));

async function loadEdits(userId: number) {
  await draftsAreStored();
  const { loadLeavingTexts } = await import('./draftRecords');
  const texts = await loadLeavingTexts(userId);
  return texts.filter(({ operationId }) => isEdit(operationId));
}

/** Resolves once somebody looks at this page. */
function isLookedAt(): Promise<void> {
  return new Promise((resolve) => {
    const seen = new AbortController();
    const look = () => {
      if (document.hidden) return;
      seen.abort();
      resolve();
    };
    document.addEventListener('visibilitychange', look, { signal: seen.signal });
    look();
  });
}

let search: { session: Session; found: Promise<void> } | null = null;

/** The next conversation that is opened looks again. */
const searchAgain = () => {
  search = null;
};

async function takeOver(session: Session, found: LeavingText): Promise<void> {
  const { dialogId, operationId } = found;
  await isLookedAt();
  if (session.ended.aborted) return;
  const { letGo } = takeCareOf(operationId, async () => {
    if (document.hidden) {
      // The page that had it is being loaded again, in front of somebody who goes on there.
      letGo();
      void takeOver(session, found);
      return;
    }
    // Another page may have gone on with it, or ended it.
    const edits = await loadEdits(session.userId).catch(searchAgain);
    const { text } = edits?.find((each) => each.operationId === operationId) ?? {};
    const isFree = useUnsavedTexts.getState()[operationId] === undefined;
    if (text === undefined || session.ended.aborted || !isFree) letGo();
    else useUnsavedTexts.setState({ [operationId]: { dialogId, text, letGo } });
  });
}

async function findEdits(session: Session): Promise<void> {
  for (const edit of await loadEdits(session.userId)) void takeOver(session, edit);
}

/** Finds the edits of pages that were closed; those of a page that is open once it closes. */
export function findUnsavedEdits(): Promise<void> {
  const session = currentSession();
  if (session === null) return Promise.resolve();
  if (search?.session === session) return search.found;
  const found = findEdits(session);
  search = { session, found };
  found.catch(searchAgain);
  return found;
}
