/*
 * An edit shows before it is stored: the view is the list last read or written, with the map of
 * waiting changes laid over it. Each edit goes into that map, redraws and starts a save, and a
 * finished save or a new read replaces the stored list and redraws again. The map must therefore
 * keep an entry until a write has taken it in, or the next redraw would lose it.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { text } from '@/i18n/text';
import { repeatable } from '@/lib/repeatable';
import {
  changeNotebook,
  keepFromClosing,
  type NotepadNote,
  readNotebook,
  withChanges,
} from './notebook';

/** What the editor says about the notes, in English. */
const statuses = {
  loading: text('Loading…'),
  saving: text('Saving…'),
  saved: text('Saved on this device'),
  failed: text('Save failed — export a copy'),
  copied: text('Note copied'),
};
type NotebookStatus = keyof typeof statuses;
export const statusText = (status: NotebookStatus) => statuses[status];

export interface Notebook {
  notes: readonly NotepadNote[];
  /** Before, and when it cannot be read, nothing may be written. */
  isLoaded: boolean;
  hasFailed: boolean;
  status: NotebookStatus;
  /** Something is in this page alone. */
  isUnsaved: () => boolean;
  setStatus: (status: NotebookStatus) => void;
  put: (note: NotepadNote) => void;
  remove: (id: string) => void;
}

interface NotebookView {
  notes: readonly NotepadNote[];
  isLoaded: boolean;
  hasFailed: boolean;
}

/** The notebook of an account. Changes show at once and are stored one after the other. */
export function useNotebook(userId: number): Notebook {
  const [view, setView] = useState<NotebookView>({ notes: [], isLoaded: false, hasFailed: false });
  const [status, setStatus] = useState<NotebookStatus>('loading');
  const stored = useRef<readonly NotepadNote[]>([]);
  /** Not stored yet. What could not be stored goes with the next change. */
  const waiting = useRef(new Map<string, NotepadNote | null>());
  const isUnsaved = useRef(false);

  const { show, save, read } = useMemo(() => {
    const show = () =>
      setView({
        notes: withChanges(stored.current, waiting.current),
        isLoaded: true,
        hasFailed: false,
      });
    const save = repeatable(async () => {
      // A copy is sent, because more edits may land in the map while the write is awaited.
      const changes = new Map(waiting.current);
      try {
        stored.current = await changeNotebook(userId, changes);
      } catch {
        isUnsaved.current = true;
        setStatus('failed');
        return;
      }
      isUnsaved.current = false;
      for (const [id, note] of changes) {
        // Identity tells whether the entry is still the one just stored. If a note was edited
        // again under the same id during the write, the newer object stays waiting and the status
        // does not turn to saved.
        if (waiting.current.get(id) === note) waiting.current.delete(id);
      }
      show();
      if (waiting.current.size === 0) setStatus('saved');
    });
    const read = async () => {
      stored.current = await readNotebook(userId);
      show();
      // Only the first read moves the status on. A later one must not cover a failed or running
      // save.
      setStatus((status) => (status === 'loading' ? 'saved' : status));
    };
    return { show, save, read };
  }, [userId]);

  useEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    void keepFromClosing(waiting.current);
    read().catch(() => setView({ notes: [], isLoaded: false, hasFailed: true }));
    // Another tab may have written meanwhile.
    const readAgain = () => {
      // A repeated read that fails leaves the notes on screen; only the first read empties the
      // view.
      if (!document.hidden) read().catch(() => undefined);
    };
    document.addEventListener('visibilitychange', readAgain, { signal });
    window.addEventListener('focus', readAgain, { signal });
    return () => leaving.abort();
  }, [read]);

  function change(id: string, note: NotepadNote | null) {
    // This comes before the redraw and the save, since both read the map. Null marks a removal,
    // and a later change of the same id replaces the earlier one.
    waiting.current.set(id, note);
    show();
    setStatus('saving');
    void save();
  }
  return {
    ...view,
    status,
    isUnsaved: () => isUnsaved.current,
    setStatus,
    put: (note) => change(note.id, note),
    remove: (id) => change(id, null),
  };
}
