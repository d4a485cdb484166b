/*
 * Asks for the name, color and template of a new board, creates it and opens its page. The caller
 * owns the template, and with it whether the dialog is open; name, color, progress and error live
 * here. Submitting goes through `create`, which locks the dialog until the request has ended and
 * then either navigates or shows the error.
 */
import './newBoardDialog.css';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { BoardColor, BoardTemplate } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import { currentSession } from '@/session/session';
import { BoardColorPicker } from '@/tools/boards/BoardColorPicker';
import { boardChanged } from '@/tools/boards/boardChanged';
import { describeBoardError } from '@/tools/boards/boardWording';
import { createBoard } from '@/tools/boards/createBoard';
import { Button } from '@/ui/controls/Button';
import { FormError } from '@/ui/forms/FormError';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { BoardsIcon, LockIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { templateOffers } from './boardTemplates';

/**
 * Limits what can be typed, so blanks at either end count too, although `create` trims them before
 * sending.
 */
const LONGEST_NAME = 100;

interface NewBoardDialogProps {
  userId: number;
  /** What the dialog was opened with; nothing while it is closed. */
  template: BoardTemplate | null;
  /**
   * Called when another template is picked in the open dialog. The caller has to pass it back as
   * `template`, or the list keeps showing the old one.
   */
  onTemplate: (template: BoardTemplate) => void;
  onClose: () => void;
}

/** It keeps name and color from one opening to the next. */
export function NewBoardDialog({ userId, template, onTemplate, onClose }: NewBoardDialogProps) {
  useLanguage();
  const navigate = useNavigate();
  const [name, setName] = useState('');
  const [color, setColor] = useState<BoardColor>('violet');
  const [isCreating, setCreating] = useState(false);
  const [error, setError] = useState('');

  // Sends the trimmed name with the chosen color and template. It returns without a request or a
  // message if one is already running, the name is blank, the dialog is closed or there is no
  // session for this user.
  async function create() {
    const title = name.trim();
    // Read before the request, so that the check after it is about the session that asked for the
    // board and not a later one.
    const session = currentSession(userId);
    if (isCreating || title === '' || template === null || session === null) return;
    setCreating(true);
    setError('');
    try {
      const { id } = await createBoard(session, { title, color, template });
      // If that session has ended meanwhile, neither the cached boards nor the page shown are
      // touched for it.
      if (session.ended.aborted) return;
      // Not awaited, so opening the new board doesn't wait for it.
      void boardChanged(userId, id);
      navigate(`/chat/boards/${id}`);
    } catch (reason) {
      setError(describeBoardError(reason));
    } finally {
      // Runs after the early return above as well, so the dialog can't stay locked.
      setCreating(false);
    }
  }

  return (
    <Modal
      open={template !== null}
      dismissable={!isCreating}
      title={translate('Create a board')}
      onClose={() => {
        // The error belongs to one attempt and would otherwise greet the person at the next
        // opening.
        setError('');
        onClose();
      }}
    >
      <form
        className="create-board"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load a new page.
          event.preventDefault();
          void create();
        }}
      >
        <div className="create-board-preview" data-board-color={color} aria-hidden="true">
          <BoardsIcon />
          <b>
            <bdi>{name || translate('Your next great idea')}</bdi>
          </b>
        </div>
        <FormField label={translate('Board name')}>
          <TextInput
            autoFocus
            required
            // What is typed while the board is made would be gone with the dialog.
            readOnly={isCreating}
            maxLength={LONGEST_NAME}
            dir={writingDirection(name)}
            placeholder={translate('For example, Family plans')}
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
        </FormField>
        <div className="form-field">
          <span className="form-label">{translate('Background')}</span>
          <BoardColorPicker value={color} onChange={setColor} />
        </div>
        <FormField label={translate('Start with')}>
          <select
            className="field"
            value={template ?? 'simple'}
            onChange={({ target }) => onTemplate(target.value as BoardTemplate)}
          >
            {templateOffers.map(({ id, option }) => (
              <option key={id} value={id}>
                {translate(option)}
              </option>
            ))}
          </select>
        </FormField>
        <p className="create-board-note">
          <LockIcon size={16} />
          {translate('Only you can access a new board until you add members.')}
        </p>
        <FormError error={error} />
        <Button
          type="submit"
          size="lg"
          fullWidth
          loading={isCreating}
          disabled={name.trim() === ''}
        >
          {translate('Create board')}
        </Button>
      </form>
    </Modal>
  );
}
