/*
 * Holds the dialog in which a person asks AI about one conversation, and the plan dialog that can
 * follow it. A question comes from the field or as a request from outside; both go through the
 * same run, which starts for neither until consent is given and the provider is enabled. The run
 * supplies progress, answer, evidence and error, and what is shown is derived from these. Closing
 * or changing the mode drops the run but keeps the typed question.
 */
import '@/ui/controls/aiTile.css';
import './questions.css';
import { useEffect, useRef, useState } from 'react';
import { mayProcess } from '@/ai/processingBoundary';
import { useAdvisorStatus } from '@/ai/useAdvisorStatus';
import type { ConversationQuestionMode } from '@/contract/ai';
import { jumpToMessage } from '@/conversation/list/jumpToMessage';
import { TurnIntoPlanModal } from '@/conversation/planning/TurnIntoPlanModal';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Fold } from '@/ui/controls/Fold';
import { Spinner } from '@/ui/controls/Spinner';
import { AiIcon } from '@/ui/icons';
import { EXIT_MS } from '@/ui/overlays/Dialog';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { AskingHindrances } from './AskingHindrances';
import { AssistantAnswer, MessagesUsed } from './AssistantAnswer';
import type { ConversationAssistantRequest } from './assistantRequest';
import { QuestionForm } from './QuestionForm';
import { conversationAssistantModes, isAnswerable } from './questionModes';
import { useConversationQuestion } from './useConversationQuestion';

/**
 * In UTF-16 units, as slice counts: of an answer with 15,000, the first 12,000 go into the plan
 * and the rest is left out.
 */
const LONGEST_PLAN_SOURCE = 12_000;

interface ConversationAssistantProps {
  dialogId: number;
  /** The conversation's name. */
  name: string;
  open: boolean;
  onClose: () => void;
  /** How many messages were unread when the person came. */
  unreadCount: number;
  request: ConversationAssistantRequest | null;
}

/** Answers questions about one conversation from its own messages. */
export function ConversationAssistant(props: ConversationAssistantProps) {
  // The key makes React start afresh for another conversation, so no question, answer or plan is
  // carried from one chat into the next.
  return <Assistant key={props.dialogId} {...props} />;
}

interface SuggestionsProps {
  hasExamples: boolean;
  onChoose: (question: string) => void;
}

function Suggestions({ hasExamples, onChoose }: SuggestionsProps) {
  const examples = [translate('What did we decide?'), translate('What are the next steps?')];
  return (
    <EmptyState
      title={translate('What would you like to know?')}
      description={translate(
        'Ask a question, find a detail, or turn this chat into a clear summary.',
      )}
      action={
        hasExamples && (
          <div className="ask-examples">
            {examples.map((example) => (
              <Button key={example} variant="subtle" onClick={() => onChoose(example)}>
                {example}
              </Button>
            ))}
          </div>
        )
      }
    />
  );
}

/**
 * The first text of the answer outweighs the count. Before that, 0 scanned means that nothing has
 * been read yet, and 120 gives 'Scanned 120 messages…'.
 */
function describeProgress(isWriting: boolean, scannedCount: number): string {
  if (isWriting) return translate('Writing your answer…');
  if (scannedCount === 0) return translate('Reading this conversation…');
  const scanned = plural(scannedCount, 'Scanned {0} message…', 'Scanned {0} messages…');
  return translate(scanned, [scannedCount]);
}

function Progress({ isWriting, scannedCount }: { isWriting: boolean; scannedCount: number }) {
  return (
    <p role="status" className="ask-wait">
      <Spinner aria-hidden="true" />
      {describeProgress(isWriting, scannedCount)}
    </p>
  );
}

/**
 * Browsers report the body as active when no element has the focus, for instance after the focused
 * one was disabled.
 */
const isNowhere = () => document.activeElement === document.body;

function Assistant({
  dialogId,
  name,
  open,
  onClose,
  unreadCount,
  request,
}: ConversationAssistantProps) {
  useLanguage();
  const [mode, setMode] = useState<ConversationQuestionMode>('ask');
  const [question, setQuestion] = useState('');
  // The question last sent, compared with the field to tell whether what stands there has been
  // answered.
  const [asked, setAsked] = useState('');
  // Null shows the question dialog; a text hides it and opens the plan dialog with that text.
  const [planned, setPlanned] = useState<string | null>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  const isAllowed = useAiSettingsStore((settings) => mayProcess([dialogId], settings));
  // Passes on whether the dialog is open, since this component stays mounted while it is closed.
  const status = useAdvisorStatus(open);
  const run = useConversationQuestion(dialogId, unreadCount, isAllowed);
  const { isBusy, isStopped, answer, error, evidence, ask, stop, drop } = run;
  // A status that is loading or has failed has no enabled data and so counts as not ready.
  const isReady = isAllowed && status.data?.enabled === true;
  const canAsk = isReady && !isBusy && isAnswerable(mode, question);
  // Consent can be withdrawn while the plan is open, and text from the chat must not stay there.
  // The check for null ends the extra render that setting state here causes.
  if (!isAllowed && planned !== null) setPlanned(null);

  // Editing 'Which trail?' after its answer makes this false again, and so does a failure; leaving
  // then asks first, because the question would be lost.
  const isAnswered = question === asked && !isBusy && error === '';
  function askTyped() {
    setAsked(question);
    void ask(mode, question);
  }

  // A ref, because noting the id must not cause a render and the next effect has to see it at
  // once.
  const lastRequest = useRef(0);
  // Without a dependency list this runs after each render, so a request that waits for consent or
  // the status starts as soon as both are there.
  useEffect(() => {
    if (!open || !isReady || isBusy || request === null || request.id === lastRequest.current)
      return;
    // Noted before asking: the renders that the run causes would otherwise start it again.
    lastRequest.current = request.id;
    void ask(request.mode, request.question);
  });
  // Separate from lastRequest, because the request fills the form at once, even while it cannot
  // run yet. Later edits stay, since the same id is not taken twice.
  const [taken, setTaken] = useState(0);
  if (request !== null && request.id !== taken) {
    setTaken(request.id);
    setMode(request.mode);
    setQuestion(request.question);
    setAsked(request.question);
  }

  // A field that is disabled loses the focus, and whoever asks by keyboard would ask only once.
  useEffect(() => {
    // On a touch screen the focus would bring up the keyboard over the answer.
    if (!open || isBusy || !matchMedia('(pointer: fine)').matches) return;
    // Somebody who has moved on to another control meanwhile keeps the focus there.
    if (isNowhere()) field.current?.focus({ preventScroll: true });
  }, [open, isBusy]);

  // The dialog itself only knows the button that it was opened with last, which may have stood in another dialog.
  useEffect(() => {
    if (!open) return;
    // Remembered on opening; the cleanup uses it when the dialog closes or the component goes
    // away.
    const opener = document.activeElement;
    return () => {
      // Focus that is still in a dialog or nowhere goes back to the opener. If it already rests
      // elsewhere on the page, it is left alone.
      const isLost = document.activeElement?.closest('[role="dialog"]') || isNowhere();
      if (isLost && opener instanceof HTMLElement) opener.focus({ preventScroll: true });
    };
  }, [open]);

  function close() {
    drop();
    onClose();
  }
  function showSource(messageId: number) {
    close();
    // A page under a dialog does not scroll.
    setTimeout(async () => {
      // A message that cannot be reached gets a toast, as the dialog is already gone and nothing
      // else would respond to the click.
      if (await jumpToMessage(messageId, dialogId)) return;
      toast.info('Message is unavailable', 'It may have been removed.');
    }, EXIT_MS);
  }
  // Stopping before the first word leaves this true, so the suggestions come back beside the note
  // that it was stopped.
  const isEmpty = answer === '' && !isBusy && error === '';
  // Cards are made only of a whole answer: one that is being written, was stopped or broke off
  // does not qualify.
  const isPlannable = mode === 'tasks' && !isBusy && error === '' && !isStopped;

  return (
    <>
      <Modal
        open={open && planned === null}
        onClose={close}
        size="lg"
        title={translate('Ask Osmire')}
        className="ask-dialog"
        // A keyboard that comes up by itself would cover the ways to ask.
        initialFocus={matchMedia('(pointer: fine)').matches ? 'input' : 'panel'}
        footer={
          <QuestionForm
            id={`osmire-question-${dialogId}`}
            field={field}
            mode={mode}
            question={question}
            onType={setQuestion}
            isBusy={isBusy}
            canAsk={canAsk}
            onAsk={askTyped}
            onStop={stop}
          />
        }
      >
        {/* Dismissed, the dialog still has the question. */}
        <LeaveQuestion
          hasUnsaved={({ by }) => by !== 'dismissing' && question.trim() !== '' && !isAnswered}
        />
        <div className="ask-who">
          <span className="ai-tile ask-tile" aria-hidden="true">
            <AiIcon size={20} />
          </span>
          <span>
            <b>
              <bdi>{name}</bdi>
            </b>
            {translate('Answers from this conversation')}
          </span>
        </div>
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields */}
        <div role="group" className="ask-modes" aria-label={translate('Conversation AI actions')}>
          {conversationAssistantModes.map(({ mode: each, label, icon: Icon }) => (
            <button
              key={each}
              type="button"
              aria-pressed={each === mode}
              disabled={isBusy}
              onClick={() => {
                setMode(each);
                // The answer belongs to the mode it was asked in. Kept, a summary would count as a
                // list of tasks after switching to 'tasks'.
                drop();
              }}
            >
              <Icon size={19} />
              {translate(label)}
            </button>
          ))}
        </div>
        <div className="ask-result">
          <AskingHindrances dialogId={dialogId} status={status} isAllowed={isAllowed} />
          {isEmpty && (
            <Suggestions
              hasExamples={mode === 'ask'}
              onChoose={(example) => {
                // Fills the field only; the person can still change the example before sending it.
                setQuestion(example);
                field.current?.focus();
              }}
            />
          )}
          {isBusy && <Progress isWriting={answer !== ''} scannedCount={run.scannedCount} />}
          {error !== '' && (
            <div role="alert" className="ask-failure text-danger">
              <p>{error}</p>
              <Button variant="secondary" disabled={!canAsk} onClick={askTyped}>
                {translate('Retry')}
              </Button>
            </div>
          )}
          {answer !== '' && (
            <AssistantAnswer
              answer={answer}
              evidence={evidence}
              isBusy={isBusy}
              onSource={showSource}
              onPlan={
                isPlannable ? () => setPlanned(answer.slice(0, LONGEST_PLAN_SOURCE)) : undefined
              }
            />
          )}
          {isStopped && (
            <p role="status" className="text-muted">
              {translate('Stopped. You can try again.')}
            </p>
          )}
          {evidence && (
            <Fold className="ask-used" title={translate('Messages used')}>
              <MessagesUsed evidence={evidence} />
            </Fold>
          )}
        </div>
      </Modal>
      <TurnIntoPlanModal
        source={planned === null ? null : { dialogId, text: planned }}
        onClose={() => setPlanned(null)}
      />
    </>
  );
}
