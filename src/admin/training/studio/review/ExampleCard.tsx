/*
 * Shows one example as a card with its status, quality, question and answer. It keeps no state:
 * use and review are reported to the parent, which passes the result back as props. Only an
 * approved example gets the checkbox; others show a note that review comes first.
 */
import type { TrainingRecord } from '@/contract/training';
import { translate } from '@/i18n/translate';
import { Badge } from '@/ui/controls/Badge';
import { Checkbox } from '@/ui/forms/Checkbox';
import { writingDirection } from '@/ui/forms/writingDirection';
import { statusLabels } from './recordTexts';

interface ExampleCardProps {
  record: TrainingRecord;
  isUsed: boolean;
  /** It is the one under review. */
  isOpen: boolean;
  disabled: boolean;
  onUse: (isUsed: boolean) => void;
  onReview: () => void;
}

/**
 * A status outside these three is drawn in the neutral tone and with the label for rejected.
 */
const tones = { pending: 'warning', approved: 'success', rejected: 'neutral' } as const;

export function ExampleCard(props: ExampleCardProps) {
  const { record, isUsed, isOpen, disabled, onUse, onReview } = props;
  const { id, review_status: status, quality_score: quality, messages_json: messages } = record;
  // Goes by position, not by role: place 1 is the question and place 2 the answer, while place 0
  // is not shown. A missing message gives an empty text.
  const question = messages[1]?.content ?? '';
  const answer = messages[2]?.content ?? '';
  const name = translate('Example {0}', [id]);
  return (
    <article
      className="train-example"
      aria-label={name}
      data-used={isUsed || undefined}
      data-open={isOpen || undefined}
    >
      <header>
        <Badge tone={tones[status] ?? 'neutral'}>
          {translate(statusLabels[status] ?? statusLabels.rejected)}
        </Badge>
        <small>{`${name} · ${translate('{0}/5 quality', [quality])}`}</small>
      </header>
      <b dir={writingDirection(question)}>{question}</b>
      <p dir={writingDirection(answer)}>{answer}</p>
      <footer>
        {status === 'approved' ? (
          <Checkbox className="text-sm" checked={isUsed} onChange={onUse}>
            {translate('Use this example')}
          </Checkbox>
        ) : (
          <small>{translate('Review before selecting')}</small>
        )}
        <button type="button" className="train-link" disabled={disabled} onClick={onReview}>
          {translate('Review example')}
        </button>
      </footer>
    </article>
  );
}
