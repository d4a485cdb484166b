/*
 * A small form for naming a new folder, used by both folder dialogs. It holds only the typed text;
 * the caller does the creating and reports through isBusy and the result of onCreate.
 */
import { useState } from 'react';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { TextInput } from '@/ui/forms/TextInput';
import { FolderPlusIcon, PlusIcon } from '@/ui/icons';

/**
 * Counted after trimming. The rename form in FolderManagerDialog uses the same minimum, so both
 * places accept the same short names.
 */
export const MIN_FOLDER_NAME = 2;

interface NewFolderLineProps {
  placeholder: string;
  isBusy: boolean;
  /** Takes a name that is long enough; gives whether the folder was made. */
  onCreate: (name: string) => Promise<boolean>;
}

export function NewFolderLine({ placeholder, isBusy, onCreate }: NewFolderLineProps) {
  const [typed, setTyped] = useState('');
  const name = typed.trim();
  const isReady = name.length >= MIN_FOLDER_NAME && !isBusy;
  return (
    <form
      className="mt-3 flex gap-2"
      onSubmit={async (event) => {
        event.preventDefault();
        // The check is repeated here, so a submit that does not come from the button is held to
        // the same rule. On false the text stays for another try.
        if (isReady && (await onCreate(name))) setTyped('');
      }}
    >
      <TextInput
        className="min-w-0 flex-1"
        dir="auto"
        aria-label={placeholder}
        placeholder={placeholder}
        maxLength={30}
        leftIcon={<FolderPlusIcon size={18} />}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      <Button type="submit" leftIcon={<PlusIcon />} disabled={!isReady}>
        {translate('Add')}
      </Button>
    </form>
  );
}
