import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { BotEditorState, EditorState } from './botEditor';

export const BotEditorContext = createContext<BotEditorState | null>(null);

/** The editor around this component: what can be done in it. */
export function useBotEditor(): BotEditorState {
  const editor = useContext(BotEditorContext);
  if (editor === null) throw new Error('This part stands outside the editor of a bot.');
  return editor;
}

/** Draws again only when this part of its state changes. */
export function useEditorState<T>(select: (state: EditorState) => T): T {
  return useStore(useBotEditor().store, select);
}

/** Whether something waits for the server. */
export const useEditorBusy = () => useEditorState(({ running }) => running > 0);
