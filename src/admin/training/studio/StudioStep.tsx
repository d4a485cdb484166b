/*
 * Frames one studio step: number, title and introduction, with the step's own content below. The
 * section takes focus from code, for the links in StudioHead, without becoming a tab stop.
 */
import { type ReactNode, useId } from 'react';
import { formatNumber } from '@/i18n/translate';

interface StudioStepProps {
  /** Where the overview leads. */
  id: string;
  number: number;
  /** Translated, as the text. */
  title: string;
  text: string;
  children: ReactNode;
}

export function StudioStep({ id, number, title, text, children }: StudioStepProps) {
  // Names the section by its heading, whose label includes the number hidden from screen readers.
  const titleId = useId();
  const shownNumber = formatNumber(number);
  return (
    <section id={id} tabIndex={-1} aria-labelledby={titleId} className="set-card train-step">
      <header>
        <i aria-hidden="true">{shownNumber}</i>
        <div>
          <h2 id={titleId} aria-label={`${shownNumber}. ${title}`}>
            {title}
          </h2>
          <p>{text}</p>
        </div>
      </header>
      {children}
    </section>
  );
}
