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

/** Boxes begin where they began before, so that older and newer messages leave them alone. */
export function groupIntoBoxes(
  messages: readonly ChatMessage[],
  previous: readonly MessageBoxContent[] = [],
): readonly MessageBoxContent[] {
  const known = new Map(previous.map((box) => [box.key, box]));
  const boxes: MessageBoxContent[] = [];
  let start = 0;
  for (let end = 1; end <= messages.length; end += 1) {
    const next = messages[end];
    if (next && end - start < BOX_SIZE && !known.has(rowKey(next))) continue;
    const first = messages[start] as ChatMessage;
    const box: MessageBoxContent = {
      key: rowKey(first),
      messages: messages.slice(start, end),
      before: messages[start - 1],
      after: next,
    };
    const same = known.get(box.key);
    boxes.push(same && isSameBox(same, box) ? same : box);
    start = end;
  }
  return boxes;
}
