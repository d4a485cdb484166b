import { type SyntheticEvent, useState } from 'react';
import type { Way } from '@/page/unsavedWork';

type Field = HTMLInputElement | HTMLTextAreaElement;

/** Not for what only finds something, and not for what somebody knows by heart. */
function isForWords(element: EventTarget): element is Field {
  if (element instanceof HTMLTextAreaElement) return true;
  return (
    element instanceof HTMLInputElement &&
    // Password managers fill these as well.
    !element.readOnly &&
    ['text', 'url'].includes(element.type) &&
    element.enterKeyHint !== 'search' &&
    // Its letters may be on show.
    !element.autocomplete.endsWith('password')
  );
}

/**
 * What stands in fields because somebody has typed it there. A form that stays once its words are saved says so by
 * `data-saved`.
 */
export function useTypedWords() {
  const [hasTyped, setTyped] = useState(false);
  const [before] = useState(() => new WeakMap<Field, string>());
  const [typed] = useState(() => new Set<Field>());

  function areLost({ by }: Way): boolean {
    // A form that is sent leads on to what it has made.
    if (by === 'app') return false;
    return [...typed].some(
      (field) =>
        field.isConnected &&
        field.value !== before.get(field) &&
        field.value.trim() !== '' &&
        !field.closest('[data-saved]'),
    );
  }

  return {
    hasTyped,
    areLost,
    onFocus: ({ target }: SyntheticEvent) => {
      for (const field of typed) if (!field.isConnected) typed.delete(field);
      if (isForWords(target) && !before.has(target)) before.set(target, target.value);
    },
    onInput: ({ target }: SyntheticEvent) => {
      if (!isForWords(target)) return;
      typed.add(target);
      setTyped(true);
    },
  };
}
