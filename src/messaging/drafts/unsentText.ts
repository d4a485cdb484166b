import { whenAccountLeaves } from '@/session/accounts';
import { useChatUiStore } from './chatUiStore';
import { writeDraftsNow } from './composerDrafts';

/**
 * The field of a conversation empties as soon as its text is on its way, but the text may still wait for keys or a
 * connection. Until it is sent it stands in the stored draft, before what has been typed since: a page that is
 * closed meanwhile loses no word.
 */
interface Unsent {
  waiting: readonly { text: string }[];
  typed: string;
  /** What has come back to the field, and stands at the beginning of `typed` unless somebody changed it. */
  returned: string;
}

/** Only of conversations in which something waits. In all others the stored draft is what is typed. */
const unsent = new Map<number, Unsent>();

const joined = (...texts: readonly string[]) => texts.filter((text) => text !== '').join('\n');

/** Texts stand in the order in which they were written. */
function withEarlier({ typed, returned }: Unsent, texts: readonly string[]): string {
  const isThere = returned !== '' && (typed === returned || typed.startsWith(`${returned}\n`));
  if (!isThere) return joined(...texts, typed);
  return joined(returned, ...texts, typed.slice(returned.length + 1));
}

function save(dialogId: number, state: Unsent): void {
  if (state.waiting.length > 0) unsent.set(dialogId, state);
  else unsent.delete(dialogId);
  const texts = state.waiting.map(({ text }) => text);
  useChatUiStore.getState().setDraft(dialogId, withEarlier(state, texts));
}

/** For what is not typed: a text that has left must not stand in the stored draft of a page that closes now. */
function saveNow(dialogId: number, state: Unsent): void {
  save(dialogId, state);
  writeDraftsNow();
}

function stateOf(dialogId: number): Unsent {
  const typed = useChatUiStore.getState().getDraft(dialogId);
  return unsent.get(dialogId) ?? { waiting: [], typed, returned: '' };
}

/** What belongs into the field of the conversation. It changes with the drafts of `useChatUiStore`. */
export function typedText(dialogId: number): string {
  return stateOf(dialogId).typed;
}

export function setTypedText(dialogId: number, typed: string): void {
  save(dialogId, { ...stateOf(dialogId), typed });
}

/** For a draft that was stored earlier, and is found only when somebody may be writing already. */
export function addEarlierText(dialogId: number, text: string): void {
  setTypedText(dialogId, joined(text, typedText(dialogId)));
}

export interface WaitingText {
  sent: () => void;
  /** Gives the text back to the field; true when it stands there alone. */
  failed: () => boolean;
}

/** Empties the field; its text waits in the stored draft. */
export function startSending(dialogId: number, text: string): WaitingText {
  const own = { text };
  const { waiting } = stateOf(dialogId);
  saveNow(dialogId, { waiting: [...waiting, own], typed: '', returned: '' });

  /** Null when the account has left meanwhile. */
  const leave = () => {
    const state = unsent.get(dialogId);
    if (!state?.waiting.includes(own)) return null;
    return { ...state, waiting: state.waiting.filter((each) => each !== own) };
  };
  return {
    sent: () => {
      const state = leave();
      if (state) saveNow(dialogId, state);
    },
    failed: () => {
      const state = leave();
      if (!state) return false;
      const typed = withEarlier(state, [text]);
      const returned = typed.startsWith(joined(state.returned, text))
        ? joined(state.returned, text)
        : text;
      saveNow(dialogId, { ...state, typed, returned });
      return typed === text;
    },
  };
}

whenAccountLeaves(() => unsent.clear());
