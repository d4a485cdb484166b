import {
  type ChangeEvent,
  type RefObject,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import type { ChatMessage } from '@/contract/messages';
import { readableText } from '@/messaging/decrypt/readableText';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { expectDrafts } from '@/messaging/drafts/composerDrafts';
import { endUnsavedEdit, keepUnsavedWords, unsavedWords } from '@/messaging/drafts/unsavedEdits';
import { addEarlierText } from '@/messaging/drafts/unsentText';
import type { TextSelection } from '@/tools/markdown/markdownStyles';
import { editFieldText } from '@/ui/forms/editFieldText';
import { FieldHistory } from './fieldHistory';

/** UTF-16 units. What stands there already is never cut: a text that comes back may be longer. */
export const composerMaxLength = 5000;

export function cancelEdit(edited: ChatMessage): void {
  endUnsavedEdit(edited);
  useChatUiStore.getState().clearComposerTargets();
}

/**
 * Ends an edit after "Save". `rest` are words that the message does not have: they go on as an edit of what it is now,
 * and wait in the draft when it is gone. The edit waits for whoever `hasGoneOn` to the next message.
 */
export function finishEdit(
  edited: ChatMessage,
  rest: string | undefined,
  current: ChatMessage | undefined,
  hasGoneOn = false,
): void {
  endUnsavedEdit(edited);
  const next = rest === undefined || current?.isDeleted ? undefined : current;
  if (rest !== undefined) {
    if (next) keepUnsavedWords(next, rest);
    else addEarlierText(edited.dialogId, rest);
  }
  const { editTarget, setEditTarget, clearComposerTargets } = useChatUiStore.getState();
  // Another may have been chosen meanwhile, or the same again: news of a saved edit can come before its answer.
  if (editTarget?.id !== edited.id || editTarget.revision !== edited.revision) return;
  if (next && !hasGoneOn) setEditTarget(next);
  else clearComposerTargets();
}

/** Puts a text into the field without a way to undo it; the caret stays at its words. */
function fill(field: HTMLTextAreaElement, text: string): void {
  const { value } = field;
  if (value !== '' && text.endsWith(value)) {
    field.setRangeText(text.slice(0, -value.length), 0, 0, 'preserve');
  } else {
    field.value = text;
  }
}

const draftOf = (dialogId: number) => useChatUiStore.getState().getDraft(dialogId);

interface FieldState {
  text: string;
  selection: TextSelection;
}

const readField = (field: HTMLTextAreaElement): FieldState => ({
  text: field.value,
  selection: { start: field.selectionStart, end: field.selectionEnd },
});

export interface MessageField {
  ref: RefObject<HTMLTextAreaElement | null>;
  /** What the page has heard of it. */
  shown: StoreApi<FieldState>;
  /** The own message whose words stand in the field. */
  edited: ChatMessage | null;
  /** As it is in this moment: the page hears of a new selection a little later, and keys may be quicker. */
  now: () => FieldState;
  /** Takes over what somebody typed; false when it was undone into something that never stood there. */
  read: (event: ChangeEvent<HTMLTextAreaElement>) => boolean;
  /**
   * Changes the text as if somebody had typed it, so that undo brings the old one back. False when it would be too
   * long.
   */
  write: (text: string, selection?: TextSelection) => boolean;
  /** Whether `write` is at work, and nobody types. */
  isWriting: () => boolean;
}

/** What a component needs to know of the field. It is drawn anew only when that changes, not at each key. */
export function useFieldState<T>(field: MessageField, choose: (state: FieldState) => T): T {
  return useStore(field.shown, useShallow(choose));
}

/**
 * The browser keeps the text, and the page follows it: writing it back at each key would disturb keyboards that
 * correct words. What is typed is the draft of the conversation, except while a message is edited.
 */
export function useMessageField(dialogId: number): MessageField {
  const ref = useRef<HTMLTextAreaElement>(null);
  const isWriting = useRef(false);
  const [history] = useState(() => new FieldHistory());
  const [shown] = useState(() =>
    createStore<FieldState>()(() => ({ text: '', selection: { start: 0, end: 0 } })),
  );
  // There is one target for all conversations, which may have been chosen elsewhere.
  const edited = useChatUiStore(({ editTarget }) =>
    editTarget?.dialogId === dialogId ? editTarget : null,
  );

  const now = useCallback(
    () => (ref.current === null ? shown.getState() : readField(ref.current)),
    [shown],
  );
  const follow = useCallback(() => {
    const next = now();
    const { text, selection } = shown.getState();
    const { start, end } = next.selection;
    if (next.text === text && start === selection.start && end === selection.end) return;
    if (next.text !== text) history.add(next.text);
    shown.setState(next);
  }, [now, shown, history]);
  const show = useCallback(
    (text: string) => {
      const field = ref.current;
      if (!field || field.value === text) return;
      fill(field, text);
      history.begin(text);
      follow();
    },
    [follow, history],
  );

  useLayoutEffect(() => {
    if (edited) {
      show(unsavedWords(edited) ?? readableText(edited));
      return;
    }
    show(draftOf(dialogId));
    return useChatUiStore.subscribe(({ drafts }, before) => {
      if (drafts !== before.drafts) show(draftOf(dialogId));
    });
  }, [dialogId, edited, show]);

  useEffect(() => {
    void expectDrafts();
  }, []);

  // React hears of selections by keys and mouse only, and not of those by touch.
  useEffect(() => {
    const followSelection = () => {
      if (document.activeElement === ref.current) follow();
    };
    document.addEventListener('selectionchange', followSelection);
    return () => document.removeEventListener('selectionchange', followSelection);
  }, [follow]);

  function read({ target: field, nativeEvent }: ChangeEvent<HTMLTextAreaElement>) {
    const isUndone = /^history/.test((nativeEvent as InputEvent).inputType);
    if (isUndone && !history.has(field.value)) {
      fill(field, shown.getState().text);
      return false;
    }
    if (edited && field.value === readableText(edited)) endUnsavedEdit(edited);
    else if (edited) keepUnsavedWords(edited, field.value);
    else if (field.value !== draftOf(dialogId))
      useChatUiStore.getState().setDraft(dialogId, field.value);
    follow();
    return true;
  }

  function write(next: string, at: TextSelection = { start: next.length, end: next.length }) {
    const field = ref.current;
    if (!field) return false;
    if (next.length > composerMaxLength && next.length > field.value.length) return false;
    isWriting.current = true;
    editFieldText(field, next, at);
    isWriting.current = false;
    follow();
    return true;
  }

  return { ref, shown, edited, now, read, write, isWriting: () => isWriting.current };
}
