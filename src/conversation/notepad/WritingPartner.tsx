/*
 * Offers ready tasks and a free prompt for the open note, and shows what AI answers. Both ways
 * lead to `runNoteAssistant`, whose progress, answer and error come back through `assistant`. Only
 * when the answer is complete can it be taken: it is then made into an `AiEdit` and handed to
 * `onUse`, so this panel never writes to the note itself.
 */
import type { FormEvent } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate } from '@/i18n/translate';
import { useKeptWords } from '@/messaging/drafts/keptWords';
import { useBackHandler } from '@/page/useBackHandler';
import { LazyMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { AiIcon, SendIcon, StopIcon, XIcon } from '@/ui/icons';
import { type AiEdit, addition, replacement } from './aiEdits';
import type { NotepadNote } from './notebook';
import {
  LONGEST_NOTE_FOR_AI,
  type NoteAssistant,
  noteAssistantActions,
  noteTaskOf,
} from './useNoteAssistant';

/** Above the note that it stands in. */
const BACK_PRIORITY = 110;

interface WritingPartnerProps {
  /**
   * Comes from outside instead of being created here, so the request and its answer do not hang on
   * this panel being mounted.
   */
  assistant: NoteAssistant;
  note: NotepadNote;
  onUse: (edit: AiEdit) => void;
  onClose: () => void;
}

/** Suggests other words for a note. The note changes when somebody takes them. */
export function WritingPartner({ assistant, note, onUse, onClose }: WritingPartnerProps) {
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  // Kept under the note's id, so each note has its own unfinished prompt, which is there again
  // after the note was left and reopened.
  const [prompt, setPrompt] = useKeptWords(noteTaskOf(note.id));
  const { isBusy, suggestion, error, runNoteAssistant, stop, dismiss } = assistant;
  // Active as long as the panel is mounted, so going back closes the panel before the note beneath
  // it.
  useBackHandler(true, onClose, BACK_PRIORITY);
  // Counts the body alone, in UTF-16 units: 14,000 still pass, 14,001 turn off the tasks and the
  // prompt.
  const isTooLong = note.body.length > LONGEST_NOTE_FOR_AI;

  function ask(event: FormEvent) {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Only the length needs a check here, as `runNoteAssistant` ignores a blank task and a second
    // request. The promise can be let go because a failed request ends up in `error`.
    if (!isTooLong) void runNoteAssistant(prompt);
  }
  // The prompt has served its purpose once its answer is taken. After asking or dismissing it
  // stays, so that it can be reworded.
  function take(edit: AiEdit) {
    setPrompt('');
    onUse(edit);
  }
  // The tasks need a body to work on, but the form does not: an empty note can be started from a
  // prompt. A growing answer is already visible while `isBusy`, yet its buttons wait for the end,
  // so half an answer cannot be taken. The edit is built from the body at the time of the press:
  // 'Old' with the suggestion 'New' becomes 'Old\n\nNew' when added and 'New' when replaced.
  return (
    <section className="note-partner" aria-label={translate('Writing assistant')}>
      <header>
        <AiIcon size={19} className="text-accent-ink" />
        <h3>
          {isSimple ? (
            translate('Write with AI')
          ) : (
            <>
              {translate('Your writing partner')}
              <small>{translate('Your words. A little inspiration.')}</small>
            </>
          )}
        </h3>
        <IconButton size="lg" label={translate('Close writing assistant')} onClick={onClose}>
          <XIcon />
        </IconButton>
      </header>
      <div className="note-tasks">
        {noteAssistantActions.map(([label, task]) => (
          <button
            key={label}
            type="button"
            className="chip"
            disabled={isBusy || note.body.trim() === '' || isTooLong}
            onClick={() => runNoteAssistant(task)}
          >
            {translate(label)}
          </button>
        ))}
      </div>
      <form onSubmit={ask}>
        <TextInput
          dir={writingDirection(prompt)}
          maxLength={1000}
          aria-label={translate('Ask AI about this note')}
          placeholder={translate('Describe what you want to write…')}
          value={prompt}
          onChange={(event) => setPrompt(event.target.value)}
        />
        {isBusy ? (
          <IconButton size="lg" label={translate('Stop generating')} onClick={stop}>
            <StopIcon />
          </IconButton>
        ) : (
          <Button
            type="submit"
            size="icon"
            aria-label={translate('Ask AI')}
            title={translate('Ask AI')}
            disabled={prompt.trim() === '' || isTooLong}
          >
            <SendIcon />
          </Button>
        )}
      </form>
      <p className="note-hint">
        {isTooLong
          ? translate(
              'AI tools support notes up to 14,000 characters. Your full note is still saved.',
            )
          : translate(
              'Sends this note to Osmire AI. Changes stay in preview until you apply them.',
            )}
      </p>
      {isBusy && (
        <p role="status" className="note-hint">
          {translate('Shaping your draft…')}
        </p>
      )}
      {error && (
        <p role="alert" className="text-danger text-sm">
          {error}
        </p>
      )}
      {suggestion && (
        <div className="note-suggestion">
          <LazyMarkdownReader content={suggestion} allowRemoteImages={false} />
        </div>
      )}
      {suggestion && !isBusy && (
        <footer>
          <Button onClick={() => take(replacement(note.body, suggestion))}>
            {translate('Replace note')}
          </Button>
          <Button variant="secondary" onClick={() => take(addition(note.body, suggestion))}>
            {translate('Add to note')}
          </Button>
          <Button variant="ghost" onClick={dismiss}>
            {translate('Dismiss')}
          </Button>
        </footer>
      )}
    </section>
  );
}
