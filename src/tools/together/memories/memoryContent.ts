import { cutText } from '@/lib/texts';

const LONGEST_OWN_TITLE = 70;

/** What the two people read of an item. */
export interface OpenedContent {
  title: string;
  text: string;
}

/** A memory without a title begins with its own words. */
export function memoryContent(title: string, text: string): OpenedContent {
  const words = text.trim();
  return { title: title.trim() || cutText(words, LONGEST_OWN_TITLE), text: words };
}
