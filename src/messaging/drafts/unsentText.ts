import { whenAccountLeaves } from '@/session/accounts';
import { isSignedIn } from '@/session/session';
import { useChatUiStore } from './chatUiStore';
import {
  draftsAreStored,
  type FollowDraft,
  leavingTextIsStored,
  moveLeavingText,
  tellReturnedText,
  writeDraftsNow,
} from './composerDrafts';
import type { LeavingText } from './draftRecords';

/**
 * The field of a conversation empties as soon as its text is on its way, but the text may still wait for keys or a
 * connection. Until its message is in the outbox, it is stored beside the draft: a page that is closed meanwhile loses
 * no word, and the next one brings back none that has been sent.
 */
export interface Waiting {
  /** Ends the lock that tells other tabs that somebody takes care of the text. */
  letGo: () => void;
}

interface Unsent {
  waiting: readonly Waiting[];
  /** What has come back to the field, and stands at its beginning unless somebody changed it. */
  returned: string;
}

/** Only of conversations in which something waits. */
const unsent = new Map<number, Unsent>();

export const isTextWaiting = () => [...unsent.values()].some(({ waiting }) => waiting.length > 0);

/** Begins the operations of edits, whose words stay beside the draft until they are saved. */
export const EDIT = 'edit:';

export const LEAVING_LOCK = 'osmire-leaving:';
const lockOf = (operationId: string) => LEAVING_LOCK + operationId;

/** `begin` runs once no other tab takes care of it. */
export function takeCareOf(operationId: string, begin?: () => Promise<void>): Waiting {
  let letGo: () => void = () => undefined;
  const isOver = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  void navigator.locks.request(lockOf(operationId), async () => {
    await begin?.();
    await isOver;
  });
  return { letGo };
}

const joined = (...texts: readonly string[]) => texts.filter((text) => text !== '').join('\n');

/** Texts stand in the order in which they were written. */
function withReturned(typed: string, returned: string, text: string): string {
  const isThere = returned !== '' && (typed === returned || typed.startsWith(`${returned}\n`));
  if (!isThere) return joined(text, typed);
  return joined(returned, text, typed.slice(returned.length + 1));
}

/** Puts a text that was not sent into its field again, behind `returned`, and answers what stands there then. */
function giveBack(dialogId: number, operationId: string, text: string, returned = ''): string {
  const { getDraft, setDraft } = useChatUiStore.getState();
  const typed = withReturned(getDraft(dialogId), returned, text);
  moveLeavingText(dialogId, operationId, null);
  setDraft(dialogId, typed);
  tellReturnedText({ dialogId, text, returned, operationId });
  writeDraftsNow();
  return typed;
}

/** Shows what another tab has made of a draft. Who types here goes on, and gets only what has come back there. */
export const followDraft: FollowDraft = ({ dialogId, text, returned }, isTyping) => {
  const { getDraft, setDraft, showDraft } = useChatUiStore.getState();
  const next = returned === undefined ? text : withReturned(getDraft(dialogId), returned, text);
  if (!isTyping) showDraft(dialogId, next);
  else if (returned !== undefined) setDraft(dialogId, next);
};

/** For a text that was stored earlier, and is found only when somebody may be writing already. */
export function addEarlierText(dialogId: number, text: string): void {
  const { getDraft, setDraft } = useChatUiStore.getState();
  setDraft(dialogId, joined(text, getDraft(dialogId)));
}

/** For a text that was begun elsewhere, and goes on in the field. */
export function addLaterText(dialogId: number, text: string): void {
  const { getDraft, setDraft } = useChatUiStore.getState();
  if (text !== '') setDraft(dialogId, joined(getDraft(dialogId), text));
}

export interface WaitingText {
  /** The one of its message. With it, the outbox takes the text over. */
  operationId: string;
  sent: () => void;
  /** Gives the text back to the field; true when it stands there alone. */
  failed: () => boolean;
}

/** Empties the field. */
export function startSending(dialogId: number, text: string): WaitingText {
  const operationId = crypto.randomUUID();
  const own = takeCareOf(operationId);
  const { waiting = [] } = unsent.get(dialogId) ?? {};
  unsent.set(dialogId, { waiting: [...waiting, own], returned: '' });
  moveLeavingText(dialogId, operationId, text);
  useChatUiStore.getState().clearDraft(dialogId);

  /** Null when the account has left meanwhile. */
  const leave = () => {
    const state = unsent.get(dialogId);
    if (!state?.waiting.includes(own)) return null;
    const others = state.waiting.filter((each) => each !== own);
    if (others.length > 0) unsent.set(dialogId, { ...state, waiting: others });
    else unsent.delete(dialogId);
    return state;
  };
  return {
    operationId,
    sent: () => {
      leave();
      own.letGo();
    },
    failed: () => {
      const state = leave();
      if (!state) return false;
      const typed = giveBack(dialogId, operationId, text, state.returned);
      const returned = joined(state.returned, text);
      const others = unsent.get(dialogId);
      if (others) others.returned = typed.startsWith(returned) ? returned : text;
      // Another tab would still find it beside the draft.
      void leavingTextIsStored(operationId).then(own.letGo);
      return typed === text;
    },
  };
}

/** What other tabs have left here, by conversation. */
const inherited = new Map<number, LeavingText[]>();

/** Behind those that were written before it, in whatever order their tabs close. */
function inherit(left: LeavingText & { text: string }): void {
  const { dialogId, operationId, text, leftAt } = left;
  const others = inherited.get(dialogId) ?? [];
  const earlier = others.filter((each) => each.leftAt < leftAt).map((each) => each.text ?? '');
  giveBack(dialogId, operationId, text, joined(...earlier));
  inherited.set(
    dialogId,
    [...others, left].sort((a, b) => a.leftAt - b.leftAt),
  );
}

/** Operations of other tabs, for whose end this one waits. */
const watched = new Set<string>();
const isNews = (operationId: string) => !operationId.startsWith(EDIT) && !watched.has(operationId);

/**
 * Gives back to the fields what was on its way when its page was closed. What another tab is at comes back when that is
 * closed. `news` names what has left a field there.
 */
export async function returnLeavingTexts(userId: number, news?: readonly string[]): Promise<void> {
  if (news && !news.some(isNews)) return;
  const { loadLeavingTexts } = await import('./draftRecords');
  const stored = await loadLeavingTexts(userId);
  const texts = stored.filter(({ operationId }) => isNews(operationId));
  const takeBack = async ({ operationId }: (typeof texts)[number]) => {
    // Its tab may have gone on writing it until it was closed, or sent it.
    await draftsAreStored();
    const left = await loadLeavingTexts(userId);
    const found = left.find((each) => each.operationId === operationId);
    if (!isSignedIn(userId) || found === undefined) return;
    inherit(found);
    await leavingTextIsStored(operationId);
  };
  const sentElsewhere: typeof texts = [];
  for (const each of texts) {
    const ifAvailable = true;
    await navigator.locks.request(lockOf(each.operationId), { ifAvailable }, async (lock) => {
      if (lock === null) sentElsewhere.push(each);
      else await takeBack(each);
    });
  }
  // For hours, if the other tab has no connection.
  await Promise.all(
    sentElsewhere.map(async (each) => {
      watched.add(each.operationId);
      // One that could not be read is looked for again.
      await navigator.locks
        .request(lockOf(each.operationId), () => takeBack(each))
        .finally(() => watched.delete(each.operationId));
    }),
  );
}

whenAccountLeaves(() => {
  for (const { waiting } of unsent.values()) for (const { letGo } of waiting) letGo();
  unsent.clear();
  inherited.clear();
});
