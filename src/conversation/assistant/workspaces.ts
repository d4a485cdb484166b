import type { ComponentType } from 'react';

/** Sections of Saved Messages whose screens belong to features that stand above the conversation. */
export type WorkspaceTab = 'advisor' | 'bots';

export interface WorkspaceProps {
  /** The conversation of Saved Messages. */
  dialogId: number;
  /** What somebody asked from its message field; empty otherwise. */
  initialPrompt: string;
}

interface Workspace {
  View: ComponentType<WorkspaceProps>;
  /** In English: what stands there until the code has come. */
  opening: string;
}

const workspaces = new Map<WorkspaceTab, Workspace>();

/** The section has its button in the assistant from now on. */
export function showInAssistant(tab: WorkspaceTab, workspace: Workspace): void {
  workspaces.set(tab, workspace);
}

export function workspaceOf(tab: string): Workspace | undefined {
  return workspaces.get(tab as WorkspaceTab);
}
