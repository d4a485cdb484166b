/**
 * The items of a menu in which somebody is about to choose. News must push no other one under the pointer: what is not
 * there any more keeps its place, and what is new waits.
 */
export function steadyItems<Item extends 'separator' | { label: string; disabled?: boolean }>(
  before: readonly Item[],
  now: readonly Item[],
): readonly Item[] {
  return before.map((item) => {
    if (item === 'separator') return item;
    const same = now.find((other) => other !== 'separator' && other.label === item.label);
    return same ?? Object.assign({}, item, { disabled: true });
  });
}
