/*
 * Puts a foldable planning form under a bar with the board's health. A prompt, typed or filled in
 * by a shortcut, can be sent once consent is ticked, AI is on and, for an excerpt, its
 * conversation is allowed. usePlanRequest then yields a plan, which goes to PlanReview, or a
 * problem, which is shown as an alert. An applied plan is dropped together with its prompt.
 */
import './planning.css';
import { useId, useState } from 'react';
import type { Board } from '@/contract/boards';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { useKeptWords } from '@/messaging/drafts/keptWords';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Checkbox } from '@/ui/forms/Checkbox';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { AiIcon, ChevronDownIcon, XIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { BoardHealthPills } from './BoardHealthPills';
import { PlanReview } from './PlanReview';
import { LONGEST_PROMPT, type PlanSource, usePlanRequest } from './usePlanRequest';

/**
 * Each pair is a title and the prompt it fills in. Both are translated while rendering, not here,
 * so they can follow the language. The title is also the React key and has to be unique.
 */
const shortcuts = [
  [text('Get an overview'), text('Summarize progress and next steps')],
  [text('Unblock the work'), text('Find blockers and delivery risks')],
  [text('Plan this week'), text('Suggest a realistic plan for this week')],
] as const;

interface BoardIntelligencePanelProps {
  board: Board;
  /** A change of the board is on its way. */
  busy: boolean;
  run: RunBoardOperation;
  onCard: (cardId: string) => void;
  /** Makes the plan one for these words. */
  source?: PlanSource;
}

/** How a board is doing, and a plan for it from AI. It changes nothing before somebody has chosen what. */
export function BoardIntelligencePanel(props: BoardIntelligencePanelProps) {
  const { board, busy, run, onCard, source } = props;
  useLanguage();
  const bodyId = useId();
  // Starts open with an excerpt and folded without one. Only the first render decides; a later
  // change of the source does not move it.
  const [isOpen, setOpen] = useState(source !== undefined);
  const kept = useKeptWords(`plan ${board.id}`);
  // The initializer runs once, so a change of language later leaves this prompt alone, including
  // whatever the user has made of it.
  const own = useState(() =>
    translate('Extract concrete tasks from these selected messages. Avoid duplicates.'),
  );
  // Both hooks above run on every render, as hooks must, and the choice is made afterwards. With
  // an excerpt the prompt lives in this component alone, so it does not overwrite the words kept
  // for the board.
  const [prompt, setPrompt] = source ? own : kept;
  // Consent starts unticked on each mount. TurnIntoPlanModal keys this panel by board, so choosing
  // another board there asks for it again.
  const [hasConsent, setConsent] = useState(false);
  const isAiOn = useAiSettingsStore(({ enabled }) => enabled);
  // Without an excerpt there is no conversation to ask about, so this holds. With one, either the
  // permission for all dialogs or the consent for this dialog is needed, and a dialog with no
  // entry counts as not allowed.
  const isConversationAllowed = useAiSettingsStore(
    ({ allowAllDialogs, e2eeConsent }) =>
      source === undefined || allowAllDialogs || e2eeConsent[source.dialogId] === true,
  );
  // Worked out on each render from the checkbox and the settings store, so switching AI off or
  // revoking a dialog's consent takes effect while the panel is open. It disables the button and
  // also goes to usePlanRequest, because a plan must not outlive the consent it was made under.
  const isAllowed = hasConsent && isAiOn && isConversationAllowed;
  const { plan, isPreparing, problem, prepareBoardPlan, drop } = usePlanRequest(
    board,
    source,
    isAllowed,
  );

  // Folding hides the body but keeps it mounted. The prompt, the consent and a half-reviewed plan
  // survive it, and aria-controls keeps pointing at an existing element.
  return (
    <section className="planning" aria-label={translate('Board intelligence')}>
      <div className="plan-bar">
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={bodyId}
          onClick={() => setOpen(!isOpen)}
        >
          <AiIcon size={19} />
          <span>
            <b className="block font-semibold text-base text-foreground">
              {translate('Plan with AI')}
            </b>
            {translate('A clearer path to done')}
          </span>
          <ChevronDownIcon size={16} />
        </button>
        <BoardHealthPills board={board} onCard={onCard} />
      </div>
      <div id={bodyId} className="plan-body" hidden={!isOpen}>
        <header>
          <small className="font-semibold text-accent-ink text-xs">
            {translate('YOUR NEXT MOVE')}
          </small>
          <h2 className="font-semibold text-lg">
            {translate('Turn a busy board into a clear plan.')}
          </h2>
          <p className="text-muted text-sm">
            {translate('Start with a suggestion or tell Osmire what you want to accomplish.')}
          </p>
        </header>
        <fieldset className="plan-shortcuts" aria-label={translate('Suggested planning prompts')}>
          {shortcuts.map(([title, suggestion]) => (
            <button key={title} type="button" onClick={() => setPrompt(translate(suggestion))}>
              <b className="block font-semibold text-foreground text-sm">{translate(title)}</b>
              {translate(suggestion)}
            </button>
          ))}
        </fieldset>
        <div className="plan-prompt">
          <TextArea
            rows={3}
            dir={writingDirection(prompt)}
            maxLength={LONGEST_PROMPT}
            aria-label={translate('Ask about this board')}
            placeholder={translate('Describe what needs to happen…')}
            value={prompt}
            onChange={(event) => setPrompt(event.target.value)}
          />
          <small>{`${formatNumber(prompt.length)}/${formatNumber(LONGEST_PROMPT)}`}</small>
          {prompt.trim() !== '' && (
            <IconButton label={translate('Clear prompt')} onClick={() => setPrompt('')}>
              <XIcon />
            </IconButton>
          )}
        </div>
        {source && (
          <details className="plan-excerpt">
            <summary>{translate('Selected conversation excerpt')}</summary>
            <blockquote dir="auto">{isolateNumbers(source.text)}</blockquote>
          </details>
        )}
        <Checkbox checked={hasConsent} onChange={setConsent}>
          <span>
            <b>{translate('Send board context to configured AI provider')}</b>
            <small>
              {translate(
                'Send this board’s active cards, lists and member names to the configured AI provider. Selected chat excerpts are sanitized. Changes require review.',
              )}
            </small>
          </span>
        </Checkbox>
        {!isAiOn && (
          <p className="text-warning">
            {translate('Enable AI in Settings to use board planning.')}
          </p>
        )}
        {!isConversationAllowed && (
          <p className="text-warning">
            {translate('Allow AI for this conversation in Chat before extracting tasks.')}
          </p>
        )}
        <div className="plan-actions">
          <Button
            leftIcon={<AiIcon />}
            disabled={isPreparing || !isAllowed || prompt.trim() === ''}
            onClick={() => prepareBoardPlan(prompt)}
          >
            {translate(isPreparing ? 'Preparing plan…' : 'Prepare plan')}
          </Button>
          {isPreparing && (
            <Button variant="ghost" onClick={drop}>
              {translate('Cancel')}
            </Button>
          )}
        </div>
        {problem !== null && (
          <p role="alert" className="text-danger">
            {translate(problem)}
          </p>
        )}
        {plan && (
          <PlanReview
            board={board}
            plan={plan}
            busy={busy}
            run={run}
            onCard={onCard}
            onApplied={() => {
              // Reached only after the board took the changes. Dropping the plan removes the
              // review, and the empty prompt keeps the button disabled until something new is
              // asked.
              drop();
              setPrompt('');
            }}
          />
        )}
      </div>
    </section>
  );
}
