/*
 * Lets a writer pick an action, a tone and a strength, and shows the drafts that come back. A
 * change of these runs one effect that clears the old outcome, waits briefly and calls generate on
 * the hook result passed in by the parent; the retry and refresh buttons call it at once. Raw
 * suggestions are composed into full message texts before they are shown, and outside reply mode
 * they are compared with the draft for lost details. Suggestions then picks between error,
 * placeholders, empty hint and cards.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { lostDetails } from '@/ai/privacy/ownWords';
import type { WritingMode } from '@/contract/ai';
import { formatNumber, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Skeleton } from '@/ui/controls/Skeleton';
import { hapticLight } from '@/ui/haptics';
import { CheckIcon, CopyIcon, RefreshIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { collectAiContext, hasReadableContext, lastIncomingText } from './aiContext';
import { composeSuggestion } from './composeSuggestion';
import type { useAiWritingSuggestions } from './useAiWritingSuggestions';
import {
  AI_LEVELS,
  AI_TONES,
  AI_WRITING_MODES,
  strengthLabel,
  toneById,
  toneLevelLabel,
} from './writingOptions';

/** Who tries several tones in a row sends one request. */
const CALM_MS = 420;
/**
 * How long the check mark replaces the copy icon.
 */
const COPIED_MS = 1400;

interface WritingFormProps {
  dialogId: number;
  draft: string;
  mode: WritingMode;
  onMode: (mode: WritingMode) => void;
  /**
   * Owned by the parent: tone, level and outcome are read from here, and the form keeps no second
   * copy.
   */
  writing: ReturnType<typeof useAiWritingSuggestions>;
  onUse: (text: string) => void;
}

function Choices({ label, children }: { label: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
    <div role="group" aria-label={label} className="writing-choices">
      {children}
    </div>
  );
}

interface ChoiceProps {
  label?: string;
  title?: string;
  isChosen: boolean;
  disabled?: boolean;
  onChoose: () => void;
  children: ReactNode;
}

/**
 * A toggle chip whose state reaches assistive technology through aria-pressed. Without a label,
 * its visible text is its name.
 */
function Choice({ label, title, isChosen, disabled, onChoose, children }: ChoiceProps) {
  return (
    <button
      type="button"
      className="chip"
      aria-label={label}
      title={title}
      aria-pressed={isChosen}
      disabled={disabled}
      onClick={() => {
        hapticLight();
        onChoose();
      }}
    >
      {children}
    </button>
  );
}

export function WritingForm({ dialogId, draft, mode, onMode, writing, onUse }: WritingFormProps) {
  const { tone, level, setTone, setLevel, generate, reset } = writing;
  // Collected once at mount, for the quoted message and the wording of the empty hint. It is not
  // what gets sent: generate collects its own context for each request.
  const [context] = useState(() => collectAiContext(dialogId));
  // A ref and not state, since it only picks the delay of the next timer and needs no render.
  const hasBegun = useRef(false);
  // Starts true so that the first render shows placeholders and not the empty hint, before the
  // effect has run.
  const [isScheduled, setScheduled] = useState(true);
  const isBlank = draft.trim() === '';
  // The hook clamps this to between 1 and 4, so a larger number here would have no effect.
  const count = mode === 'continue' ? 4 : 3;

  // biome-ignore lint/correctness/useExhaustiveDependencies: tone and level are read when the request leaves
  useEffect(() => {
    // Aborts the request of the former choices and drops its drafts, so they do not stand under a
    // new tone. The effect relies on generate and reset keeping their identity, which useCallback
    // in the hook provides; with new functions on each render it would keep starting over.
    reset();
    setScheduled(true);
    const timer = setTimeout(
      () => {
        // Set when the timer fires, so the first request leaves without a wait and later changes
        // wait 420 ms. Three tones tapped 200 ms apart restart that wait twice and send one
        // request, 420 ms after the last tap.
        hasBegun.current = true;
        // Given up in the same task in which generate sets loading, so the placeholders stay up
        // from the wait into the request.
        setScheduled(false);
        void generate(mode, draft, count);
      },
      hasBegun.current ? CALM_MS : 0,
    );
    // Stops only a request that has not left yet. One that is running is aborted by reset, by the
    // next generate, or by the hook when it unmounts.
    return () => clearTimeout(timer);
  }, [mode, tone, level, draft, count, generate, reset]);

  // Repeats the request with the same choices and without the wait. generate aborts the one before
  // it, so two quick taps leave one that counts.
  function again() {
    hapticLight();
    void generate(mode, draft, count);
  }

  const incoming = lastIncomingText(context);
  // Falls back to the first mode if none matches; the optional chaining below covers an empty
  // list.
  const chosenMode = AI_WRITING_MODES.find(({ id }) => id === mode) ?? AI_WRITING_MODES[0];
  const hint = translate(chosenMode?.hint ?? '');
  return (
    <div className="writing-form">
      <section>
        <Choices label={translate('Choose writing action')}>
          {AI_WRITING_MODES.map(({ id, shortLabel, hint }) => {
            // Modes other than reply work on a draft, so a blank field disables them and their
            // tooltip says why.
            const needsDraft = isBlank && id !== 'reply';
            return (
              <Choice
                key={id}
                isChosen={id === mode}
                disabled={needsDraft}
                title={translate(needsDraft ? 'Type a draft first' : hint)}
                onChoose={() => onMode(id)}
              >
                {translate(shortLabel)}
              </Choice>
            );
          })}
        </Choices>
        <h3>{translate(chosenMode?.label ?? '')}</h3>
        <p dir="auto">
          {mode === 'reply' && incoming ? translate('Answering “{0}”', [incoming]) : hint}
        </p>
        {mode !== 'reply' && (
          <blockquote dir="auto" className="writing-draft">
            {draft}
          </blockquote>
        )}
      </section>

      <section>
        <h3>{translate('Tone')}</h3>
        <p>{translate(toneById(tone).hint)}</p>
        <Choices label={translate('Choose tone')}>
          {AI_TONES.map(({ id, label }) => (
            <Choice key={id} isChosen={id === tone} onChoose={() => setTone(id)}>
              {translate(label)}
            </Choice>
          ))}
        </Choices>
      </section>

      <section>
        <h3>{translate('Strength')}</h3>
        <p>{toneLevelLabel(tone, level)}</p>
        <Choices label={translate('Choose strength')}>
          {AI_LEVELS.map((each) => (
            <Choice
              key={each}
              label={translate('Level {0}: {1}', [each, toneLevelLabel(tone, each)])}
              isChosen={each === level}
              onChoose={() => setLevel(each)}
            >
              {formatNumber(each)} {strengthLabel(each)}
            </Choice>
          ))}
        </Choices>
      </section>

      <section>
        <h3>{translate('Suggestions')}</h3>
        <p>{translate('Nothing is sent until you press Send')}</p>
        <Suggestions
          error={writing.error}
          isLoading={writing.loading || isScheduled}
          texts={writing.suggestions.map((each) => composeSuggestion(mode, draft, each))}
          lostIn={(text) => (mode === 'reply' ? [] : lostDetails(draft, text, writing.findNames))}
          hasContext={hasReadableContext(context)}
          onUse={onUse}
          onRetry={again}
        />
      </section>

      <footer>
        <p>
          {writing.encrypted
            ? translate(
                'Recent chat text is shared only with your permission to create suggestions.',
              )
            : translate('Review every draft before sending.')}
        </p>
        <Button
          variant="secondary"
          leftIcon={<RefreshIcon />}
          disabled={writing.loading}
          onClick={again}
        >
          {translate('New ideas')}
        </Button>
      </footer>
    </div>
  );
}

/**
 * Draws nothing for an empty list, which is what reply mode hands in for each text.
 */
function LostDetails({ details }: { details: readonly string[] }) {
  if (details.length === 0) return null;
  return <p className="writing-lost">{translate('Left out: {0}', [details.join(' · ')])}</p>;
}

interface SuggestionsProps {
  error: string | null;
  isLoading: boolean;
  /**
   * Already composed with the draft, so what is shown, copied and used is the same string.
   */
  texts: readonly string[];
  /** Names, numbers, addresses and the like that a text should hold and does not. */
  lostIn: (text: string) => string[];
  hasContext: boolean;
  onUse: (text: string) => void;
  onRetry: () => void;
}

function Suggestions(props: SuggestionsProps) {
  const { error, isLoading, texts, lostIn, hasContext, onUse, onRetry } = props;
  // Holds the copied text and not its position, so the mark does not pass to a different text when
  // a new list arrives.
  const [copied, setCopied] = useState<string | null>(null);
  useEffect(() => {
    if (copied === null) return;
    // Copying another text within 1400 ms clears this timer and starts a full one, so the first
    // cannot remove the second mark early.
    const timer = setTimeout(() => setCopied(null), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copied]);

  async function copy(suggestion: string) {
    try {
      // The mark is set only after the write has succeeded. A refused write and a missing
      // clipboard object both end in the catch below.
      await navigator.clipboard.writeText(suggestion);
      setCopied(suggestion);
    } catch {
      toast.error('Could not copy');
    }
  }

  // Tested before loading. A retry still shows placeholders, because generate replaces the whole
  // outcome and the error goes with it.
  if (error !== null) {
    return (
      <div role="alert" className="writing-error">
        <p>{error}</p>
        <Button variant="secondary" size="sm" onClick={onRetry}>
          {translate('Try again')}
        </Button>
      </div>
    );
  }
  if (isLoading) {
    return (
      <div role="status" aria-label={translate('Writing suggestions')} className="writing-cards">
        {['a', 'b', 'c'].map((key) => (
          <Skeleton key={key} className="h-20 rounded-lg" />
        ))}
      </div>
    );
  }
  // Means that there is no outcome, as after a reset: generate turns an empty answer into an error
  // instead.
  if (texts.length === 0) {
    return (
      <p className="writing-empty">
        {hasContext
          ? translate('Choose a tone to get a few drafts.')
          : translate(
              'There is little readable context in this chat. You can still write from your draft.',
            )}
      </p>
    );
  }
  return (
    <ol className="writing-cards">
      {texts.map((suggestion, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two suggestions may be the same
        <li key={index}>
          <small>{translate('Option {0}', [index + 1])}</small>
          <p dir="auto">{suggestion}</p>
          <LostDetails details={lostIn(suggestion)} />
          <div>
            <Button
              variant="subtle"
              size="sm"
              onClick={() => {
                hapticLight();
                onUse(suggestion);
              }}
            >
              {translate('Use draft')}
            </Button>
            <IconButton
              label={translate('Copy option {0}', [index + 1])}
              onClick={() => copy(suggestion)}
            >
              {copied === suggestion ? <CheckIcon /> : <CopyIcon />}
            </IconButton>
          </div>
        </li>
      ))}
    </ol>
  );
}
