import { settledWithin } from '@/lib/settledWithin';
import { whenAccountLeaves } from '@/session/accounts';
import { useChatUiStore } from './chatUiStore';
import {
  type FollowDraft,
  leavingTextIsStored,
  moveLeavingText,
  tellReturnedText,
  writeDraftsNow,
} from './composerDrafts';
import type { SentTo } from './draftRecords';
import { takeCareOf, takeOut, useUnsavedTexts } from './unsavedTexts';

const joined = (...texts: readonly string[]) => texts.filter((text) => text !== '').join('\n');

/** Texts stand in the order in which they were written. */
function withReturned(typed: string, returned: string, text: string): string {
  const isThere = returned !== '' && (typed === returned || typed.startsWith(`${returned}\n`));
  if (!isThere) return joined(text, typed);
  return joined(returned, text, typed.slice(returned.length + 1));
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

/** A store that another page blocks must not hold up what is sent now. */
const STORAGE_PATIENCE = 5000;

let takenUp = Promise.resolve();

/** Texts that are sent now leave behind those that `takeUp` finds. */
export function holdNewTexts(takeUp: Promise<unknown>): void {
  takenUp = settledWithin(STORAGE_PATIENCE, takenUp, takeUp);
}

export const textsAreTakenUp = () => takenUp;

/** What has come back to a field since it was last sent, and stands at its beginning unless somebody changed it. */
const returned = new Map<number, string>();

/**
 * Empties the field as soon as its text is on its way, though that may still wait for keys or a connection. Until its
 * message is in the outbox, it is stored beside the draft, and another page sends it if this one is closed. Answers the
 * operation of the message, with which the outbox takes the text over.
 */
export function startSending(dialogId: number, text: string, sentTo: SentTo): string {
  const operationId = crypto.randomUUID();
  useUnsavedTexts.setState({ [operationId]: { dialogId, text, ...takeCareOf(operationId) } });
  returned.delete(dialogId);
  moveLeavingText(dialogId, operationId, text, sentTo);
  useChatUiStore.getState().clearDraft(dialogId);
  return operationId;
}

/** Puts a text from beside the draft into the field; true when it stands there alone. */
export function giveBack(operationId: string): boolean {
  const unsaved = takeOut(operationId);
  // The account has left meanwhile.
  if (unsaved === undefined) return false;
  const { dialogId, text, letGo } = unsaved;
  const { getDraft, setDraft } = useChatUiStore.getState();
  const before = returned.get(dialogId) ?? '';
  const typed = withReturned(getDraft(dialogId), before, text);
  const all = joined(before, text);
  returned.set(dialogId, typed.startsWith(all) ? all : text);
  moveLeavingText(dialogId, operationId, null);
  setDraft(dialogId, typed);
  tellReturnedText({ dialogId, text, returned: before, operationId });
  writeDraftsNow();
  // Another tab would still find it beside the draft.
  void leavingTextIsStored().then(letGo);
  return typed === text;
}

whenAccountLeaves(() => returned.clear());
