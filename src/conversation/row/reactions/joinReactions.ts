import type { MessageReactions } from '@/contract/messages';

const none: MessageReactions = {};

/** Those that the server knows and those that travelled encrypted, each person once for an emoji. */
export function joinReactions(
  known: MessageReactions | null | undefined,
  sealed: MessageReactions | undefined,
): MessageReactions {
  if (!known || !sealed) return sealed ?? known ?? none;
  const joined = { ...known };
  for (const [emoji, { userIds }] of Object.entries(sealed)) {
    const there = known[emoji] ?? { count: 0, userIds: [] };
    const others = userIds.filter((userId) => !there.userIds.includes(userId));
    joined[emoji] = {
      count: there.count + others.length,
      userIds: [...there.userIds, ...others],
    };
  }
  return joined;
}
