import { splitEmoji } from '@/lib/emoji';

const MAX_LENGTH = 60;
const MAX_EMOJI = 6;

/** How many large emoji a message shows in place of its text, from 1 to 6; 0 when it is shown as text. */
export function countJumboEmoji(text: string): number {
  const trimmed = text.trim();
  if (trimmed.length > MAX_LENGTH) return 0;
  const count = splitEmoji(trimmed).length;
  return count <= MAX_EMOJI ? count : 0;
}
