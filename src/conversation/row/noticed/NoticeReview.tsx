import './noticed.css';
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { FormError } from '@/ui/forms/FormError';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { Modal } from '@/ui/overlays/Modal';

interface NoticeReviewProps {
  open: boolean;
  onClose: () => void;
  /** All words in the language of the app. */
  title: string;
  description: string;
  /** What was noticed in the message. */
  found: { label: string; title: string };
  /** On the button, and while it is at work. */
  save: { label: string; busyLabel: string; isPossible: boolean };
  /** Gives why it was not saved, or null. */
  onSave: () => Promise<string | null>;
  /** Why it was not saved; it stands until somebody changes something. */
  error: string;
  onError: (error: string) => void;
  children: (isSaving: boolean) => ReactNode;
}

/** What was noticed in a message, to be looked at before anything is saved of it. */
export function NoticeReview(props: NoticeReviewProps) {
  const { open, onClose, title, description, found, save, onSave, error, onError, children } =
    props;
  const formId = useId();
  const [isSaving, setSaving] = useState(false);

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (isSaving || !save.isPossible) return;
    setSaving(true);
    onError('');
    const failure = await onSave();
    setSaving(false);
    if (failure === null) onClose();
    else onError(failure);
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      size="lg"
      dismissable={!isSaving}
      title={title}
      description={description}
      footer={
        <>
          <Button variant="ghost" disabled={isSaving} onClick={onClose}>
            {translate('Cancel')}
          </Button>
          <Button type="submit" form={formId} disabled={isSaving || !save.isPossible}>
            {isSaving ? save.busyLabel : save.label}
          </Button>
        </>
      }
    >
      <form id={formId} className="notice-review" noValidate onSubmit={submit}>
        <p className="notice-found">
          <small>{found.label}</small>
          <bdi>{isolateNumbers(found.title)}</bdi>
        </p>
        {children(isSaving)}
        <FormError error={error} />
      </form>
    </Modal>
  );
}

/** The message itself. */
export function NoticeSource({ caption, text }: { caption: ReactNode; text: string }) {
  return (
    <figure className="notice-source">
      <figcaption>{caption}</figcaption>
      <blockquote dir="auto">{isolateNumbers(text)}</blockquote>
    </figure>
  );
}
