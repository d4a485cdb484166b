/*
 * Submits the selected examples to a hosted provider once they are approved, and lists the jobs
 * with their follow-up actions. The jobs come from useHostedJobs, and one useActions instance
 * serves the panel, its jobs and the comparison, so they share a busy state and a status line. The
 * approval is tied to the model, endpoint and selection on display and falls away when one of them
 * changes. After a refresh or cancellation the list is loaded again, so the job rows follow what
 * the server reports.
 */
import { useState } from 'react';
import { useActions } from '@/admin/training/studio/useActions';
import { cancelHostedJob, refreshHostedJob } from '@/admin/training/trainingApi';
import type { TrainingCapabilities, TrainingRecord } from '@/contract/training';
import { plural, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Checkbox } from '@/ui/forms/Checkbox';
import { FormField } from '@/ui/forms/FormField';
import { HostedComparison } from './HostedComparison';
import { HostedJob } from './HostedJob';
import { useHostedJobs } from './useHostedJobs';

interface HostedTrainingPanelProps {
  selection: readonly TrainingRecord['id'][];
  capabilities: TrainingCapabilities;
}

/** Has a model trained by somebody else, who is paid for it. */
export function HostedTrainingPanel({ selection, capabilities }: HostedTrainingPanelProps) {
  // canTrain decides about the job history and which explanation appears; hosted.enabled decides
  // whether the submission form is there at all.
  const { hosted, canTrain } = capabilities;
  const { endpoint, models } = hosted;
  const actions = useActions();
  const { isBusy, run, say } = actions;
  // The hook gets `say` as well, so its messages land in the same status line as those of the
  // actions here.
  const { jobs, load, submit, beginAnew } = useHostedJobs(canTrain, say);
  // Stays '' when no model is offered, and the submit button is disabled for that value.
  const [model, setModel] = useState(models[0] ?? '');
  // An empty jobId keeps the comparison hidden. The request number is its React key: pressing
  // compare twice for the same job gives 1, then 2, and so an empty question field each time.
  const [comparing, setComparing] = useState({ jobId: '', request: 0 });

  // A fingerprint of what would be sent, such as ["m","e",["a","b"]] for model m, endpoint e and
  // examples a and b. The order counts: selecting the same examples as b, a gives another string
  // and needs another approval.
  const content = JSON.stringify([model, endpoint, selection]);
  // The comparison below sets state during rendering. React then renders again at once, before the
  // old tick can appear beside the new content, and the second pass finds both strings equal and
  // stops.
  const [approval, setApproval] = useState({ content, isGiven: false });
  // An approval is for exactly what it was given for, and is not found again later.
  if (approval.content !== content) setApproval({ content, isGiven: false });

  // Sends the submission and then takes the approval back, so that a further one needs a new tick.
  // If submit throws, neither the tick nor the message is touched, and the same content can be
  // sent again.
  const send = () =>
    run(async () => {
      await submit({ model, endpoint, record_ids: [...selection] });
      // Built on the current state, because the content may have been replaced while the request
      // was under way.
      setApproval((now) => ({ ...now, isGiven: false }));
      say(
        translate(
          'Submission recorded. Refresh its status to follow provider progress. Repeating the same submission recovers this job.',
        ),
      );
    });

  // Runs one change to a job, then loads the list. The order matters: loading first would show the
  // status from before the change. Only the loading receives the signal, so aborting does not
  // reach the change request itself.
  const changeJob = (change: (id: string) => Promise<unknown>, id: string) =>
    run(async (signal) => {
      // If this throws, the list is not loaded and the rows stay as they were.
      await change(id);
      await load(signal);
    });

  // Sends nothing. It resets the submission state of the hook and removes the tick, so the next
  // run has to be approved on its own even with the same model and examples.
  function prepareNewRun() {
    beginAnew();
    setApproval({ content, isGiven: false });
    say(
      translate(
        'Ready for a new training run. Review the selected examples and approve a new submission.',
      ),
    );
  }

  return (
    <div className="train-box">
      <header>
        <h3>{translate('Train through an API provider')}</h3>
        <p className="set-detail">
          {translate(
            'Only models supported by the configured training provider can be fine-tuned. Other models can use your downloaded examples with their supported customization tools.',
          )}
        </p>
      </header>
      {hosted.enabled ? (
        <>
          <FormField label={translate('Training model')}>
            <select
              className="field"
              value={model}
              disabled={isBusy}
              onChange={({ target }) => setModel(target.value)}
            >
              {models.map((each) => (
                <option key={each}>{each}</option>
              ))}
            </select>
          </FormField>
          <p className="set-detail wrap-anywhere">
            {translate(
              'Provider receiving the dataset: {0}. Provider retention and training charges apply. Withdrawing chat permission cannot erase a file already uploaded or undo completed training.',
              [endpoint],
            )}
          </p>
          <Checkbox
            className="text-sm"
            checked={approval.isGiven}
            disabled={isBusy}
            onChange={(isGiven) => setApproval({ content, isGiven })}
          >
            {translate(
              plural(
                selection.length,
                'I approve sending this reviewed example to this provider and starting a paid training job.',
                'I approve sending these {0} reviewed examples to this provider and starting a paid training job.',
              ),
              [selection.length],
            )}
          </Checkbox>
          <Button
            className="justify-self-start"
            disabled={isBusy || !approval.isGiven || model === '' || selection.length === 0}
            onClick={send}
          >
            {translate('Submit training job')}
          </Button>
        </>
      ) : (
        <p>
          {canTrain
            ? translate(
                'Hosted training is not configured or is disabled by the local data policy. Your approved dataset can still be downloaded.',
              )
            : translate(
                'Shared GPU and paid API training require an administrator with AI access. You can curate and export your own dataset.',
              )}
        </p>
      )}
      <p role="status" className="text-sm empty:hidden">
        {actions.status}
      </p>
      {canTrain && (
        <Button
          variant="secondary"
          className="justify-self-start"
          disabled={isBusy}
          onClick={() => run(load)}
        >
          {translate('Reload job history')}
        </Button>
      )}
      {jobs.length > 0 && (
        <ul className="train-form">
          {jobs.map((job) => (
            <HostedJob
              key={job.id}
              job={job}
              isBusy={isBusy}
              onRefresh={() => changeJob(refreshHostedJob, job.id)}
              onCancel={() => changeJob(cancelHostedJob, job.id)}
              onBeginAnew={prepareNewRun}
              onCompare={() =>
                setComparing(({ request }) => ({ jobId: job.id, request: request + 1 }))
              }
            />
          ))}
        </ul>
      )}
      {comparing.jobId !== '' && (
        <HostedComparison key={comparing.request} jobId={comparing.jobId} actions={actions} />
      )}
    </div>
  );
}
