/*
 * Lets people change a board's title, description and colour in a modal, and lets its owner
 * archive or reopen it. The fields come from `useRecordEdits`, which lays what is typed here over
 * the latest `board`, so untouched fields follow changes made elsewhere. Saving and archiving both
 * go through `run`, and when that succeeds `finish` closes the panel unless something typed is
 * still unsaved. A field that somebody else has changed as well blocks saving until the latest
 * settings are loaded.
 */
import { useState } from 'react';
import { useRecordEdits } from '@/boards/parts/useRecordEdits';
import type { Board } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import { BoardColorPicker } from '@/tools/boards/BoardColorPicker';
import { canEdit } from '@/tools/boards/boardRecords';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { AlertIcon, LockIcon } from '@/ui/icons';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { Modal } from '@/ui/overlays/Modal';
import { useClosing } from '@/ui/overlays/useClosing';

interface ArchivePartProps {
  board: Board;
  busy: boolean;
  /**
   * Gets the state that is wanted, not the present one: true archives, false reopens.
   */
  onArchive: (archived: boolean) => void;
}

/**
 * Archiving takes two presses, as it concerns all members: the first only sets `isConfirming`, the
 * second calls `onArchive(true)`. Reopening calls `onArchive(false)` at once.
 */
function ArchivePart({ board: { archived, title }, busy, onArchive }: ArchivePartProps) {
  const [isConfirming, setConfirming] = useState(false);
  // Once the board is archived the question is gone, even while `isConfirming` is still true.
  const question = isConfirming && !archived;
  const label = () => {
    if (archived) return translate('Reopen board');
    return translate(question ? 'Confirm archive' : 'Archive board');
  };
  return (
    <section className="board-archiving">
      <h3>{translate(archived ? 'Reopen this board' : 'Archive this board')}</h3>
      <p>
        {archived
          ? translate('Bring this board back to your active workspace.')
          : translate('Cards and lists are kept. You can reopen the board at any time.')}
      </p>
      {question && (
        <p role="alert">
          {translate('Archive “')}
          <bdi>{title}</bdi>
          {translate('” for all members?')}
        </p>
      )}
      <Button
        variant={question ? 'danger' : 'secondary'}
        disabled={busy}
        onClick={() => (archived || question ? onArchive(!archived) : setConfirming(true))}
      >
        {label()}
      </Button>
    </section>
  );
}

interface SettingsPanelProps {
  board: Board;
  busy: boolean;
  run: RunBoardOperation;
  onClose: () => void;
}

/**
 * Narrows a board to what the form edits. A new list or a higher version is therefore no change to
 * the form and cannot conflict with it.
 */
const boardFields = ({ title, description, color }: Board) => ({ title, description, color });

export function SettingsPanel({ board, busy, run, onClose }: SettingsPanelProps) {
  useLanguage();
  const { isOpen, close } = useClosing(onClose);
  const edits = useRecordEdits(boardFields(board));
  const { fields, change, isDirty, conflicts } = edits;
  const editable = canEdit(board);
  useKeptFocus(busy);

  // Runs after a wait, so it asks `holdsMore`, which reads the latest edits; `isDirty` would be
  // that of the render in which the wait began. If "Two days" was sent and the field says "Two
  // days, one hut" by now, the panel stays open.
  function finish() {
    if (!edits.holdsMore()) close();
  }

  // A title of spaces counts as empty.
  const canSave = editable && !busy && conflicts.length === 0 && fields.title.trim() !== '';
  async function save() {
    if (!canSave) return;
    // `sent` holds all three fields, changed or not, and goes out with the version this render
    // shows. When `run` gives nothing, `isSaved` is false and the panel stays open with the typed
    // words.
    const isSaved = await edits.save(async (sent) => {
      const saved = await run({ type: 'updateBoard', ...sent }, board.version);
      return saved && boardFields(saved);
    });
    if (isSaved) finish();
  }

  return (
    <Modal open={isOpen} onClose={close} initialFocus="panel" title={translate('Board settings')}>
      <LeaveQuestion
        hasUnsaved={isDirty}
        title={translate('Discard your unsaved board changes?')}
      />
      <div className="board-settings">
        {conflicts.length > 0 && (
          <Notice
            tone="warning"
            icon={<AlertIcon />}
            title={translate('This board was updated.')}
            actions={
              <Button variant="secondary" onClick={edits.takeOver}>
                {translate('Load latest settings')}
              </Button>
            }
          />
        )}
        <form
          noValidate
          onSubmit={(event) => {
            event.preventDefault();
            void save();
          }}
        >
          <FormField label={translate('Board name')}>
            <TextInput
              maxLength={100}
              disabled={!editable}
              dir={writingDirection(fields.title)}
              value={fields.title}
              onChange={({ target }) => change({ title: target.value })}
            />
          </FormField>
          <FormField label={translate('Description')}>
            <TextArea
              rows={3}
              maxLength={2000}
              disabled={!editable}
              dir={writingDirection(fields.description)}
              placeholder={translate('What is this board all about?')}
              value={fields.description}
              onChange={({ target }) => change({ description: target.value })}
            />
          </FormField>
          <BoardColorPicker
            legend={translate('Background')}
            disabled={!editable}
            value={fields.color}
            onChange={(color) => change({ color })}
          />
          {editable && (
            <Button type="submit" size="lg" fullWidth disabled={!canSave}>
              {translate('Save board')}
            </Button>
          )}
        </form>
        <Notice icon={<LockIcon />}>
          {translate(
            'Board members and people in linked chats can access this workspace. Board content is stored on Osmire’s server; it is separate from encrypted chat messages.',
          )}
        </Notice>
        {board.role === 'owner' && (
          <ArchivePart
            board={board}
            busy={busy}
            onArchive={async (archived) => {
              // `finish` instead of `close`: settings typed but not saved keep the panel open
              // after archiving, too.
              if (await run({ type: 'archiveBoard', archived })) finish();
            }}
          />
        )}
      </div>
    </Modal>
  );
}
