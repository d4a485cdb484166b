/*
 * Sends one question to the baseline and the trained model of a hosted job and shows both answers
 * side by side. The question passes through scrubTrainingText on its way out, while the field
 * keeps what was typed. Busy state and errors go through the `actions` of the surrounding panel,
 * so asking is blocked while another action of that panel runs.
 */
import { useState } from 'react';
import { scrubTrainingText } from '@/admin/training/scrubTrainingText';
import type { Actions } from '@/admin/training/studio/useActions';
import { compareHostedAnswers } from '@/admin/training/trainingApi';
import type { ModelAnswer, ModelComparison } from '@/contract/training';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { AnswerComparison } from './AnswerComparison';
import { describeTokens, inSeconds, LONGEST_QUESTION } from './answerTexts';

/**
 * Gives the time in seconds, converted from latencyMs, followed by the token text.
 */
const describeAnswer = (answer: ModelAnswer) => (
  <small>
    {`${translate('{0} seconds', [inSeconds(answer.latencyMs)])} · ${describeTokens(answer)}`}
  </small>
);

/** Asks a model that was trained elsewhere. Another one begins anew (`key`). */
export function HostedComparison({ jobId, actions }: { jobId: string; actions: Actions }) {
  const [question, setQuestion] = useState('');
  // Null until the first answer arrives. A later question leaves the old answers in view until the
  // new ones replace them.
  const [comparison, setComparison] = useState<ModelComparison | null>(null);
  // A question of blanks only counts as empty.
  const canAsk = !actions.isBusy && question.trim() !== '';

  const ask = () =>
    actions.run(async (signal) =>
      setComparison(await compareHostedAnswers(jobId, scrubTrainingText(question), signal)),
    );

  return (
    <>
      <form
        className="train-ask"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          // Checked here as well as on the button, so the rule holds for whatever way the form is
          // submitted.
          if (canAsk) void ask();
        }}
      >
        <LeaveQuestion hasUnsaved={question.trim() !== '' && !comparison} />
        <FormField
          label={translate('Held-out question for both models')}
          hint={translate(
            'Remove private names and project details. This question is sent to the training provider for both models; inference charges apply.',
          )}
        >
          <TextInput
            dir={writingDirection(question)}
            maxLength={LONGEST_QUESTION}
            value={question}
            onChange={({ target }) => setQuestion(target.value)}
          />
        </FormField>
        <Button type="submit" disabled={!canAsk}>
          {translate('Ask baseline and trained model')}
        </Button>
      </form>
      {comparison && (
        <AnswerComparison
          before={{
            title: translate('Baseline'),
            answer: comparison.baseline,
            details: describeAnswer(comparison.baseline),
          }}
          after={{
            title: translate('Trained model'),
            answer: comparison.adapted,
            details: describeAnswer(comparison.adapted),
          }}
        />
      )}
    </>
  );
}
