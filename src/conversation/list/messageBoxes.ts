import type { ChatMessage } from '@/contract/messages';

/** Small boxes cost a layout each, large ones more than a frame when they come into view. */
const BOX_SIZE = 20;

/** Messages that are drawn, measured and put away together. */
export interface MessageBoxContent {
  key: string;
  messages: readonly ChatMessage[];
  /** The neighbours outside decide how the first and the last row look. */
  before: ChatMessage | undefined;
  after: ChatMessage | undefined;
}

/** The same before and after the server has answered: a message that was just sent is not drawn anew. */
export function rowKey({ operationId, _tempId, id }: ChatMessage): string {
  return operationId || _tempId || String(id);
}

function isSameBox(a: MessageBoxContent, b: MessageBoxContent): boolean {
  return (
    a.before === b.before &&
    a.after === b.after &&
    a.messages.length === b.messages.length &&
    a.messages.every((message, place) => message === b.messages[place])
  );
}

/**
 * Each message stays in its box, which older and newer ones leave alone: drawn in another, it would lose the focus, its
 * open menu, or what plays in it. Its neighbours come and go, and what waits to be sent is overtaken by others.
 */
export function groupIntoBoxes(
  messages: readonly ChatMessage[],
  previous: readonly MessageBoxContent[] = [],
): readonly MessageBoxContent[] {
  const homes = new Map<string, MessageBoxContent>();
  for (const box of previous) for (const message of box.messages) homes.set(rowKey(message), box);
  const boxes: MessageBoxContent[] = [];
  const taken = new Set<string>();
  for (let start = 0, end = 0; start < messages.length; start = end) {
    const own = rowKey(messages[start] as ChatMessage);
    const home = homes.get(own);
    const isHome = home !== undefined && !taken.has(home.key);
    let key = isHome ? home.key : own;
    // Another box may still bear the name of a message that has left it.
    while (taken.has(key)) key += '+';
    taken.add(key);
    for (end = start + 1; end < messages.length; end += 1) {
      const next = homes.get(rowKey(messages[end] as ChatMessage));
      if (next?.key === key) continue;
      if (end - start >= BOX_SIZE || (next && !taken.has(next.key))) break;
    }
    const box = {
      key,
      messages: messages.slice(start, end),
      before: messages[start - 1],
      after: messages[end],
    };
    boxes.push(isHome && isSameBox(home, box) ? home : box);
  }
  return boxes;
}
