/*
 * Builds the group of own stories and walks through a list of groups. A place is a pair of indices
 * from zero; walking goes through one group's stories before it enters the neighbouring group, and
 * null marks either end.
 */
import type { Story, StoryGroup } from '@/contract/stories';
import type { CurrentUser } from '@/contract/users';

interface StoryPlace {
  group: number;
  story: number;
}

/** The own stories as a group like those of others; null without any. */
export function ownGroup(
  user: Pick<CurrentUser, 'id' | 'username' | 'displayName' | 'avatarUrl'> | null,
  stories: readonly Story[],
): StoryGroup | null {
  if (user === null || stories.length === 0) return null;
  const { id: userId, username, displayName, avatarUrl } = user;
  return {
    userId,
    username,
    displayName: displayName ?? '',
    avatarUrl: avatarUrl ?? null,
    hasUnseen: false,
    stories: stories.map((story) => ({ ...story, viewed: true })),
  };
}

/** Null after the last story of all. */
export function nextPlace(groups: readonly StoryGroup[], place: StoryPlace): StoryPlace | null {
  const { group, story } = place;
  // With groups of two and one stories, the places run {0, 0}, {0, 1}, {1, 0}, null. A group that
  // is missing counts as having no stories.
  if (story + 1 < (groups[group]?.stories.length ?? 0)) return { group, story: story + 1 };
  return group + 1 < groups.length ? { group: group + 1, story: 0 } : null;
}

/** Null before the first one. */
export function previousPlace(groups: readonly StoryGroup[], place: StoryPlace): StoryPlace | null {
  const { group, story } = place;
  if (story > 0) return { group, story: story - 1 };
  const before = groups[group - 1];
  // Going back enters the earlier group at its last story; for an empty group the index stays 0
  // instead of -1.
  return before ? { group: group - 1, story: Math.max(0, before.stories.length - 1) } : null;
}
