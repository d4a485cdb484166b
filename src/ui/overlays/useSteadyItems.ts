import { useState } from 'react';

/**
 * The items of an open menu. News must push no other one under the pointer: what is not there any more keeps its place,
 * and what is new waits.
 */
export function useSteadyItems<Item extends 'separator' | { label: string; disabled?: boolean }>(
  items: readonly Item[],
): readonly Item[] {
  const [opened] = useState(items);
  return opened.map((item) => {
    if (item === 'separator') return item;
    const now = items.find((other) => other !== 'separator' && other.label === item.label);
    return now ?? Object.assign({}, item, { disabled: true });
  });
}
