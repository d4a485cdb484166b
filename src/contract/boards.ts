/** In the order of every colour picker. */
export const boardColors = ['violet', 'blue', 'teal', 'rose', 'amber', 'slate'] as const;
export type BoardColor = (typeof boardColors)[number];

/** In the order of the label picker. */
export const labelColors = ['green', 'yellow', 'orange', 'red', 'purple', 'blue'] as const;
export type BoardLabel = (typeof labelColors)[number];

export const boardTemplates = ['simple', 'project', 'weekly'] as const;
export type BoardTemplate = (typeof boardTemplates)[number];

export type BoardRole = 'owner' | 'editor' | 'viewer';

export interface BoardSummary {
  id: string;
  title: string;
  color: BoardColor;
  cards: number;
  completed: number;
  starred: boolean;
  archived: boolean;
  role: BoardRole;
  updatedAt: string;
}

export interface BoardMember {
  id: number;
  name: string;
  username: string;
  role: BoardRole;
  /** Added to the board directly, by a linked chat, or both. */
  source: 'member' | 'chat' | 'both';
}

export interface BoardList {
  id: string;
  title: string;
  /** Its cards are hidden with it. */
  archived: boolean;
}

export interface ChecklistItem {
  id: string;
  title: string;
  done: boolean;
}

export interface BoardComment {
  id: string;
  name: string;
  text: string;
  createdAt: string;
}

export interface BoardAttachment {
  id: string;
  title: string;
  url: string;
}

export interface BoardCard {
  id: string;
  listId: string;
  title: string;
  description: string;
  labels: BoardLabel[];
  assignees: number[];
  /** YYYY-MM-DD, without a zone. */
  dueDate: string | null;
  checklist: ChecklistItem[];
  /** Cards that must be done before this one can begin. */
  dependencies?: string[];
  cover: BoardColor | null;
  completed: boolean;
  archived: boolean;
  comments: BoardComment[];
  attachments: BoardAttachment[];
}

export interface BoardActivity {
  id: string;
  name: string;
  /** In English. */
  text: string;
  createdAt: string;
}

export interface Board {
  id: string;
  title: string;
  description: string;
  color: BoardColor;
  /** New with every change; to be compared for equality only. */
  version: number | string;
  role: BoardRole;
  archived: boolean;
  starred: boolean;
  updatedAt: string;
  members: BoardMember[];
  lists: BoardList[];
  /** Of all lists; the order of a list is the order of its cards in here. */
  cards: BoardCard[];
  activity: BoardActivity[];
}

/** What a change of a card may name; the rest of the card stays. */
export type CardChange = Partial<Omit<BoardCard, 'id' | 'listId' | 'comments' | 'attachments'>>;

/** Without a `beforeId`, the moved one goes to the end. */
export type BoardOperation =
  | { type: 'addList'; title: string }
  | { type: 'updateList'; id: string; title?: string; archived?: boolean }
  | { type: 'moveList'; id: string; beforeId?: string }
  | ({ type: 'addCard'; listId: string; title: string } & CardChange)
  | ({ type: 'updateCard'; id: string } & CardChange)
  | { type: 'moveCard'; id: string; listId: string; beforeId?: string }
  | { type: 'comment'; id: string; text: string }
  | { type: 'addAttachment'; id: string; title: string; url: string }
  | { type: 'removeAttachment'; id: string; attachmentId: string }
  | { type: 'updateBoard'; title: string; description: string; color: BoardColor }
  | { type: 'archiveBoard'; archived: boolean }
  | { type: 'applyPlan'; operations: BoardOperation[] };

/** A board that the members of a conversation can open. */
export interface ChatBoardLink {
  id: string;
  title: string;
  color: BoardColor;
  role: 'editor' | 'viewer';
}

/** What AI proposes for a board; nothing changes until somebody applies it. */
export interface BoardPlan {
  version: Board['version'];
  summary: string;
  risks: { text: string; cardId?: string }[];
  operations: BoardOperation[];
}

export interface CreateBoardRequest {
  title: string;
  color: BoardColor;
  template: BoardTemplate;
  /** Of the lists that the template brings. */
  language: 'en' | 'fa';
}

export interface ChangeBoardRequest {
  /** That the change was made for; another one is refused with 409. */
  version: Board['version'];
  operation: BoardOperation;
}

export interface ShareBoardRequest {
  username: string;
  role: 'editor' | 'viewer' | 'remove';
}

export interface PlanBoardRequest {
  version: Board['version'];
  prompt: string;
  consent: true;
  /** Words of a conversation to find tasks in. */
  source?: { dialogId: number; text: string };
}
