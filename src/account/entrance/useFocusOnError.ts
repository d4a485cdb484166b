import { type RefObject, useEffect } from 'react';

/** Leads to the field that has to change, as soon as a message says that one has. */
export function useFocusOnError(form: RefObject<HTMLElement | null>, message: string | null): void {
  useEffect(() => {
    if (message === null) return;
    form.current
      ?.querySelector<HTMLElement>('[aria-invalid="true"]:enabled, [type="checkbox"]:invalid')
      ?.focus();
  }, [form, message]);
}
