import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { showInDialogList } from '@/messaging/dialogs/dialogNews';
import { toast, useToastStore } from '@/ui/overlays/toast';
import { testMessage } from './messages';

const pressable = 'a[href], button, [role="button"]';

function firstWordsIn(element: Element): string {
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  return texts.nextNode()?.textContent ?? '';
}

/** Without numbers, which may count the presses, and without what a row tells after its name. */
const nameOf = (element: Element) =>
  (element.ariaLabel ?? (element.matches('a') ? firstWordsIn(element) : element.textContent))
    .replace(/[\s\d]+/g, ' ')
    .trim();

function isOnTop(element: Element): boolean {
  const { x, y, width, height } = element.getBoundingClientRect();
  const top = document.elementFromPoint(x + width / 2, y + height / 2);
  return top !== null && element.contains(top);
}

const kindOf = (element: Element) => `${element.className} ${nameOf(element).split(' ')[0]}`;

/** What can be pressed, but no more than two of a kind. `data-press` marks it by the name that is given here. */
export function findPressable(): string[] {
  for (const marked of document.querySelectorAll('[data-press]')) {
    marked.removeAttribute('data-press');
  }
  const kinds: string[] = [];
  const names = new Set<string>();
  for (const element of document.querySelectorAll<HTMLElement>(pressable)) {
    const name = nameOf(element);
    const kind = kindOf(element);
    const isOneMore = names.has(name) || kinds.indexOf(kind) !== kinds.lastIndexOf(kind);
    // A notice belongs to no screen.
    if (isOneMore || element.matches(':disabled, .toast *') || !isOnTop(element)) continue;
    names.add(name);
    kinds.push(kind);
    element.dataset.press = name;
  }
  return [...names];
}

/** What may come at any moment: a notice, and a message that brings the last conversation to the top of the list. */
export function interrupt(): void {
  useToastStore.getState().clear();
  toast.info('Draft');
  const dialogId = queryClient.getQueryData(queryKeys.dialogs)?.at(-1)?.dialogId;
  const createdAt = new Date().toISOString();
  if (dialogId) showInDialogList(testMessage({ id: Date.now(), dialogId, createdAt }));
}

let reached: { element: Element; name: string }[] = [];

function note(event: Event): void {
  if (!event.isTrusted || !(event.target instanceof Element)) return;
  if (event instanceof KeyboardEvent && event.key !== 'Enter') return;
  const element = event.target.closest(pressable) ?? event.target;
  // It says that it does nothing now.
  if (reached.length > 0 && element.ariaDisabled === 'true') return;
  reached.push({ element, name: nameOf(element) });
}

/** From here on it is noted what a press reaches. */
export function notePresses(): void {
  reached = [];
  document.addEventListener('click', note, true);
  document.addEventListener('keydown', note, true);
}

/** What a later press has reached though the first one was not meant for it. A toggle is back where it was by then. */
export function findStrayPress(): string | undefined {
  const [first, ...later] = reached;
  if (first === undefined) return 'nothing was pressed';
  // Nobody counts the presses of a key: two are too many where the next button destroys something.
  const next = document.activeElement;
  if (next !== first.element && next?.matches('.button-danger')) return nameOf(next);
  const isBack = nameOf(first.element) === first.name;
  return later.find(
    ({ element, name }) => element !== first.element || (name !== first.name && !isBack),
  )?.name;
}
