/*
 * Shows one note for writing, reading or both, and sends each change to the notebook as a whole
 * note. The text is not held in state here: it arrives as a prop, and edit puts back a changed
 * copy. Texts taken over from AI are remembered as a stack of edits under a key of the note, and
 * undoing takes them back from the last to the first. The assistant lives here and not in its
 * panel, which is only mounted while open.
 */
import { useId, useRef, useState } from 'react';
import { useAiMode } from '@/ai/useAiMode';
import { text } from '@/i18n/text';
import { formatNumber, plural, translate } from '@/i18n/translate';
import { countWords } from '@/lib/texts';
import { keepWords, useKeptWords } from '@/messaging/drafts/keptWords';
import { useBackHandler } from '@/page/useBackHandler';
import { LazyMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { type Tab, TabBar } from '@/ui/controls/TabBar';
import { writingDirection } from '@/ui/forms/writingDirection';
import { AiIcon, BackIcon, CheckIcon, CopyIcon, TrashIcon, UndoIcon } from '@/ui/icons';
import { DangerQuestion } from '@/ui/overlays/DangerQuestion';
import { Modal } from '@/ui/overlays/Modal';
import { type AiEdit, withoutAiEdit } from './aiEdits';
import { FormattingDock, formatByKeys } from './FormattingDock';
import type { NotepadNote } from './notebook';
import { noteTaskOf, useNoteAssistant } from './useNoteAssistant';
import { type Notebook, statusText } from './useNotebook';
import { WritingPartner } from './WritingPartner';

/**
 * Names the place of the AI edits among the kept words. The same key must be used to read, extend
 * and clear them.
 */
const aiEditsOf = (noteId: string) => `ai edits of ${noteId}`;

/**
 * The views are told apart by identity, as in view !== preview, so these same objects must be
 * passed around and not copies.
 */
const write: Tab = { id: 'write', label: text('Write') };
const preview: Tab = { id: 'preview', label: text('Preview') };
const split: Tab = { id: 'split', label: text('Split') };

interface NoteEditorProps {
  dialogId: number;
  note: NotepadNote;
  notebook: Notebook;
  /**
   * Opens the note in the writing view with the title focused; an existing note opens as a
   * preview.
   */
  isNew: boolean;
  onClose: () => void;
}

/** One note. Mount it afresh for each: what AI suggested belongs to the note that it was asked about. */
export function NoteEditor({ dialogId, note, notebook, isNew, onClose }: NoteEditorProps) {
  const { status, setStatus, put, remove } = notebook;
  const pagesId = useId();
  // Null in the preview, where no textarea is mounted.
  const field = useRef<HTMLTextAreaElement>(null);
  const [view, setView] = useState(isNew ? write : preview);
  const [isCopied, setCopied] = useState(false);
  const [error, setError] = useState('');
  const [isDeleting, setDeleting] = useState(false);
  const [isAsking, setAsking] = useState(false);
  // A string holding a JSON array of edits, oldest first. Empty means that there are none, and it
  // has to be caught before parsing, since JSON.parse throws on an empty string.
  const [kept, keep] = useKeptWords(aiEditsOf(note.id));
  const aiEdits: AiEdit[] = kept === '' ? [] : JSON.parse(kept);
  const lastAiEdit = aiEdits.at(-1);
  // Opens the question that comes up when the last AI edit cannot be taken out of the present text
  // on its own.
  const [isUndoing, setUndoing] = useState(false);
  const { proGranted } = useAiMode();
  // What it suggested is still there when its panel is opened again.
  const assistant = useNoteAssistant(dialogId, note);
  useBackHandler(true, onClose);

  // Puts the given body in place and drops the last edit from the stack. With three edits two
  // stay, so the next undo takes the second; with one the stack is stored as an empty string.
  function undo(body: string) {
    edit({ body });
    keep(aiEdits.length > 1 ? JSON.stringify(aiEdits.slice(0, -1)) : '');
    setUndoing(false);
  }
  // A null says that the edit could not be separated from what the note holds now. The user is
  // then asked, and on a yes the whole body from before the edit comes back.
  function undoAiEdit(last: AiEdit) {
    const body = withoutAiEdit(note.body, last);
    if (body === null) setUndoing(true);
    else undo(body);
  }

  // Builds on the note of the current render. Two calls in one handler would both start from it
  // and the second would overwrite the first, so fields that change together belong in one call.
  const edit = (fields: Partial<NotepadNote>) => put({ ...note, ...fields, updatedAt: Date.now() });

  async function copy() {
    const { title, body } = note;
    try {
      // An untitled note is copied as its body alone; otherwise the title stands above it with an
      // empty line between.
      await navigator.clipboard.writeText(title === '' ? body : `${title}\n\n${body}`);
      setCopied(true);
      setStatus('copied');
    } catch {
      // The clipboard may refuse, for instance without permission, so the message points to
      // selecting by hand.
      setError(translate('Could not copy the note. Select the text to copy it manually.'));
    }
  }
  const words = countWords(note.body);

  return (
    <article className="note" aria-label={note.title || translate('Untitled note')}>
      <header className="note-tools">
        <IconButton size="lg" label={translate('Back to notes')} onClick={onClose}>
          <BackIcon />
        </IconButton>
        <p role="status" data-failed={status === 'failed' || undefined}>
          {translate(statusText(status))}
        </p>
        <IconButton size="lg" label={translate('Copy note')} onClick={copy}>
          {isCopied ? <CheckIcon /> : <CopyIcon />}
        </IconButton>
        <IconButton size="lg" label={translate('Delete note')} onClick={() => setDeleting(true)}>
          <TrashIcon />
        </IconButton>
      </header>
      <div className="note-views">
        <TabBar
          label={translate('Note view')}
          tabs={[write, preview, split]}
          selected={view}
          onSelect={setView}
          controls={pagesId}
        />
        <small className="text-muted text-xs">Markdown</small>
      </div>
      {error && (
        <p role="alert" className="text-danger text-sm">
          {error}
        </p>
      )}
      <input
        // biome-ignore lint/a11y/noAutofocus: whoever begins a note wants to write
        autoFocus={isNew}
        type="text"
        className="note-title"
        dir={writingDirection(note.title)}
        maxLength={200}
        aria-label={translate('Note title')}
        placeholder={translate('Untitled note')}
        value={note.title}
        onChange={(event) => edit({ title: event.target.value })}
      />
      <div id={pagesId} className="note-pages" data-view={view.id}>
        {view !== preview && (
          <textarea
            ref={field}
            spellCheck
            dir={writingDirection(note.body)}
            aria-label={translate('Note content')}
            placeholder={translate('Start with a thought…')}
            value={note.body}
            onChange={(event) => edit({ body: event.target.value })}
            onKeyDown={(event) => {
              // Without this the browser would also act on the keys, as some do for Ctrl+B or
              // Ctrl+K. Other keys keep their usual effect.
              if (formatByKeys(event)) event.preventDefault();
            }}
          />
        )}
        {view !== write && (
          <section aria-label={translate('Markdown preview')}>
            {note.body ? (
              <LazyMarkdownReader document content={note.body} allowRemoteImages={false} />
            ) : (
              <p className="text-muted">{translate('Your formatted note will appear here.')}</p>
            )}
          </section>
        )}
      </div>
      {isAsking && proGranted && (
        <WritingPartner
          assistant={assistant}
          note={note}
          onClose={() => setAsking(false)}
          onUse={(aiEdit) => {
            // The edit goes on the stack along with the new body, so that the undo button has
            // something to take back. It holds the text before and after the change.
            keep(JSON.stringify([...aiEdits, aiEdit]));
            edit({ body: aiEdit.after });
            // The suggestion is now part of the note, so the assistant lets go of it; merely
            // closing the panel would leave it there.
            assistant.dismiss();
            setAsking(false);
          }}
        />
      )}
      <FormattingDock field={field} isWriting={view !== preview}>
        {lastAiEdit && (
          <Button variant="ghost" leftIcon={<UndoIcon />} onClick={() => undoAiEdit(lastAiEdit)}>
            {translate('Undo AI edit')}
          </Button>
        )}
        <span className="note-dock-end">
          <small className="note-count">
            {formatNumber(words)} {translate(plural(words, 'word', 'words'))}
          </small>
          <Button
            variant="subtle"
            leftIcon={<AiIcon />}
            disabled={!proGranted}
            title={proGranted ? undefined : translate('Osmire AI Pro required')}
            aria-expanded={isAsking}
            onClick={() => setAsking(!isAsking)}
          >
            {translate('Write with AI')}
          </Button>
        </span>
      </FormattingDock>
      <DangerQuestion
        open={isUndoing && lastAiEdit !== undefined}
        title={translate('Bring back the note from before the AI edit?')}
        description={translate('What you have written since will be gone.')}
        confirmLabel={translate('Bring it back')}
        onKeep={() => setUndoing(false)}
        onConfirm={() => undo(lastAiEdit?.before ?? note.body)}
      />
      <Modal
        open={isDeleting}
        onClose={() => setDeleting(false)}
        size="sm"
        title={translate('Delete this note?')}
        footer={
          <>
            <Button variant="ghost" onClick={() => setDeleting(false)}>
              {translate('Cancel')}
            </Button>
            <Button
              variant="danger"
              onClick={() => {
                // What is kept beside the note goes with it: the stack of AI edits and the words
                // stored under the assistant's task. They have keys of their own, so each is
                // cleared separately.
                remove(note.id);
                keep('');
                keepWords(noteTaskOf(note.id), '');
                // Closes at once, since the note being shown has just been removed.
                onClose();
              }}
            >
              {translate('Delete')}
            </Button>
          </>
        }
      />
    </article>
  );
}
