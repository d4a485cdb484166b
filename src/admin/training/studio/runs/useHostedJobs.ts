import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { getHostedJobs, submitHostedJob } from '@/admin/training/trainingApi';
import { trainingErrorText } from '@/admin/training/trainingErrorText';
import type { HostedTrainingJob, HostedTrainingRequest } from '@/contract/training';

const terminalHostedStatuses = ['succeeded', 'failed', 'cancelled', 'upload_failed'];

export const isFinal = ({ status }: HostedTrainingJob) => terminalHostedStatuses.includes(status);

type Submission = Omit<HostedTrainingRequest, 'requestId' | 'cloudConsent'>;

/** The paid trainings of this account. */
export function useHostedJobs(canTrain: boolean, say: (status: string) => void) {
  const [jobs, setJobs] = useState<readonly HostedTrainingJob[]>([]);
  const changes = useRef(0);
  // The same submission again, under the same id, gives the job that the server may have begun already.
  const kept = useRef<{ signature: string; requestId: string }>(undefined);

  async function load(signal: AbortSignal) {
    changes.current += 1;
    const change = changes.current;
    const loaded = await getHostedJobs(signal);
    if (change === changes.current) setJobs(loaded);
  }

  const begin = useEffectEvent((signal: AbortSignal) => {
    load(signal).catch((error) => {
      if (!signal.aborted) say(trainingErrorText(error));
    });
  });
  useEffect(() => {
    if (!canTrain) return;
    const closed = new AbortController();
    begin(closed.signal);
    return () => closed.abort();
  }, [canTrain]);

  return {
    jobs,
    load,
    async submit({ model, endpoint, record_ids }: Submission) {
      const signature = JSON.stringify([model, endpoint, record_ids]);
      if (kept.current?.signature !== signature) {
        kept.current = { signature, requestId: crypto.randomUUID() };
      }
      const { requestId } = kept.current;
      const body = { model, endpoint, record_ids, cloudConsent: true, requestId } as const;
      const job = await submitHostedJob(body);
      // An older list, still on its way, lacks it.
      changes.current += 1;
      setJobs((before) => [job, ...before.filter(({ id }) => id !== job.id)]);
      if (isFinal(job)) kept.current = undefined;
    },
    /** The next submission is another job, even of the same examples. */
    beginAnew() {
      kept.current = undefined;
    },
  };
}
