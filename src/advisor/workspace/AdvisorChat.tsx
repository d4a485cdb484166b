/*
 * Lays out the advisor page: the briefing, then the start view or the turns, an error if there is
 * one, and the composer with its suggestion tray. Progress, streamed text and errors come from the
 * shared ask state, while session, source and commitments come from the parent. Only whether the
 * tray is open is kept here. Typed questions go out by `onAsk`, while start cards and suggestions
 * go by `onAskSuggested`.
 */
import '@/conversation/composer/composer.css';
import { type RefObject, useId, useMemo, useState } from 'react';
import { ChatTurns } from '@/advisor/answers/ChatTurns';
import { patchAsk, useAskState } from '@/advisor/asking/askState';
import type { AdvisorSession } from '@/advisor/chats/advisorChat';
import { isSelectionProblem } from '@/advisor/memory/sources/selectionProblems';
import { StartView } from '@/advisor/start/StartView';
import { SuggestionTray } from '@/advisor/start/SuggestionTray';
import type { DialogSummary } from '@/contract/dialogs';
import { translate, translateIfString, useLanguage } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import type { Reminder } from '@/tools/reminders/reminderService';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { AdvisorComposer } from './AdvisorComposer';
import { Briefing } from './Briefing';

interface AdvisorChatProps {
  /** Missing until the chats have been read. */
  session: AdvisorSession | undefined;
  savedDialogId: number;
  sourceId: string;
  includeBoards: boolean;
  commitments: readonly Reminder[];
  notes: string;
  dialogs: readonly DialogSummary[];
  field: RefObject<HTMLTextAreaElement | null>;
  onAsk: (question: string) => void;
  /** Asks what the app proposes. */
  onAskSuggested: (question: string) => void;
  /**
   * Offered as a button inside the error, when the error is about the selected conversations.
   */
  onChooseSource: () => void;
}

/**
 * One shared array, so that `situation` keeps its identity while there is no session. A new [] at
 * each render would undo the memo.
 */
const noTurns: AdvisorSession['turns'] = [];

/** The current chat with the advisor, and the field for the next question. */
export function AdvisorChat(props: AdvisorChatProps) {
  const { session, savedDialogId, sourceId, includeBoards, commitments, notes, dialogs } = props;
  const { field, onAsk, onAskSuggested, onChooseSource } = props;
  // Called for the new render when the language changes; its result is not needed here.
  useLanguage();
  const isBusy = useAskState((state) => state.isBusy);
  // Reduced to a boolean, so the value changes when the text begins or is emptied, and not with
  // every piece that arrives.
  const hasAnswer = useAskState(({ streamed }) => streamed !== '');
  const error = useAskState((state) => state.error);
  const [isTrayOpen, setTrayOpen] = useState(false);
  // While the tray is open, going back closes it.
  useBackHandler(isTrayOpen, () => setTrayOpen(false));
  // Shared by the tray and the button that opens it, which names it in aria-controls.
  const trayId = useId();
  const turns = session?.turns ?? noTurns;
  const situation = useMemo(
    () => ({ commitments, dialogs, sourceId, turns }),
    [commitments, dialogs, sourceId, turns],
  );
  // Kept stable like `situation`, so that ChatTurns gets a new object only when one of the two ids
  // changes.
  const origin = useMemo(() => ({ savedDialogId, sourceId }), [savedDialogId, sourceId]);
  // Without a session it is not yet known whether there are turns, so the start view waits and
  // does not flash up before an existing chat. It also gives way once an answer streams in, even
  // if no turn has been added yet.
  const isEmpty = session !== undefined && turns.length === 0 && !hasAnswer;
  return (
    <>
      <Briefing commitments={commitments} notes={notes} />
      <div className="advisor-page">
        {isEmpty && <StartView isBusy={isBusy} onAsk={onAskSuggested} />}
        {session && <ChatTurns session={session} origin={origin} />}
      </div>
      {error && (
        <div role="alert" className="advisor-error">
          <p>{translateIfString(error)}</p>
          {isSelectionProblem(error) && (
            <Button variant="secondary" size="sm" onClick={onChooseSource}>
              {translate('Choose conversation context')}
            </Button>
          )}
          <IconButton label={translate('Close')} onClick={() => patchAsk({ error: '' })}>
            <XIcon />
          </IconButton>
        </div>
      )}
      <div className="writing advisor-writing">
        {isTrayOpen && (
          <SuggestionTray
            id={trayId}
            situation={situation}
            includeBoards={includeBoards}
            isBusy={isBusy}
            onAsk={(prompt) => {
              // The tray closes first, so it is gone while the answer comes in.
              setTrayOpen(false);
              onAskSuggested(prompt);
            }}
          />
        )}
        <AdvisorComposer
          field={field}
          trayId={trayId}
          isTrayOpen={isTrayOpen}
          onToggleTray={() => setTrayOpen(!isTrayOpen)}
          onAsk={onAsk}
        />
      </div>
    </>
  );
}
