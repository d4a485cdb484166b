import '@/ui/controls/aiTile.css';
import './questions.css';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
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
import { Notice } from '@/ui/controls/Notice';
import { Spinner } from '@/ui/controls/Spinner';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { AiIcon, AlertIcon } from '@/ui/icons';
import { EXIT_MS, Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { AssistantAnswer, MessagesUsed } from './AssistantAnswer';
import { type ConversationAssistantRequest, LONGEST_QUESTION } from './assistantRequest';
import { conversationAssistantModes, isAnswerable, needsQuestion } from './questionModes';
import { useConversationQuestion } from './useConversationQuestion';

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
  return <Assistant key={props.dialogId} {...props} />;
}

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
  const [planned, setPlanned] = useState<string | null>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  const isAllowed = useAiSettingsStore((settings) => mayProcess([dialogId], settings));
  const status = useAdvisorStatus(open);
  const run = useConversationQuestion(dialogId, unreadCount, isAllowed);
  const { isBusy, isStopped, answer, error, evidence, ask, stop, drop } = run;
  const isReady = isAllowed && status.data?.enabled === true;
  const canAsk = isReady && !isBusy && isAnswerable(mode, question);
  if (!isAllowed && planned !== null) setPlanned(null);

  const lastRequest = useRef(0);
  useEffect(() => {
    if (!open || !isReady || isBusy || request === null || request.id === lastRequest.current)
      return;
    lastRequest.current = request.id;
    void ask(request.mode, request.question);
  });
  const [taken, setTaken] = useState(0);
  if (request !== null && request.id !== taken) {
    setTaken(request.id);
    setMode(request.mode);
    setQuestion(request.question);
  }

  // A field that is disabled loses the focus, and whoever asks by keyboard would ask only once.
  useEffect(() => {
    if (!open || isBusy || !matchMedia('(pointer: fine)').matches) return;
    if (isNowhere()) field.current?.focus({ preventScroll: true });
  }, [open, isBusy]);

  // The dialog itself only knows the button that it was opened with last, which may have stood in another dialog.
  useEffect(() => {
    if (!open) return;
    const opener = document.activeElement;
    return () => {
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
      if (await jumpToMessage(messageId, dialogId)) return;
      toast.info('Message is unavailable', 'It may have been removed.');
    }, EXIT_MS);
  }
  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.shiftKey) return;
    event.preventDefault();
    if (canAsk) void ask(mode, question);
  }

  const isQuestion = needsQuestion(mode);
  const isEmpty = answer === '' && !isBusy && error === '';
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
          <div className="ask-write">
            <label className="sr-only" htmlFor={`osmire-question-${dialogId}`}>
              {mode === 'find'
                ? translate('What information are you looking for?')
                : translate('Ask about this conversation')}
            </label>
            <TextArea
              ref={field}
              id={`osmire-question-${dialogId}`}
              dir={writingDirection(question)}
              rows={2}
              maxLength={LONGEST_QUESTION}
              disabled={isBusy}
              placeholder={
                isQuestion
                  ? translate('Ask about this chat…')
                  : translate('Add a focus (optional)…')
              }
              value={question}
              onChange={({ target }) => setQuestion(target.value)}
              onKeyDown={onKeyDown}
            />
            <div>
              <small>{translate('Enter to send · Shift+Enter for a new line')}</small>
              {isBusy ? (
                <Button key="stop" variant="secondary" onClick={stop}>
                  {translate('Stop')}
                </Button>
              ) : (
                <Button key="ask" disabled={!canAsk} onClick={() => ask(mode, question)}>
                  {isQuestion ? translate('Ask Osmire') : translate('Generate')}
                </Button>
              )}
            </div>
          </div>
        }
      >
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
                drop();
              }}
            >
              <Icon size={19} />
              {translate(label)}
            </button>
          ))}
        </div>
        <div className="ask-result">
          {status.isLoading && (
            <p role="status" className="ask-wait">
              <Spinner aria-hidden="true" />
              {translate('Checking AI access…')}
            </p>
          )}
          {!status.isLoading && status.data?.enabled !== true && (
            <Notice
              icon={<AlertIcon />}
              tone="warning"
              actions={
                <Button size="sm" variant="secondary" onClick={() => status.refetch()}>
                  {translate('Try again')}
                </Button>
              }
            >
              {status.isError
                ? translate('Could not check AI availability.')
                : translate('The configured Osmire AI provider is unavailable right now.')}
            </Notice>
          )}
          {!isAllowed && (
            <Notice
              icon={<AiIcon />}
              tone="accent"
              actions={
                <Button onClick={() => useAiSettingsStore.getState().enableForDialog(dialogId)}>
                  {translate('Allow AI for this chat')}
                </Button>
              }
            >
              {translate('Allow AI to use excerpts from this chat when you ask.')}
            </Notice>
          )}
          {isEmpty && (
            <EmptyState
              title={translate('What would you like to know?')}
              description={translate(
                'Ask a question, find a detail, or turn this chat into a clear summary.',
              )}
              action={
                mode === 'ask' && (
                  <div className="ask-examples">
                    {[translate('What did we decide?'), translate('What are the next steps?')].map(
                      (example) => (
                        <Button
                          key={example}
                          variant="subtle"
                          onClick={() => {
                            setQuestion(example);
                            field.current?.focus();
                          }}
                        >
                          {example}
                        </Button>
                      ),
                    )}
                  </div>
                )
              }
            />
          )}
          {isBusy && (
            <p role="status" className="ask-wait">
              <Spinner aria-hidden="true" />
              {answer !== ''
                ? translate('Writing your answer…')
                : run.scannedCount > 0
                  ? translate(
                      plural(run.scannedCount, 'Scanned {0} message…', 'Scanned {0} messages…'),
                      [run.scannedCount],
                    )
                  : translate('Reading this conversation…')}
            </p>
          )}
          {error !== '' && (
            <div role="alert" className="ask-failure text-danger">
              <p>{error}</p>
              <Button variant="secondary" disabled={!canAsk} onClick={() => ask(mode, question)}>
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
