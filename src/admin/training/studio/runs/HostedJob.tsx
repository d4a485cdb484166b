/*
 * Shows one hosted training job with its model, status and time, and offers the actions its status
 * permits. It keeps no state: each button calls back to the panel, which does the work and passes
 * the job down again. A final job can be followed by a new run, any other can be cancelled, and
 * comparing is offered only after success.
 */
import { runStatusName } from '@/admin/training/studio/studioTexts';
import type { HostedTrainingJob } from '@/contract/training';
import { formatDateTime } from '@/i18n/dates';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { isFinal } from './useHostedJobs';

interface HostedJobProps {
  job: HostedTrainingJob;
  /**
   * Disables all buttons of the job, not just the one that was pressed.
   */
  isBusy: boolean;
  onRefresh: () => void;
  onCancel: () => void;
  /**
   * Prepares the panel for another submission; this job itself is not changed.
   */
  onBeginAnew: () => void;
  onCompare: () => void;
}

export function HostedJob(props: HostedJobProps) {
  const { job, isBusy, onRefresh, onCancel, onBeginAnew, onCompare } = props;
  // Shared by the buttons below. `as const` keeps 'secondary' and 'sm' as literal types instead of
  // widening them to string.
  const button = { variant: 'secondary', size: 'sm', disabled: isBusy } as const;
  return (
    <li className="train-job">
      <p>
        <b>
          <bdi>{job.model}</bdi>
          {` · ${runStatusName(job.status)}`}
        </b>
        <small className="set-detail block">{formatDateTime(job.created_at)}</small>
      </p>
      {job.status === 'submission_unknown' && (
        <p className="text-sm">
          {translate(
            'The provider may have accepted this job. Refresh to reconcile it before starting another submission.',
          )}
        </p>
      )}
      {job.fine_tuned_model && (
        <p className="text-sm wrap-anywhere">
          {translate('Trained model: {0}', [job.fine_tuned_model])}
        </p>
      )}
      <div className="train-acts">
        <Button {...button} onClick={onRefresh}>
          {translate('Refresh status')}
        </Button>
        {isFinal(job) ? (
          <Button {...button} onClick={onBeginAnew}>
            {translate('Prepare a new run')}
          </Button>
        ) : (
          <Button {...button} onClick={onCancel}>
            {translate('Cancel job')}
          </Button>
        )}
        {job.status === 'succeeded' && (
          <Button {...button} onClick={onCompare}>
            {translate('Compare this model')}
          </Button>
        )}
      </div>
    </li>
  );
}
