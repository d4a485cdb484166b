import type { BoardRole } from '@/contract/boards';

/** What is remembered of a board. It stays the same object until the board changes. */
export interface BoardSnapshot {
  id: string;
  title: string;
  description: string;
  updatedAt: string;
  role: BoardRole;
  lists: { id: string; title: string }[];
  members: { id: number; name: string }[];
  activity: SnapshotNote[];
  cards: CardSnapshot[];
}

export interface CardSnapshot {
  id: string;
  listId: string;
  title: string;
  description: string;
  labels: string[];
  completed: boolean;
  dueDate: string | null;
  assignees: number[];
  checklist: { title: string; done: boolean }[];
  dependencies: string[];
  attachments: string[];
  comments: SnapshotNote[];
}

export interface SnapshotNote {
  name: string;
  text: string;
  createdAt: string;
}
