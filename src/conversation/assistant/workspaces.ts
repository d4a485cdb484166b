import { create } from 'zustand';
import type { LazyPart } from '@/ui/overlays/lazyPart';

/** Sections of Saved Messages whose screens belong to features that stand above the conversation. */
export type WorkspaceTab = 'advisor' | 'bots';

export interface WorkspaceProps {
  /** The conversation of Saved Messages. */
  dialogId: number;
  /** What somebody asked from its message field; empty otherwise. */
  initialPrompt: string;
}

interface Workspace {
  View: LazyPart<WorkspaceProps>;
  /** In English: what stands there until the code has come. */
  opening: string;
}

type Workspaces = Partial<Record<WorkspaceTab, Workspace>>;

/** A page that opens at one of them is drawn before the features above have come: it has to hear of them. */
export const useWorkspaces = create<Workspaces>(() => ({}));

/** Its button has been there from the start; from now on it opens the section. */
export function showInAssistant(tab: WorkspaceTab, workspace: Workspace): void {
  useWorkspaces.setState({ [tab]: workspace });
}

export function workspaceOf(tab: string): Workspace | undefined {
  return useWorkspaces.getState()[tab as WorkspaceTab];
}
