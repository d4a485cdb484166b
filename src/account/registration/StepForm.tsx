import { type ReactNode, useId, useRef } from 'react';
import { pageTitle } from '@/account/entrance/entranceStyles';
import { FormAlert } from '@/account/entrance/FormAlert';
import { useBeginAtTop } from '@/account/entrance/useBeginAtTop';
import { useFocusOnError } from '@/account/entrance/useFocusOnError';

interface StepFormProps {
  title: string;
  lead: ReactNode;
  message: string | null;
  onSubmit: () => void;
  /** The button that leads on, and what else stands below the message. */
  actions: ReactNode;
  children: ReactNode;
}

/** One step of registration: a form of its own, named by its heading and read out as it appears. */
export function StepForm({ title, lead, message, onSubmit, actions, children }: StepFormProps) {
  const id = useId();
  const form = useRef<HTMLFormElement>(null);

  useBeginAtTop(form);
  useFocusOnError(form, message);

  return (
    <form
      ref={form}
      noValidate
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-lead`}
      className="appear grid grid-cols-1 gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      <header>
        <h1 id={`${id}-title`} className={pageTitle}>
          {title}
        </h1>
        <p id={`${id}-lead`} className="wrap-anywhere mt-1.5 text-pretty text-muted text-sm">
          {lead}
        </p>
      </header>
      {children}
      <FormAlert message={message} />
      {actions}
    </form>
  );
}
