/*
 * Starts a training run on the local server, shows its progress and result, and compares the
 * answers before and after. useLocalTraining holds the runs and does the work; this component
 * keeps only the adapter rank and the question. The steps depend on each other: training needs
 * selected examples and an available worker, enabling the trained version needs a finished
 * training and an inference server, and asking needs the enabled version. While that version is
 * enabled, a new training is blocked until the original is restored.
 */
import { useState } from 'react';
import { describeSelection, deviceName, runStatusName } from '@/admin/training/studio/studioTexts';
import type {
  LiveTrainingRequest,
  ModelAnswer,
  TrainingCapabilities,
  TrainingRecord,
} from '@/contract/training';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Fold } from '@/ui/controls/Fold';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { AnswerComparison } from './AnswerComparison';
import { describeTokens, inSeconds, LONGEST_QUESTION } from './answerTexts';
import { TrainingProgress } from './TrainingProgress';
import { useLocalTraining } from './useLocalTraining';

/**
 * Collects the notes about what the server can do. Unknown capabilities and a missing worker each
 * give a single note and end there; otherwise the notes add up. A CPU worker without an inference
 * server gives two, and a worker on another device with inference gives an empty list, so nothing
 * is shown. The texts serve as React keys in the panel and must therefore differ from one another.
 */
function describeAvailability(capabilities: TrainingCapabilities | null): string[] {
  // Null means the capabilities are not known yet, which must not be reported as unavailable.
  if (capabilities === null) return [translate('Checking training availability…')];
  const { available, inferenceConfigured, device } = capabilities.local;
  // Returns early, because notes on inference and device say nothing useful without a worker.
  if (!available) {
    return [
      translate(
        'Local training is unavailable here. Configure a compatible training worker (GPU or explicitly allowed CPU), or use dataset export and an eligible hosted provider below.',
      ),
    ];
  }
  const notes: string[] = [];
  // Training still works in this case; only the button for trying the trained version stays
  // disabled.
  if (!inferenceConfigured) {
    notes.push(
      translate(
        'Training can run and save an adapter. Loading it for A/B answers needs a separate local inference server (`AI_TRAINING_INFERENCE_BASE_URL`). Chat AI can stay on its current provider.',
      ),
    );
  }
  // This is a warning only: a CPU worker does not block the start button.
  if (device === 'cpu') {
    notes.push(
      translate(
        'This worker is running CPU training for a small verification model. Expect slow runs; production fine-tuning should use a GPU worker.',
      ),
    );
  }
  return notes;
}

/**
 * Shows the time openly and folds the technical part away. Empty parts are filtered out before
 * joining, so a model m without token text reads "m" and not "m · ".
 */
function AnswerDetails({ answer }: { answer: ModelAnswer }) {
  return (
    <>
      <small>{translate('Answered in {0} seconds', [inSeconds(answer.latencyMs)])}</small>
      <Fold title={translate('Model details')}>
        <small className="wrap-anywhere">
          {[answer.model, describeTokens(answer)].filter(Boolean).join(' · ')}
        </small>
      </Fold>
    </>
  );
}

interface LocalTrainingPanelProps {
  /**
   * Handed to the hook, which is why local.train takes only the rank. Its length also decides the
   * readiness text and the start button.
   */
  selection: readonly TrainingRecord['id'][];
  /**
   * Null while still unknown. The optional chaining below then yields undefined, which keeps both
   * starting and enabling the trained version disabled.
   */
  capabilities: TrainingCapabilities | null;
}

/** Trains the model of the server with the selected examples, and lets it answer beside the one it was before. */
export function LocalTrainingPanel({ selection, capabilities }: LocalTrainingPanelProps) {
  // The hook is called with the current selection and capabilities on each render, and the buttons
  // below act through its methods.
  const local = useLocalTraining(selection, capabilities);
  // isBusy locks the controls, whereas isTraining only changes the label of the start button and
  // brings up the stop button. Stopping is deliberately not tied to isBusy in the markup below, so
  // it stays usable during a run.
  const { runs, isBusy, isTraining, isTrained, isActive, result, comparison } = local;
  // Only 8 and 16 are allowed. The select hands back strings, so '16' becomes the number 16 and
  // everything else becomes 8, which keeps the type without a cast.
  const [rank, setRank] = useState<LiveTrainingRequest['rank']>(8);
  // Stays in the field after asking, so the same question can be sent again or altered.
  const [question, setQuestion] = useState('');
  // isActive is required because there is no second version to ask until the trained one is
  // enabled.
  const canAsk = !isBusy && isActive && question.trim() !== '';

  // Says in one sentence what stands in the way of training, or where the examples will go. The
  // enabled version is checked first: with it active and three examples selected, the advice is to
  // restore the original, since the start button is disabled for that reason whatever the
  // selection.
  function describeReadiness(): string {
    if (isActive) {
      return translate('Restore the original version before starting another training run.');
    }
    // Zero examples disable the start button as well, so the text points to step 2 in that case.
    return selection.length > 0
      ? translate('Your examples will be sent to your configured local training server.')
      : translate('Approve and select examples in step 2 to enable training.');
  }

  return (
    <>
      <div className="train-box">
        <header>
          <p className="form-label">{translate('Optional: train and test')}</p>
          <h3>{translate('Train AI, then try it out')}</h3>
          <p className="set-detail">
            {translate(
              'Training helps AI learn from the examples you selected. It needs a configured local training server. Afterward, ask a question to compare the original and trained answers.',
            )}
          </p>
        </header>
        <p>
          <b>{describeSelection(selection.length)}</b>
          <span className="set-detail block">{describeReadiness()}</span>
        </p>
        {describeAvailability(capabilities).map((note) => (
          <p key={note} className="set-detail wrap-anywhere">
            {note}
          </p>
        ))}
        {runs.length > 0 && (
          <FormField label={translate('Previous training runs')}>
            <select
              className="field"
              value={local.shownId}
              disabled={isBusy}
              onChange={({ target }) => local.show(target.value)}
            >
              <option value="">{translate('Select a saved run')}</option>
              {runs.map(({ id, baseModel, status }) => (
                <option key={id} value={id}>
                  {`${baseModel} · ${runStatusName(status)} · ${id.slice(0, 8)}`}
                </option>
              ))}
            </select>
          </FormField>
        )}
        <Fold title={translate('Advanced training settings')}>
          <FormField
            label={translate('Adapter size')}
            hint={translate(
              'An adapter is a small set of learned changes added to the original AI model. Leave the default unless your technical team suggests otherwise.',
            )}
          >
            <select
              className="field"
              value={rank}
              disabled={isBusy || isActive}
              onChange={({ target }) => setRank(target.value === '16' ? 16 : 8)}
            >
              <option value={8}>{translate('Small · rank 8 (default)')}</option>
              <option value={16}>{translate('Larger · rank 16')}</option>
            </select>
          </FormField>
        </Fold>
        <div className="train-acts">
          <Button
            disabled={
              isBusy || !capabilities?.local.available || selection.length === 0 || isActive
            }
            onClick={() => local.train(rank)}
          >
            {isTraining ? translate('Training in progress…') : translate('Start training')}
          </Button>
          {isTraining && (
            <Button variant="secondary" onClick={local.stop}>
              {translate('Stop training')}
            </Button>
          )}
        </div>
        <p role="status" className="text-sm empty:hidden">
          {local.status}
        </p>
        <TrainingProgress metrics={local.metrics} />
        {result && (
          <Fold title={translate('Saved training result')}>
            <p className="text-sm">
              {translate('{0} examples · {1} optimizer steps', [
                result.trainedRecords,
                result.steps,
              ])}
              {result.device && ` · ${translate('trained on {0}', [deviceName(result.device)])}`}
            </p>
            <p className="text-sm wrap-anywhere">
              {translate('Adapter SHA-256: {0}', [result.adapterSha256])}
            </p>
          </Fold>
        )}
      </div>
      <div className="train-box">
        <header>
          <h3>{translate('Compare the answers')}</h3>
          <p className="set-detail">
            {translate(
              'When training finishes, enable the trained version for testing. This does not change the AI used across your app.',
            )}
          </p>
        </header>
        <div className="train-acts">
          <Button
            variant="secondary"
            disabled={isBusy || !isTrained || isActive || !capabilities?.local.inferenceConfigured}
            onClick={() => local.setActive(true)}
          >
            {translate('Try the trained version')}
          </Button>
          <Button
            variant="secondary"
            disabled={isBusy || !isActive}
            onClick={() => local.setActive(false)}
          >
            {translate('Restore the original version')}
          </Button>
        </div>
        <form
          className="train-ask"
          onSubmit={(event) => {
            // Keeps the browser from submitting the form itself, which would reload the page and
            // lose the state of the panel.
            event.preventDefault();
            // Tested again here, so that a submission that does not come from the button obeys the
            // same conditions. The promise is not awaited, which `void` makes explicit.
            if (canAsk) void local.compare(question);
          }}
        >
          <LeaveQuestion hasUnsaved={question.trim() !== '' && !comparison} />
          <FormField
            label={translate('Ask a question')}
            hint={translate(
              'Remove private names and project details from your question before sending it.',
            )}
          >
            <TextInput
              dir={writingDirection(question)}
              maxLength={LONGEST_QUESTION}
              placeholder={translate(
                'Ask something related to your examples, such as: What is our process for approving a purchase?',
              )}
              value={question}
              onChange={({ target }) => setQuestion(target.value)}
            />
          </FormField>
          <Button type="submit" disabled={!canAsk}>
            {translate('Ask both versions')}
          </Button>
        </form>
        {!isActive && (
          <p className="set-detail">
            {translate(
              'Finish training and choose “Try the trained version” to enable this comparison.',
            )}
          </p>
        )}
        {comparison && (
          <AnswerComparison
            before={{
              title: translate('Before training'),
              answer: comparison.baseline,
              details: <AnswerDetails answer={comparison.baseline} />,
            }}
            after={{
              title: translate('After training'),
              answer: comparison.adapted,
              details: <AnswerDetails answer={comparison.adapted} />,
            }}
          />
        )}
      </div>
    </>
  );
}
