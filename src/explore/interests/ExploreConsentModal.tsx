/*
 * Shows the dialog in which people pick topics by hand, have them found in their messages, or
 * decline. Choices live in a draft until a button writes them to the consent record. Starting an
 * analysis writes the record first, with `confirmedTopics` holding what counted before. `choose`
 * then confirms by removing that field, and `continueInBackground` clears it while the analysis
 * goes on. During a run the picker gives way to the progress.
 */
import '@/ui/forms/settings.css';
import './exploreConsent.css';
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { queryKeys } from '@/api/queryKeys';
import { useExploreLabels } from '@/explore/labels';
import { formatDateTime } from '@/i18n/dates';
import { formatNumber, translate } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { isSignedIn } from '@/session/session';
import { Button } from '@/ui/controls/Button';
import { Switch } from '@/ui/forms/Switch';
import { AiIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { AnalysisStatus } from './AnalysisStatus';
import { type ExploreConsent, feedTopics, MOST_TOPICS } from './exploreConsent';
import { useExploreConsent } from './exploreConsentStore';
import { InterestPicker } from './InterestPicker';
import {
  cancelLocalTopicAnalysis,
  runLocalTopicAnalysis,
  useExploreAnalysisProgress,
} from './localTopicAnalysis';

interface Draft {
  selection: string[];
  isDaily: boolean;
}

/** What is being chosen. Begins anew from the stored record whenever `origin` changes. */
function useDraft(origin: string, { topics, dailyLocalAnalysis = true }: ExploreConsent) {
  const [draft, setDraft] = useState<(Draft & { origin: string }) | null>(null);
  // A draft of another origin is passed over at once, so its choices are not shown for even one
  // render.
  const current =
    draft?.origin === origin ? draft : { origin, selection: topics, isDaily: dailyLocalAnalysis };
  // Setting state while rendering makes React render again right away. The next pass finds this
  // very object in `draft`, so the two are equal and it ends there; building a new object each
  // time would loop.
  if (draft !== current) setDraft(current);
  return [current, (change: Partial<Draft>) => setDraft({ ...current, ...change })] as const;
}

interface ExploreConsentModalProps {
  open: boolean;
  onClose: () => void;
}

/**
 * Where people decide what Explore may know of them. What is found in their messages may leave the device only after
 * they have confirmed it here, or have left it to go on without them.
 */
export function ExploreConsentModal({ open, onClose }: ExploreConsentModalProps) {
  const { labels, language } = useExploreLabels();
  const queryClient = useQueryClient();
  const userId = useAuthStore(({ user }) => user?.id);
  const { value, set } = useExploreConsent();
  const progress = useExploreAnalysisProgress();
  // Progress names the user it belongs to. That of another account counts as idle here.
  const status = progress.userId === userId ? progress.status : 'idle';
  const isRunning = status === 'running';
  const { confirmedTopics, automaticTopics = [] } = value;
  // Found before the page was loaded again. After an analysis that was stopped, nothing is.
  const isWaiting =
    confirmedTopics !== undefined &&
    automaticTopics.some(
      (topic) => value.topics.includes(topic) && !confirmedTopics.includes(topic),
    );
  // Either an analysis has completed, or the stored record still holds topics to confirm. With
  // topics Music and Art, Art automatic and only Music confirmed, Art is waiting. The second case
  // needs 'idle', so a failed analysis does not offer its topics as found.
  const isFound = !isRunning && (status === 'completed' || (isWaiting && status === 'idle'));
  // The draft starts over when the account changes, when the dialog opens or closes, and when the
  // time of the last analysis changes, which brings newly stored topics into the selection.
  const [{ selection, isDaily }, change] = useDraft(
    `${userId} ${open} ${value.lastLocalAnalysisAt}`,
    value,
  );

  function startAnalysis() {
    if (isRunning || userId === undefined) return;
    // Stored before the analysis starts. `topics` takes the draft, while `confirmedTopics` is
    // worked out from the record as it was, so a new selection does not count as confirmed merely
    // because an analysis began.
    set({
      ...value,
      mode: 'local',
      topics: selection,
      dailyLocalAnalysis: isDaily,
      confirmedTopics: feedTopics(value),
    });
    // Not awaited: the dialog follows the run through `useExploreAnalysisProgress`. The dialogs
    // are whatever the query cache holds, undefined if it holds none; nothing is fetched for them
    // here.
    void runLocalTopicAnalysis({
      userId,
      language,
      dialogs: queryClient.getQueryData(queryKeys.dialogs),
    });
  }

  // 'local' has two meanings. With nothing found it starts an analysis and leaves the dialog open;
  // with topics found it confirms the selection and closes. The other two modes cancel the
  // analysis before they store anything.
  function choose(mode: 'manual' | 'local' | 'declined') {
    if (mode !== 'local') cancelLocalTopicAnalysis();
    else if (!isFound) return startAnalysis();
    // `userId` is from the last render, so the session is asked again at the moment of the press,
    // before anything is written.
    if (userId === undefined || !isSignedIn(userId)) return;
    // Leaving the field out is what confirms the topics: without it `isWaiting` is false, and the
    // dialog has nothing more to ask.
    const { confirmedTopics: _, ...record } = value;
    set({ ...record, mode, topics: selection, dailyLocalAnalysis: isDaily });
    onClose();
  }

  function continueInBackground() {
    // Lifts the wait for confirmation without stopping the run. It spreads the stored record, not
    // the draft.
    set({ ...value, confirmedTopics: undefined });
    onClose();
  }

  function changeDaily(dailyLocalAnalysis: boolean) {
    change({ isDaily: dailyLocalAnalysis });
    // In local mode the switch is saved at once. In the other modes it stays in the draft until a
    // button stores the whole choice.
    if (value.mode === 'local') set({ ...value, dailyLocalAnalysis });
  }

  // Follows the two meanings of `choose('local')`: confirm what was found, or look for it.
  const localLabel = isFound ? translate('Show these topics in Explore') : labels.local;
  return (
    <Modal
      open={open}
      onClose={onClose}
      title={labels.consentTitle}
      description={translate(
        'Choose what you like to read about. Your messages are looked at on this device alone.',
      )}
      dismissable={value.mode !== 'pending'}
      initialFocus="panel"
    >
      <div className="interests">
        <section className="set-card from-chats">
          <Button
            variant="subtle"
            leftIcon={<AiIcon className={isRunning ? 'animate-spin' : undefined} />}
            disabled={isRunning || userId === undefined}
            onClick={startAnalysis}
          >
            {labels.autoGenerate}
          </Button>
          <Switch label={translate('Daily analysis')} checked={isDaily} onChange={changeDaily} />
          {value.lastLocalAnalysisAt && (
            <p className="text-muted text-sm">
              {`${translate('Last analysis')}: ${formatDateTime(value.lastLocalAnalysisAt)}`}
            </p>
          )}
          {status === 'error' && (
            <p role="alert" className="text-danger text-sm">
              {translate('Analysis could not finish. Your topics are unchanged. Try again.')}
            </p>
          )}
          {isFound && (
            <p role="status" className="text-sm">
              {`${translate('Completed')} · ${formatNumber(selection.length)}/${formatNumber(MOST_TOPICS)}`}
            </p>
          )}
        </section>
        {isRunning ? (
          <AnalysisStatus progress={progress} onContinueInBackground={continueInBackground} />
        ) : (
          <InterestPicker
            selection={selection}
            onChange={(topics) => change({ selection: topics })}
            isFound={isFound}
          />
        )}
        <div className="interest-choices">
          <Button
            variant={isFound ? 'secondary' : 'primary'}
            disabled={isRunning}
            onClick={() => choose('manual')}
          >
            {labels.manual}
          </Button>
          <Button
            variant={isFound ? 'primary' : 'secondary'}
            disabled={isRunning || userId === undefined}
            onClick={() => choose('local')}
          >
            {isRunning ? translate('Live scanning chats and groups…') : localLabel}
          </Button>
          <Button variant="ghost" disabled={isRunning} onClick={() => choose('declined')}>
            {labels.decline}
          </Button>
        </div>
      </div>
    </Modal>
  );
}
