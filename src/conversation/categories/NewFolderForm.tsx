/*
 * Creates a folder from an emoji and a name and tells the parent how it went: the new id goes to
 * onCreated, a readable error to onError. While a request runs the form refuses another one. After
 * a failure the fields keep their text, so the same folder can be tried again.
 */
import { type FormEvent, useState } from 'react';
import { describeError } from '@/api/errors';
import { translate } from '@/i18n/translate';
import { cutText } from '@/lib/texts';
import { currentSession } from '@/session/session';
import { Button } from '@/ui/controls/Button';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { LONGEST_NAME } from './categoriesDocument';
import { createFolder } from './categoryChanges';

const LONGEST_EMOJI = 8;

interface NewFolderFormProps {
  dialogId: number;
  disabled: boolean;
  onError: (message: string) => void;
  onCreated: (folderId: string) => void;
}

export function NewFolderForm({ dialogId, disabled, onError, onCreated }: NewFolderFormProps) {
  const [emoji, setEmoji] = useState('🏷️');
  const [name, setName] = useState('');
  const [isBusy, setBusy] = useState(false);
  const canAdd = name.trim() !== '' && !disabled && !isBusy;

  async function add(event: FormEvent) {
    event.preventDefault();
    // Kept from before the request, so that the check after a failure concerns the account that
    // began it, even if another has taken over meanwhile.
    const session = currentSession();
    if (!canAdd || session === null) return;
    setBusy(true);
    // An empty text takes away the error of the previous try.
    onError('');
    try {
      onCreated(await createFolder(dialogId, { name, emoji }));
    } catch (error) {
      // Once that session has ended, its failure no longer concerns whoever is looking at the
      // screen.
      if (!session.ended.aborted) {
        onError(describeError(error) || translate('Could not add the category.'));
      }
    }
    // Reached after success and failure alike, since the catch does not throw again.
    setBusy(false);
  }

  return (
    <form className="new-folder" onSubmit={add}>
      <TextInput
        className="new-folder-emoji"
        value={emoji}
        aria-label={translate('Category emoji')}
        onChange={({ target }) => setEmoji(cutText(target.value, LONGEST_EMOJI))}
      />
      <TextInput
        autoFocus
        required
        dir={writingDirection(name)}
        value={name}
        maxLength={LONGEST_NAME}
        placeholder={translate('Category name')}
        aria-label={translate('Category name')}
        onChange={({ target }) => setName(target.value)}
      />
      <Button type="submit" disabled={!canAdd} loading={isBusy}>
        {translate('Add category')}
      </Button>
    </form>
  );
}
