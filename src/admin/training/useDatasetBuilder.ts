/*
 * Holds the state and the two long runs behind building training examples from one's own chats.
 * `prepare` reads the chats into sources, which can be corrected; `planBatches` derives from them
 * what would be sent, and `create` sends it once consent is given. Both runs get their abort
 * signal from `begin`, report through the one status line and turn failures into text instead of
 * throwing. New sources withdraw the consent and discard the progress of an earlier creation.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import type { TrainingCapabilities } from '@/contract/training';
import { translate } from '@/i18n/translate';
import { currentSession } from '@/session/session';
import { batchTrainingSources, type TrainingBatch } from './batchTrainingSources';
import type { OwnMessages, TrainingSource } from './collectOwnMessages';
import { createExamples, type ExampleCount } from './createExamples';
import { prepareAllChats } from './prepareAllChats';
import { readSource } from './readSource';
import { trainingErrorText } from './trainingErrorText';

/**
 * Empty batches without an error mean that no source was meaningful; with an error they mean that
 * planning failed. `create` treats the two differently.
 */
interface Plan {
  batches: TrainingBatch[];
  /** Why there are none. */
  error?: unknown;
}

/** What creation would send now. A text that has become too long while it was edited must not break the screen. */
function planBatches(sources: readonly TrainingSource[]): Plan {
  // This runs while the component renders, so an exception that got out would take the screen
  // down. It is kept as a value, and `create` reports it.
  try {
    const meaningful = sources.filter((source) => readSource(source).isMeaningful);
    return { batches: batchTrainingSources(meaningful) };
  } catch (error) {
    return { batches: [], error };
  }
}

function describePreparation({ sources, unreadable, failedDialogs }: OwnMessages): string {
  const counts = translate(
    '{0} text sections prepared from your messages. {1} messages could not be decrypted. {2} conversations could not be fully read.',
    [sources.length, unreadable, failedDialogs.length],
  );
  // Only conversations that failed bring the advice to retry. Messages that could not be decrypted
  // are counted above but do not lead to it.
  if (failedDialogs.length === 0) return counts;
  const advice = translate(
    'This preview is incomplete; retry preparation to include missing history.',
  );
  return `${counts} ${advice}`;
}

function describeCreation({ done, duplicates, empty }: ExampleCount): string {
  // `done` counts every batch that was dealt with, whatever came of it. With 10 done, 2 duplicates
  // and 1 empty, the text says 7 created and 2 already existed, and the empty one is told below.
  const counts = translate(
    '{0} examples created; {1} already existed. Review and approve them below before starting model training.',
    [done - duplicates - empty, duplicates],
  );
  if (empty === 0) return counts;
  return `${counts} ${translate('{0} batches held too little to learn from.', [empty])}`;
}

/** The work behind `AllChatsDatasetBuilder`. It is lost when the builder closes, and stops with it. */
export function useDatasetBuilder(
  capabilities: TrainingCapabilities | null,
  onCreated: () => void,
) {
  const [names, setNames] = useState('');
  const [sources, setSources] = useState<readonly TrainingSource[]>([]);
  const [hasConsent, setConsent] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const [status, setStatus] = useState('');
  /** Null until creation has begun: from then on the texts stay as they were reviewed. */
  const [remaining, setRemaining] = useState<readonly TrainingBatch[] | null>(null);
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);
  const plan = useMemo(() => planBatches(sources), [sources]);

  // Null while the capabilities are not there yet, and also when distillation is unavailable;
  // either way `create` does nothing.
  const provider = capabilities?.distillation.available ? capabilities.distillation : null;
  // An empty `remaining` still wins over the plan, as `??` passes over null only. After a complete
  // run there is thus nothing left to send, and the same batches are not offered again.
  const batches = remaining ?? plan.batches;
  // What is too long is told when creation is tried.
  const isTooLong = remaining === null && plan.error !== undefined;

  function showSources(found: readonly TrainingSource[]) {
    setSources(found);
    setRemaining(null);
    setConsent(false);
  }

  /** Ends with the session too; a profile that is saved meanwhile changes nothing. */
  function begin(sessionEnded: AbortSignal): AbortSignal {
    // An aborted controller cannot be used again, so each run gets its own. `stop` and the cleanup
    // on unmounting look it up in the ref and so reach the run begun last.
    running.current = new AbortController();
    setBusy(true);
    return AbortSignal.any([running.current.signal, sessionEnded]);
  }

  async function prepare() {
    const session = currentSession();
    if (session === null || session.user.platformRole === 'user') return;
    const signal = begin(session.ended);
    // The old preview goes before reading starts, so a preparation that fails or is stopped leaves
    // no sources from an earlier one.
    showSources([]);
    setStatus(translate('Reading your conversation list…'));
    try {
      const found = await prepareAllChats(session.userId, names.split('\n'), signal, (done, all) =>
        setStatus(translate('Prepared {0} of {1} conversations…', [done, all])),
      );
      showSources(found.sources);
      setStatus(describePreparation(found));
    } catch (error) {
      setStatus(trainingErrorText(error));
    }
    setBusy(false);
  }

  async function create() {
    const session = currentSession();
    if (session === null || !hasConsent || provider === null) return;
    // Has to come before the check for empty batches: a failed plan has none either, and the
    // button would do nothing without a word.
    if (isTooLong) {
      setStatus(trainingErrorText(plan.error));
      return;
    }
    if (batches.length === 0) return;
    const signal = begin(session.ended);
    // Freezes the list at what is sent now. With 5 batches and 2 done, the last 3 stay in
    // `remaining`, and another call of `create` sends just those, counting from zero.
    setRemaining(batches);
    let count: ExampleCount = { done: 0, duplicates: 0, empty: 0 };
    const showNext = () =>
      setStatus(translate('Creating example {0} of {1}…', [count.done + 1, batches.length]));
    showNext();
    try {
      await createExamples(batches, provider, signal, (now) => {
        count = now;
        setRemaining(batches.slice(now.done));
        // After the last batch there is no next one; without this check the status would announce
        // example 6 of 5.
        if (now.done < batches.length) showNext();
      });
      // Reached on success only. After a failure the consent stands, so the remaining batches can
      // be tried again.
      setConsent(false);
      setStatus(describeCreation(count));
    } catch (error) {
      const left = batches.length - count.done;
      const made = count.done - count.empty;
      const counts = translate('{0} examples created; {1} batches remain.', [made, left]);
      setStatus(`${counts} ${trainingErrorText(error)}`);
    }
    setBusy(false);
    // Runs after a failure or a stop too, since some examples may have been made before it.
    onCreated();
  }

  return {
    names,
    // The names are used while reading, so a preview made with other names no longer fits and is
    // dropped.
    hide(next: string) {
      setNames(next);
      showSources([]);
    },
    sources,
    correct(source: TrainingSource, text: string) {
      // The source is found by identity, so it has to be an object from the current `sources`. Its
      // replacement is a new object, which also makes the plan be worked out again.
      setSources((all) => all.map((each) => (each === source ? { ...source, text } : each)));
      setConsent(false);
    },
    hasConsent,
    setConsent,
    isBusy,
    status,
    remaining,
    batchCount: batches.length,
    canCreate: !isBusy && hasConsent && provider !== null && (isTooLong || batches.length > 0),
    provider,
    prepare,
    create,
    // Only gives the signal. `isBusy` stays true until the run itself has settled.
    stop: () => running.current?.abort(),
  };
}
