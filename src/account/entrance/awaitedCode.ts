import { useLayoutEffect } from 'react';

type Purpose = 'signup' | 'recover';

const entryOf = (purpose: Purpose) => `osmire.awaited-code.${purpose}`;

/** The address to which this tab has had a code sent, when it was closed before anybody could type it. */
export function readAwaitedCode(purpose: Purpose): string | null {
  try {
    return sessionStorage.getItem(entryOf(purpose));
  } catch {
    return null;
  }
}

/**
 * Notes the address while a screen waits for the code. Phones close the page while their owner looks into the mail, and
 * load it anew afterwards: asked for the address again, they would get another code, and go back to the mail for ever.
 */
export function useAwaitedCode(purpose: Purpose, email: string | null): void {
  // With the step itself: the page may be closed as soon as that shows.
  useLayoutEffect(() => {
    if (email === null) return;
    const entry = entryOf(purpose);
    try {
      sessionStorage.setItem(entry, email);
    } catch {
      return;
    }
    return () => sessionStorage.removeItem(entry);
  }, [purpose, email]);
}
