import { type RefObject, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import type { ChatMessage } from '@/contract/messages';
import { readableText } from '@/messaging/decrypt/readableText';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { expectDrafts } from '@/messaging/drafts/composerDrafts';
import { endUnsavedEdit, keepUnsavedWords, unsavedWords } from '@/messaging/drafts/unsavedEdits';
import type { TextSelection } from '@/tools/markdown/markdownStyles';
import { editFieldText } from '@/ui/forms/editFieldText';

/** UTF-16 units. What stands there already is never cut: a text that comes back may be longer. */
export const composerMaxLength = 5000;

/** Ends an edit whose `text` is saved. Who has gone on writing meanwhile edits the message as it is now. */
export function finishEdit(
  edited: ChatMessage,
  text: string,
  saved: ChatMessage | undefined,
): void {
  const typed = unsavedWords(edited);
  endUnsavedEdit(edited);
  const next = typed === undefined || typed.trim() === text ? undefined : saved;
  if (typed !== undefined && next) keepUnsavedWords(next, typed);
  const { editTarget, setEditTarget, clearComposerTargets } = useChatUiStore.getState();
  if (editTarget !== edited) return;
  if (next) setEditTarget(next);
  else clearComposerTargets();
}

/** Puts a text into the field without a way to undo it; the caret stays at its words. */
function fill(field: HTMLTextAreaElement, text: string): void {
  const { value } = field;
  if (text === value) return;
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
  /** Takes over what somebody typed. */
  read: () => void;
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
  const show = useCallback(() => {
    const next = now();
    const { text, selection } = shown.getState();
    const { start, end } = next.selection;
    if (next.text === text && start === selection.start && end === selection.end) return;
    shown.setState(next);
  }, [now, shown]);

  useLayoutEffect(() => {
    const field = ref.current;
    if (!field) return;
    if (edited) {
      fill(field, unsavedWords(edited) ?? readableText(edited));
      show();
      return () => {
        // Whoever answers somebody in between goes on with the edit afterwards.
        const { editTarget, replyTarget } = useChatUiStore.getState();
        if (editTarget === null && replyTarget === null) endUnsavedEdit(edited);
      };
    }
    const followDraft = () => {
      fill(field, draftOf(dialogId));
      show();
    };
    followDraft();
    return useChatUiStore.subscribe(({ drafts }, before) => {
      if (drafts !== before.drafts && field.value !== draftOf(dialogId)) followDraft();
    });
  }, [dialogId, edited, show]);

  useEffect(() => {
    void expectDrafts();
  }, []);

  // React hears of selections by keys and mouse only, and not of those by touch.
  useEffect(() => {
    const followSelection = () => {
      if (document.activeElement === ref.current) show();
    };
    document.addEventListener('selectionchange', followSelection);
    return () => document.removeEventListener('selectionchange', followSelection);
  }, [show]);

  function read() {
    const field = ref.current;
    if (!field) return;
    if (edited) keepUnsavedWords(edited, field.value);
    else if (field.value !== draftOf(dialogId))
      useChatUiStore.getState().setDraft(dialogId, field.value);
    show();
  }

  function write(next: string, at: TextSelection = { start: next.length, end: next.length }) {
    const field = ref.current;
    if (!field) return false;
    if (next.length > composerMaxLength && next.length > field.value.length) return false;
    isWriting.current = true;
    editFieldText(field, next, at);
    isWriting.current = false;
    show();
    return true;
  }

  return { ref, shown, edited, now, read, write, isWriting: () => isWriting.current };
}
