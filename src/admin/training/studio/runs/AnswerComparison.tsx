import type { ReactNode } from 'react';
import type { ModelAnswer } from '@/contract/training';
import { writingDirection } from '@/ui/forms/writingDirection';

interface AnswerColumn {
  /** Translated. */
  title: string;
  answer: ModelAnswer;
  /** How long it took, and the like. */
  details: ReactNode;
}

/** The same question, answered by the model before and after. */
export function AnswerComparison({ before, after }: { before: AnswerColumn; after: AnswerColumn }) {
  return (
    <div className="train-answers" aria-live="polite">
      {[before, after].map(({ title, answer, details }) => (
        <section key={title} aria-label={title}>
          <b>{title}</b>
          <p dir={writingDirection(answer.text)}>{answer.text}</p>
          {details}
        </section>
      ))}
    </div>
  );
}
