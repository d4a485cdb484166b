/*
 * Asks for the name of a new pack once files have been chosen. The parent owns the files and the
 * busy state and does the import; the form inside holds only the typed name, which starts as a
 * proposal and goes back through onAdd.
 */
import { type FormEvent, useState } from 'react';
import {
  fileNameWithoutExtension,
  MAX_PACK_NAME_LENGTH,
} from '@/expressions/library/importExpressions';
import { getLocale, plural, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { Modal } from '@/ui/overlays/Modal';

/** A single file names its pack; several are a pack of today. */
function proposeName(files: readonly File[]): string {
  const [first] = files;
  if (files.length === 1 && first) {
    // "party.gif" proposes "party". It is cut here because maxLength limits typing, not a value
    // set by code.
    return fileNameWithoutExtension(first.name).slice(0, MAX_PACK_NAME_LENGTH);
  }
  return `${translate('My pack')} ${new Date().toLocaleDateString(getLocale())}`;
}

interface AddPackDialogProps {
  /** The chosen files; the dialog is open while there are any. */
  files: readonly File[] | null;
  /**
   * While true, the dialog cannot be dismissed and its button shows that work is going on.
   */
  isBusy: boolean;
  onClose: () => void;
  onAdd: (name: string) => void;
}

export function AddPackDialog({ files, isBusy, onClose, onAdd }: AddPackDialogProps) {
  return (
    <Modal
      open={files !== null}
      onClose={onClose}
      size="sm"
      dismissable={!isBusy}
      title={translate('Add pack')}
      description={translate(plural(files?.length, '{0} file selected', '{0} files selected'), [
        files?.length,
      ])}
    >
      {/* A dialog on its way out that is opened for other files takes their name. */}
      {files && <PackForm key={proposeName(files)} files={files} isBusy={isBusy} onAdd={onAdd} />}
    </Modal>
  );
}

/**
 * A component of its own, so that its state starts anew when the key changes or the dialog opens
 * again.
 */
function PackForm({
  files,
  isBusy,
  onAdd,
}: Pick<AddPackDialogProps, 'isBusy' | 'onAdd'> & { files: readonly File[] }) {
  // The proposal is only the first value; rendering again with the same key keeps what was typed.
  const [name, setName] = useState(() => proposeName(files));
  const submit = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    onAdd(name);
  };
  return (
    <form className="grid gap-4" onSubmit={submit}>
      <FormField label={translate('Pack name')} required>
        <TextInput
          dir="auto"
          value={name}
          maxLength={MAX_PACK_NAME_LENGTH}
          onChange={({ target }) => setName(target.value)}
        />
      </FormField>
      <Button type="submit" fullWidth loading={isBusy} disabled={name.trim() === ''}>
        {translate('Add pack')}
      </Button>
    </form>
  );
}
