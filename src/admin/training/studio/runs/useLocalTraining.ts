/*
 * Holds the state behind the panel for trainings on the server: the runs, the one shown, its
 * metrics, result and comparison, and one status text. `train` opens a stream, and `follow` turns
 * its events into state until the stream ends. If a result came, the new run joins the list and
 * becomes the one shown, which is the run that `setActive` and `compare` work on. Those two go
 * through `run`, which keeps the busy flag and reports errors.
 */
import { useEffect, useRef, useState } from 'react';
import { scrubTrainingText } from '@/admin/training/scrubTrainingText';
import {
  activateTraining,
  compareLocalAnswers,
  getLocalTrainings,
  rollBackTraining,
  startLiveTraining,
} from '@/admin/training/trainingApi';
import { trainingErrorText } from '@/admin/training/trainingErrorText';
import type {
  LiveTrainingEvent,
  LiveTrainingRequest,
  LocalTrainingRun,
  ModelComparison,
  TrainingCapabilities,
  TrainingRecord,
} from '@/contract/training';
import { translate } from '@/i18n/translate';
import { currentSession } from '@/session/session';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';
import { inSeconds } from './answerTexts';
import { readTrainingEvents } from './readTrainingEvents';

/**
 * Older metrics are dropped: after 600 of them, the list holds numbers 101 to 600.
 */
const MOST_METRICS = 500;

export type TrainingMetric = Extract<LiveTrainingEvent, { type: 'metric' }>;
type TrainingResult = Extract<LiveTrainingEvent, { type: 'complete' }>;

/** The trainings on the server's own machine. One that runs ends with the screen. */
export function useLocalTraining(
  selection: readonly TrainingRecord['id'][],
  capabilities: TrainingCapabilities | null,
) {
  const [runs, setRuns] = useState<readonly LocalTrainingRun[]>([]);
  const [shownId, setShownId] = useState('');
  const [metrics, setMetrics] = useState<readonly TrainingMetric[]>([]);
  const [result, setResult] = useState<TrainingResult | null>(null);
  const [comparison, setComparison] = useState<ModelComparison | null>(null);
  const [status, setStatus] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [isTraining, setTraining] = useState(false);
  const training = useRef<AbortController>(undefined);
  useKeptFocus(isBusy);
  useEffect(() => () => training.current?.abort(), []);

  const canTrain = capabilities?.canTrain === true;
  useEffect(() => {
    if (!canTrain) return;
    const closed = new AbortController();
    // If the list can't be loaded it stays as it is, without a message; starting a training does
    // not depend on it.
    getLocalTrainings(closed.signal).then(setRuns, () => undefined);
    return () => closed.abort();
  }, [canTrain]);

  function show(id: string) {
    setShownId(id);
    setMetrics([]);
    setResult(null);
    setComparison(null);
  }

  async function follow(request: LiveTrainingRequest, signal: AbortSignal): Promise<void> {
    const { body } = await startLiveTraining(request, signal);
    if (body === null) throw new Error('Missing stream');
    let id = '';
    // `complete` does not end the loop, because an `error` may still follow it, and then the run
    // must not be listed.
    let isComplete = false;
    for await (const event of readTrainingEvents(body)) {
      if (event.type === 'started') {
        id = event.jobId;
        setStatus(translate('Learning from your selected examples…'));
      } else if (event.type === 'metric') {
        setMetrics((before) => [...before, event].slice(-MOST_METRICS));
      } else if (event.type === 'error') {
        throw new Error(event.error);
      } else if (event.type === 'complete') {
        isComplete = true;
        setResult(event);
      }
    }
    // A stream can also end quietly before any result. Without this check such a run would be
    // listed as ready.
    if (!isComplete) throw new Error('Training stream ended before completion');
    const baseModel = capabilities?.local.baseModel ?? '';
    setRuns((before) => [{ id, baseModel, status: 'ready' }, ...before]);
    setShownId(id);
    setStatus(
      translate(
        'Training finished and the adapter was saved. Choose “Try the trained version” to test its answers.',
      ),
    );
  }

  async function train(rank: LiveTrainingRequest['rank']) {
    const session = currentSession();
    if (session === null) return;
    // Each training needs a new controller, since an aborted one can't be used again.
    training.current = new AbortController();
    // Stopping, leaving the screen and the end of the session all abort the same request.
    const signal = AbortSignal.any([training.current.signal, session.ended]);
    setBusy(true);
    setTraining(true);
    setStatus(translate('Connecting to the training server…'));
    // Clears the figures of the run before. With no id shown, `isTrained` stays false while the
    // new one is learning.
    show('');
    try {
      await follow({ record_ids: [...selection], rank }, signal);
    } catch (error) {
      // The result may have arrived before the failure, so it is taken back. The metrics stay, and
      // with them the curve so far.
      setResult(null);
      setStatus(trainingErrorText(error));
    }
    setBusy(false);
    setTraining(false);
  }

  async function run(action: () => Promise<void>) {
    setBusy(true);
    // Errors end here as status text, so the busy flag is lowered after a failure too.
    await action().catch((error) => setStatus(trainingErrorText(error)));
    setBusy(false);
  }

  const shown = runs.find(({ id }) => id === shownId);
  const isActive = shown?.status === 'active';
  return {
    runs,
    shownId,
    show,
    metrics,
    result,
    comparison,
    status:
      status ||
      (selection.length === 0 ? translate('Select approved examples above to get started.') : ''),
    isBusy,
    isTraining,
    /** There is something to load and ask. */
    isTrained: isActive || shown?.status === 'ready',
    isActive,
    train,
    stop: () => training.current?.abort(),
    /** Loads what was learned, to be asked, or puts it away again. */
    setActive: (isLoaded: boolean) =>
      run(async () => {
        const { loadMs } = await (isLoaded ? activateTraining : rollBackTraining)(shownId);
        // The list is changed in place of loading it again: if run A is active and B gets loaded,
        // B becomes active and A goes back to ready.
        setRuns((before) =>
          before.map((each) => {
            if (each.id === shownId) return { ...each, status: isLoaded ? 'active' : 'ready' };
            // Only one is loaded at a time.
            return each.status === 'active' ? { ...each, status: 'ready' } : each;
          }),
        );
        const done = isLoaded
          ? translate('Trained version ready to test')
          : translate('Original version restored');
        setStatus(translate('{0} ({1} seconds)', [done, inSeconds(loadMs)]));
      }),
    compare: (question: string) =>
      run(async () => {
        // The question is scrubbed before it is sent, as `compareLocalAnswers` demands.
        setComparison(await compareLocalAnswers(shownId, scrubTrainingText(question)));
      }),
  };
}
