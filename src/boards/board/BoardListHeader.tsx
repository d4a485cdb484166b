/*
 * Shows a list's title and count, and for editors a menu to rename, move or archive the list. The
 * menu holds a draft name that starts from the title at each click on the options button. Each
 * command goes through run, but they close the menu at different times: a move at once, a rename
 * and an archiving only after a board has come back. Commands wait their turn by being disabled
 * while the board is busy.
 */
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import type { BoardList } from '@/contract/boards';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { ArchiveIcon, BackIcon, ForwardArrowIcon, MoreHorizontalIcon } from '@/ui/icons';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { useBoardBusy } from './boardActions';

const LONGEST_NAME = 100;

interface BoardListHeaderProps {
  list: BoardList;
  count: number;
  editable: boolean;
  /** The lists around it, in order: the one before, the next, and the one after that. */
  previousId: string | undefined;
  /**
   * These two are what a move to the right needs: the next list tells whether there is room, the
   * one after it names the place.
   */
  nextId: string | undefined;
  afterNextId: string | undefined;
  run: RunBoardOperation;
}

export function BoardListHeader(props: BoardListHeaderProps) {
  const { list, count, editable, previousId, nextId, afterNextId, run } = props;
  useLanguage();
  const menuId = useId();
  const busy = useBoardBusy();
  const opener = useRef<HTMLButtonElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [name, setName] = useState('');

  // The form and whatever had the focus in it disappear, so the focus goes back to the options
  // button, without scrolling the board.
  function close() {
    setOpen(false);
    opener.current?.focus({ preventScroll: true });
  }

  // Serves both the options button and the form, as the button lies outside the form and its keys
  // do not pass through it.
  const closeByEscape = ({ key }: KeyboardEvent) => {
    if (isOpen && key === 'Escape') close();
  };

  // A list is placed before another one. In A, B, C, moving B left sends beforeId A, and moving A
  // right sends C, the list after its neighbour. Moving B right finds nothing after C, so beforeId
  // is left out of the operation altogether rather than sent as undefined.
  function move(beforeId: string | undefined) {
    void run({ type: 'moveList', id: list.id, ...(beforeId !== undefined && { beforeId }) });
    close();
  }

  // Blank names end here without a word to run; the required attribute alone would let a name of
  // spaces through. The menu stays open when no board comes back, so the draft is not lost.
  async function rename() {
    if (name.trim() === '') return;
    const board = await run({ type: 'updateList', id: list.id, title: name });
    // Whoever went on typing is not done yet.
    if (board && (field.current?.value ?? name) === name) close();
  }

  async function archive() {
    // Closes without returning the focus, unlike close. If the archiving fails, the menu stays.
    if (await run({ type: 'updateList', id: list.id, archived: true })) setOpen(false);
  }

  return (
    <header className="lane-header">
      <h2>
        <bdi>{list.title}</bdi>
      </h2>
      <small>{formatNumber(count)}</small>
      {editable && (
        <IconButton
          ref={opener}
          label={translate('{0} options', [list.title])}
          aria-expanded={isOpen}
          aria-controls={isOpen ? menuId : undefined}
          onClick={() => {
            // Every click starts again from the current title, so a draft given up earlier does
            // not come back, and a title changed in the meantime is taken over.
            setName(list.title);
            setOpen(!isOpen);
          }}
          onKeyDown={closeByEscape}
        >
          <MoreHorizontalIcon />
        </IconButton>
      )}
      {editable && isOpen && (
        <form
          id={menuId}
          className="lane-menu"
          onSubmit={(event) => {
            event.preventDefault();
            void rename();
          }}
          onKeyDown={closeByEscape}
        >
          <LeaveQuestion hasUnsaved={name !== list.title} />
          <TextInput
            ref={field}
            required
            maxLength={LONGEST_NAME}
            dir={writingDirection(name)}
            aria-label={translate('Rename list')}
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
          <Button type="submit" variant="secondary" disabled={busy}>
            {translate('Rename')}
          </Button>
          <div>
            <IconButton
              label={translate('Move list left')}
              size="lg"
              disabled={busy || previousId === undefined}
              onClick={() => move(previousId)}
            >
              <BackIcon />
            </IconButton>
            <IconButton
              label={translate('Move list right')}
              size="lg"
              disabled={busy || nextId === undefined}
              onClick={() => move(afterNextId)}
            >
              <ForwardArrowIcon />
            </IconButton>
            <Button variant="ghost" leftIcon={<ArchiveIcon />} disabled={busy} onClick={archive}>
              {translate('Archive list')}
            </Button>
          </div>
        </form>
      )}
    </header>
  );
}
