import type { MessageReactions } from '@/contract/messages';
import { isEmoji } from '@/lib/emoji';

const none: MessageReactions = {};

/** Whoever may react, and be it to a channel, could otherwise write below everybody's messages. */
function withoutWords(reactions: MessageReactions): MessageReactions {
  const entries = Object.entries(reactions);
  const shown = entries.filter(([emoji]) => isEmoji(emoji));
  return shown.length === entries.length ? reactions : Object.fromEntries(shown);
}

/** Those that the server knows and those that travelled encrypted, each person once for an emoji. */
export function joinReactions(
  known: MessageReactions | null | undefined,
  sealed: MessageReactions | undefined,
): MessageReactions {
  if (!known || !sealed) return withoutWords(sealed ?? known ?? none);
  const joined = { ...withoutWords(known) };
  // Left in, "constructor" would name a part of every object, and the message could not be shown.
  for (const [emoji, { userIds }] of Object.entries(withoutWords(sealed))) {
    const there = known[emoji] ?? { count: 0, userIds: [] };
    const others = userIds.filter((userId) => !there.userIds.includes(userId));
    joined[emoji] = {
      count: there.count + others.length,
      userIds: [...there.userIds, ...others],
    };
  }
  return joined;
}
