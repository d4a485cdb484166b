/*
 * Shows the notes of a notebook as a searchable list, the latest change first, with ways to start
 * a note empty or from a saved message. The search text is the only state held here: notes come in
 * through `notebook`, while opening and creating go up through `onOpen` and `onCreate`. Each
 * render filters and sorts the notes afresh, so a change to either shows at once. Until the
 * notebook is loaded, no control here can create a note.
 */
import { useState } from 'react';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { formatNumber, getLocale, translate } from '@/i18n/translate';
import { searchFor } from '@/lib/searchText';
import { cutText } from '@/lib/texts';
import type { SavedEntry } from '@/tools/saved/savedEntry';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { EncryptedIcon, PlusIcon, SearchIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import type { NotepadNote } from './notebook';
import type { Notebook } from './useNotebook';

/**
 * Limits only what a row shows of the body. The search runs over the whole body, so a note can be
 * found by words that its row leaves out.
 */
const EXCERPT = 110;

/**
 * Title and body are matched as one text, so words in either are enough. Of two notes changed at 5
 * and at 9, the one from 9 comes first.
 */
function findNotes(notes: readonly NotepadNote[], search: string): NotepadNote[] {
  const isWanted = searchFor(search);
  // `filter` makes a new array, so `sort`, which works in place, does not disturb the order in the
  // notebook.
  return notes
    .filter(({ title, body }) => isWanted(`${title} ${body}`))
    .sort((a, b) => b.updatedAt - a.updatedAt);
}

/**
 * The day follows the device's time zone. The year is left out, so notes written a year apart can
 * show the same date.
 */
const dayOf = (time: number) =>
  new Date(time).toLocaleDateString(getLocale(), { day: 'numeric', month: 'short' });

interface NoteLibraryProps {
  notebook: Notebook;
  openId: string | null;
  entries: readonly SavedEntry[];
  onOpen: (id: string) => void;
  /**
   * Without arguments the note starts empty; a saved message hands over its title and body.
   */
  onCreate: (title?: string, body?: string) => void;
}

export function NoteLibrary({ notebook, openId, entries, onOpen, onCreate }: NoteLibraryProps) {
  const { notes, isLoaded, hasFailed } = notebook;
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const [search, setSearch] = useState('');
  const found = findNotes(notes, search);
  // A single space counts as a search too. This tells the two empty lists apart: nothing matches,
  // or there are no notes yet, and only the latter offers to create one.
  const isSearching = search !== '';
  // Keeps the click event out of `onCreate`, which would take it for the title.
  const create = () => onCreate();

  // The empty state waits for `isLoaded`, because `found` is also empty while the notebook is
  // still loading. The number in the heading counts all notes, not the found ones, and is gone at
  // zero.
  return (
    <section className="note-library" aria-label={translate('Notepad')}>
      <header>
        <div>
          {!isSimple && <small className="note-motto">{translate('A SPACE FOR YOUR MIND')}</small>}
          <h2>
            {translate('Notepad')}{' '}
            {notes.length > 0 && <span className="text-muted">{formatNumber(notes.length)}</span>}
          </h2>
        </div>
        <IconButton
          size="lg"
          variant="accent"
          label={translate('New note')}
          disabled={!isLoaded}
          onClick={create}
        >
          <PlusIcon />
        </IconButton>
      </header>
      <TextInput
        type="search"
        dir={writingDirection(search)}
        leftIcon={<SearchIcon />}
        aria-label={translate('Search notes')}
        placeholder={translate('Search your notes')}
        value={search}
        onChange={(event) => setSearch(event.target.value)}
      />
      {hasFailed && (
        <p role="alert" className="text-danger text-sm">
          {translate('Your notebook could not be loaded. Reload to try again.')}
        </p>
      )}
      {found.length > 0 && (
        <ul>
          {found.map(({ id, title, body, updatedAt }) => (
            <li key={id}>
              <button
                type="button"
                className="list-row"
                aria-current={id === openId}
                onClick={() => onOpen(id)}
              >
                <span className="note-row">
                  <b dir="auto">{title || translate('Untitled note')}</b>
                  <time>{dayOf(updatedAt)}</time>
                  <span dir="auto">
                    {isolateNumbers(cutText(body, EXCERPT) || translate('A fresh start'))}
                  </span>
                </span>
              </button>
            </li>
          ))}
        </ul>
      )}
      {isLoaded && found.length === 0 && (
        <div className="note-none">
          <p className="font-semibold">
            {isSearching
              ? translate('No matching notes.')
              : translate(isSimple ? 'No notes yet' : 'Make room for an idea.')}
          </p>
          {!isSimple && (
            <p className="text-muted text-sm">
              {isSearching
                ? translate('Try a different search.')
                : translate('A thought, a plan, a first draft. Start anywhere.')}
            </p>
          )}
          {!isSearching && (
            <Button variant="subtle" onClick={create}>
              {translate('Create a note')}
            </Button>
          )}
        </div>
      )}
      {entries.length > 0 && (
        <details className="note-saved">
          <summary>
            {translate('From saved messages')} · {formatNumber(entries.length)}
          </summary>
          {entries.map(({ messageId, title, body }) => (
            <button
              key={messageId}
              type="button"
              className="list-row"
              disabled={!isLoaded}
              onClick={() => onCreate(title, body)}
            >
              <span dir="auto">{title}</span>
            </button>
          ))}
        </details>
      )}
      <footer>
        <EncryptedIcon size={14} />
        {translate('Encrypted · saved on this device')}
      </footer>
    </section>
  );
}
