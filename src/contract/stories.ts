export interface Story {
  id: number;
  userId: number;
  mediaUrl: string;
  caption?: string;
  createdAt: string;
  /** By the signed-in account. */
  viewed: boolean;
  /** Of own stories only. */
  viewCount?: number;
}

export interface StoryGroup {
  userId: number;
  username: string;
  displayName: string;
  avatarUrl: string | null;
  hasUnseen: boolean;
  /** Oldest first. */
  stories: Story[];
}

export interface StoryViewEntry {
  /** The id of the account. */
  id: number;
  username: string;
  displayName: string;
  avatarUrl: string | null;
  viewedAt: string;
}
