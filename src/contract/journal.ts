interface DialogEntry {
  entityType: 'dialog';
  entityId: number;
  payload: { dialogId: number };
}

interface MessageEntry<Kind extends 'message' | 'message_reaction' | 'message_receipt'> {
  entityType: Kind;
  entityId: number;
  payload: { dialogId: number; messageId: number };
}

interface StoryEntry<Kind extends 'story' | 'story_view'> {
  entityType: Kind;
  entityId: number;
  payload: Record<never, never>;
}

/** Changes that say no more than which conversation has to be read again. */
export type DialogChangeType =
  | 'dialog.created'
  | 'dialog.read'
  | 'dialog.pinned'
  | 'dialog.cleared'
  | 'dialog.deleted'
  | 'dialog.join_requests'
  | 'dialog.security_changed'
  | 'group.state_signed'
  | 'dialog_updated'
  | 'dialog_theme_updated'
  | 'dialog_categories_updated'
  | 'message_pinned'
  | 'wallpaper_updated'
  | `member.${'added' | 'joined' | 'removed' | 'left'}`;

/** What the server writes into the journal of an account, by the type of event. */
export interface JournalEntries extends Record<DialogChangeType, DialogEntry> {
  'message.created': MessageEntry<'message'>;
  'message.edited': MessageEntry<'message'>;
  'message.deleted': MessageEntry<'message'>;
  'message.reaction': MessageEntry<'message_reaction'>;
  'message.receipt': MessageEntry<'message_receipt'>;
  /** Somebody's account is gone, with everything that it wrote. */
  'member.purged': {
    entityType: 'dialog';
    entityId: number;
    payload: { dialogId: number; purgedUserId: number; removeDialog: boolean };
  };
  'folder.updated': { entityType: 'folder'; entityId: number; payload: Record<never, never> };
  /** The profile or the keys; for the account itself also its preferences. */
  'user.updated': { entityType: 'user'; entityId: number; payload: Record<never, never> };
  'story.created': StoryEntry<'story'>;
  'story.deleted': StoryEntry<'story'>;
  'story.viewed': StoryEntry<'story_view'>;
  'poll.updated': {
    entityType: 'poll';
    entityId: string;
    payload: { pollId: string; dialogId: number };
  };
  'explore.purged': {
    entityType: 'explore';
    entityId: string;
    payload: { postIds: string[] };
  };
}

export type JournalEventType = keyof JournalEntries;

/** A change as the server writes it. */
export type JournalChange = {
  [Type in JournalEventType]: { eventType: Type } & JournalEntries[Type];
}[JournalEventType];

/** Every field that an entry may have. */
export interface JournalPayload {
  dialogId?: number;
  messageId?: number;
  pollId?: string;
  postIds?: string[];
  purgedUserId?: number;
  removeDialog?: boolean;
}

/** A change as a client gets it. A later server may also write types that this release does not know. */
export interface JournalEvent {
  /** Rises by one from event to event. */
  sequence: number;
  eventType: JournalEventType;
  entityType: JournalChange['entityType'];
  entityId: string | number;
  payload?: JournalPayload | null;
}

export interface JournalPage {
  events: JournalEvent[];
  hasMore: boolean;
}
