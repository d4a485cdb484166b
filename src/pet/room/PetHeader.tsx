/*
 * Shows the pet's name with its streak and stardust, or a form for a new name in their place.
 * PetHeader holds the switch between the two, and NameForm holds the text being typed until it is
 * submitted. Saving passes the text up through onRename and then closes the form, while cancelling
 * and going back close it without saving. A ref carries the fact that the form was just closed
 * over to the next render of the rename button.
 */
import './petHeader.css';
import { useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { translate } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import { LONGEST_NAME } from '@/pet/care/petRecord';
import { figure } from '@/pet/figure';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { TextInput } from '@/ui/forms/TextInput';
import { AiIcon, BackIcon, EditIcon, FlameIcon } from '@/ui/icons';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';

interface NameFormProps {
  name: string;
  onSave: (name: string) => void;
  onClose: () => void;
}

function NameForm({ name, onSave, onClose }: NameFormProps) {
  // Takes the name as it is when the form opens. A name that changes from outside later does not
  // replace what is typed, but it does change what counts as unsaved.
  const [typed, setTyped] = useState(name);
  useBackHandler(true, onClose);
  return (
    <form
      className="pet-rename"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // The text goes up as typed, spaces or an empty text included; this form limits nothing
        // but its length.
        onSave(typed);
        onClose();
      }}
    >
      <LeaveQuestion hasUnsaved={typed !== name} />
      <TextInput
        aria-label={translate('Pet name')}
        value={typed}
        maxLength={LONGEST_NAME}
        autoFocus
        autoComplete="off"
        dir="auto"
        onChange={({ target }) => setTyped(target.value)}
        onFocus={({ target }) => target.select()}
      />
      <Button type="submit">{translate('Save')}</Button>
      <Button variant="ghost" onClick={onClose}>
        {translate('Cancel')}
      </Button>
    </form>
  );
}

interface PetHeaderProps {
  name: string;
  streak: number;
  stardust: number;
  onRename: (name: string) => void;
}

export function PetHeader({ name, streak, stardust, onRename }: PetHeaderProps) {
  const navigate = useNavigate();
  const [isEditing, setEditing] = useState(false);
  // A ref and not a state, as changing it must not cause another render.
  const wasEdited = useRef(false);
  // The flag is set before the form goes, so it is already true when the rename button is mounted
  // again.
  const close = () => {
    wasEdited.current = true;
    setEditing(false);
  };
  return (
    <header className="screen-bar pet-bar">
      <IconButton
        size="lg"
        label={translate('Back to chats')}
        onClick={() => navigate('/chat', { replace: true })}
      >
        <BackIcon />
      </IconButton>
      {isEditing ? (
        <NameForm name={name} onSave={onRename} onClose={close} />
      ) : (
        <>
          <div className="pet-name">
            <small>{translate('OSMIRE / A LITTLE EVERY DAY')}</small>
            <button
              // The keyboard goes on from where the form was opened.
              ref={(button) => {
                // This function is new on each render, so React calls it again with null and then
                // with the button. Clearing the flag keeps later renders from taking the focus,
                // and its false start keeps the first one from doing so.
                if (wasEdited.current) button?.focus();
                wasEdited.current = false;
              }}
              type="button"
              aria-label={translate('Rename {0}', [name])}
              onClick={() => setEditing(true)}
            >
              <bdi>{name}</bdi>
              <EditIcon size={15} />
            </button>
          </div>
          <p className="pet-stat" data-tone="streak">
            <FlameIcon size={20} />
            <b>{figure(streak)}</b>
            <small>{translate('day streak')}</small>
          </p>
          <p className="pet-stat" data-tone="stardust">
            <AiIcon size={20} />
            <b>{figure(stardust)}</b>
            <small>{translate('stardust')}</small>
          </p>
        </>
      )}
    </header>
  );
}
