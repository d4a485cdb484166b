/*
 * Lets a person write a poll and hands its trimmed question and choices to the caller for sending.
 * The draft is kept as one JSON string for each dialog, so neither closing the form nor a failed
 * send loses it; while none is kept, a blank poll from local state is shown. Each edit writes the
 * whole poll back, and the fields are drawn from that. Only a poll that passes the rules can be
 * sent, and only a successful send empties the draft and closes the form.
 */
import './pollComposer.css';
import { type FormEvent, useId, useRef, useState } from 'react';
import { describeError } from '@/api/errors';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { useKeptWords } from '@/messaging/drafts/keptWords';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { enterGoesOn } from '@/ui/forms/enterGoesOn';
import { FormError } from '@/ui/forms/FormError';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { LockIcon, PlusIcon, XIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { canAsk, fewestChoices, longestChoice, longestQuestion, mostChoices } from './pollRules';

interface Choice {
  /** Keeps its field in place while others come and go. */
  id: string;
  /**
   * As typed, with any spaces at its ends. They are trimmed for checking and sending alone, since
   * trimming here would swallow a space in the middle of writing.
   */
  text: string;
}

/**
 * The draft is stored as a string, so this may hold only what survives JSON.
 */
interface Poll {
  question: string;
  choices: Choice[];
}

const emptyChoice = (): Choice => ({ id: crypto.randomUUID(), text: '' });
/**
 * A function, so that each blank poll gets choices with ids of their own.
 */
const emptyPoll = (): Poll => ({
  question: '',
  choices: Array.from({ length: fewestChoices }, emptyChoice),
});

interface PollComposerProps {
  dialogId: number;
  open: boolean;
  onClose: () => void;
  /** Gives whether the poll was sent. */
  onCreate: (question: string, choices: string[]) => Promise<boolean>;
}

/** Keeps what was written until it is sent. */
export function PollComposer({ dialogId, open, onClose, onCreate }: PollComposerProps) {
  useLanguage();
  const formId = useId();
  const form = useRef<HTMLFormElement>(null);
  // An empty string means that no draft is kept.
  const [kept, keep] = useKeptWords(`poll ${dialogId}`);
  // Held in state so that the blank choices keep their ids from render to render. The first edit
  // carries these ids into the kept draft, and the field being typed in stays the same one.
  const [empty, setEmpty] = useState(emptyPoll);
  const { question, choices }: Poll = kept === '' ? empty : JSON.parse(kept);
  // Lays the given part over the poll of this render: a new question leaves the choices as they
  // are, and the other way round.
  const change = (part: Partial<Poll>) => keep(JSON.stringify({ question, choices, ...part }));
  // Id of the choice added last. Its field takes the focus when it appears.
  const [added, setAdded] = useState<string | null>(null);
  const [isSending, setSending] = useState(false);
  const [error, setError] = useState('');
  const texts = choices.map(({ text }) => text.trim());
  // False while sending too, which turns the button off and stops a second submit.
  const isReady = canAsk(question.trim(), texts) && !isSending;

  // Does not check the upper limit itself: its button is drawn only while there are fewer than
  // mostChoices.
  function add() {
    const choice = emptyChoice();
    change({ choices: [...choices, choice] });
    setAdded(choice.id);
  }

  // Its button is drawn only above fewestChoices, so a poll never drops below two fields this way.
  function remove(index: number) {
    change({ choices: choices.toSpliced(index, 1) });
    // The pressed button goes, and the keyboard needs another place. A finger would open the one on the screen.
    if (!document.activeElement?.matches(':focus-visible')) return;
    // React has not redrawn yet, so the removed field is still among these and the indexes are
    // those of the old list. Removing the first moves the focus to index 1, which is about to
    // become the first; removing the third moves it to index 1, the one before it.
    const fields = form.current?.querySelectorAll<HTMLElement>('.poll-choice input');
    fields?.[index === 0 ? 1 : index - 1]?.focus();
  }

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (!isReady) return;
    setSending(true);
    setError('');
    try {
      if (await onCreate(question.trim(), texts)) {
        // From here on the blank poll is shown again. It needs new ids, because the draft just
        // sent may have grown out of the old ones.
        keep('');
        setEmpty(emptyPoll());
        onClose();
      } else {
        // The draft is untouched and the form stays open, so the same words can be sent again.
        setError(translate('The poll was not sent. Check this chat’s encryption and try again.'));
      }
    } catch (failure) {
      // Anything can be thrown in JavaScript. What is not an Error gets a general sentence.
      setError(
        failure instanceof Error
          ? describeError(failure)
          : translate('Could not create this poll.'),
      );
    } finally {
      setSending(false);
    }
  }

  return (
    <Modal
      keepsWords
      open={open}
      onClose={onClose}
      dismissable={!isSending}
      title={translate('Create a poll')}
      description={translate('Turn a question into a decision together.')}
      footer={
        <>
          <p className="poll-privacy">
            <LockIcon size={15} />
            {translate('Question and choices stay inside the encrypted message.')}
          </p>
          <Button type="submit" form={formId} fullWidth size="lg" disabled={!isReady}>
            {isSending ? translate('Sending…') : translate('Send poll')}
          </Button>
        </>
      }
    >
      <form
        ref={form}
        id={formId}
        className="poll-form"
        noValidate
        onKeyDown={enterGoesOn}
        onSubmit={submit}
      >
        <p className="poll-help">
          <b>{translate('One clear question')}</b>
          {translate('Each person chooses one answer and can change it until you close voting.')}
        </p>
        <FormField label={translate('Question')}>
          <TextInput
            required
            maxLength={longestQuestion}
            dir={writingDirection(question)}
            placeholder={translate('What should we decide?')}
            value={question}
            onChange={({ target }) => change({ question: target.value })}
          />
        </FormField>
        <fieldset>
          <legend>
            {translate('Choices')}
            <span>{`${formatNumber(choices.length)}/${formatNumber(mostChoices)}`}</span>
          </legend>
          {choices.map(({ id, text }, index) => (
            <div key={id} className="poll-choice">
              <span aria-hidden="true">{formatNumber(index + 1)}</span>
              <TextInput
                required
                autoFocus={id === added}
                maxLength={longestChoice}
                dir={writingDirection(text)}
                aria-label={translate('Choice {0}', [index + 1])}
                placeholder={translate('Add an option')}
                value={text}
                onChange={({ target }) =>
                  change({ choices: choices.with(index, { id, text: target.value }) })
                }
              />
              {choices.length > fewestChoices && (
                <IconButton
                  label={translate('Remove choice {0}', [index + 1])}
                  onClick={() => remove(index)}
                >
                  <XIcon />
                </IconButton>
              )}
            </div>
          ))}
        </fieldset>
        {choices.length < mostChoices && (
          <Button variant="ghost" leftIcon={<PlusIcon size={18} />} onClick={add}>
            {translate('Add another choice')}
          </Button>
        )}
        <FormError error={error} />
      </form>
    </Modal>
  );
}
