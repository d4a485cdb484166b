import type { DialogType } from './dialogs.ts';
import type { JoinPolicy } from './groups.ts';
import type { PlatformRole } from './users.ts';

/** A public group or channel found by search. */
export interface PublicRoomHit {
  id: number;
  title: string;
  type: 'group' | 'channel';
  avatarUrl?: string | null;
  publicUsername?: string | null;
  memberCount: number;
  joinPolicy: JoinPolicy;
  joinPending: boolean;
  isMember: boolean;
}

/** What an @handle stands for. */
export type MentionTarget =
  | { kind: 'user'; id: number; username: string }
  | { kind: 'channel'; id: number; username: string | null };

/** A conversation found by search. */
export interface DialogSearchHit {
  dialogId: number;
  type: DialogType;
  title?: string | null;
  participant?: {
    avatarUrl: string | null;
    username: string;
    platformRole: PlatformRole;
  } | null;
  publicUsername?: string | null;
  /** A public channel that the account has not joined yet. */
  discoverable?: boolean;
  lastMessage?: string | null;
}
