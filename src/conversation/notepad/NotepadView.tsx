/*
 * Puts the list of notes beside the open note, or beside a start page when none is open. The host
 * binds the view to one account, and the view takes that account's notebook and shares it with
 * list and editor. Which note is open is kept here as an id, and the note itself is looked up in
 * the notebook on each render.
 */
import './notepad.css';
import { useState } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import type { SavedEntry } from '@/tools/saved/savedEntry';
import { Button } from '@/ui/controls/Button';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { NoteEditor } from './NoteEditor';
import { NoteLibrary } from './NoteLibrary';
import { useNotebook } from './useNotebook';

interface NotepadHostProps {
  /** Saved for the notepad. */
  entries: readonly SavedEntry[];
  /** Saved Messages, under whose consent AI helps to write. */
  dialogId: number;
}

/** The notepad of whoever is signed in. No note stays on the screen when the account changes. */
export function NotepadHost(props: NotepadHostProps) {
  const userId = useAuthStore(({ user }) => user?.id);
  // The key makes React build the view anew for another account, so the open note and other state
  // of the former one are dropped.
  return userId === undefined ? null : <NotepadView key={userId} userId={userId} {...props} />;
}

export function NotepadView({ userId, entries, dialogId }: NotepadHostProps & { userId: number }) {
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const notebook = useNotebook(userId);
  // Holds no copy of the note, so the editor gets what the notebook has now. If the note
  // disappears from there, `note` is undefined and the start page returns.
  const [open, setOpen] = useState<{ id: string; isNew: boolean } | null>(null);
  const note = notebook.notes.find(({ id }) => id === open?.id);

  function create(title = '', body = '') {
    // A new id for each call: the same saved message taken twice gives two separate notes.
    const id = crypto.randomUUID();
    // The note has to be in the notebook for the id set below to find it.
    notebook.put({ id, title, body, updatedAt: Date.now() });
    setOpen({ id, isNew: true });
  }
  // `data-open` is present, though empty, while a note is open and absent otherwise. The editor's
  // key gives every note an editor of its own.
  return (
    <div className="notepad" data-open={note ? '' : undefined}>
      <LeaveQuestion hasUnsaved={notebook.isUnsaved} />
      <NoteLibrary
        notebook={notebook}
        openId={note?.id ?? null}
        entries={entries}
        onOpen={(id) => setOpen({ id, isNew: false })}
        onCreate={create}
      />
      {note && open ? (
        <NoteEditor
          key={note.id}
          dialogId={dialogId}
          note={note}
          notebook={notebook}
          isNew={open.isNew}
          onClose={() => setOpen(null)}
        />
      ) : (
        <div className="note-start">
          {!isSimple && (
            <small className="note-motto">{translate('THINK. WRITE. MAKE IT YOURS.')}</small>
          )}
          <h2>{translate(isSimple ? 'Notepad' : 'Every idea starts here.')}</h2>
          {!isSimple && (
            <p>{translate('Pick a note or start a fresh page. There’s no wrong first line.')}</p>
          )}
          <Button disabled={!notebook.isLoaded} onClick={() => create()}>
            {translate(isSimple ? 'New note' : 'Write your first line')}
          </Button>
        </div>
      )}
    </div>
  );
}
