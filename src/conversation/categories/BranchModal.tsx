/*
 * Carries a conversation on in a different folder, either an existing one or one made on the spot,
 * optionally starting from a given message. Both ways go through branchInto, which waits until the
 * folder is saved, then makes it the active branch, sets the reply target and closes. The folders
 * come from the query cache, while the active branch and the loaded messages are read from their
 * own stores. If saving does not go through, none of those steps follow and the dialog stays open
 * with the typed name.
 */
import './folders.css';
import { useQuery } from '@tanstack/react-query';
import { type FormEvent, useState } from 'react';
import { describeError } from '@/api/errors';
import { readFailure } from '@/api/readFailure';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { useMessageStore } from '@/messaging/store/messageStore';
import { Button } from '@/ui/controls/Button';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { attempt } from '@/ui/overlays/attempt';
import { Modal } from '@/ui/overlays/Modal';
import { showBranch, useActiveBranchStore } from './activeBranchStore';
import { LONGEST_NAME } from './categoriesDocument';
import { createFolder, putIntoFolder } from './categoryChanges';
import { CategoriesError, categoriesQuery } from './storedCategories';

interface BranchModalProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
  /** The message that the branch begins with. */
  anchorMessageId: number | undefined;
}

/**
 * Looks for the message among those loaded for the conversation. One that is not loaded, or has
 * been deleted, leaves the current reply target as it was. Reading through getState is enough, as
 * this runs after a press and not while rendering.
 */
function replyTo(dialogId: number, messageId: number): void {
  const message = useMessageStore
    .getState()
    .byDialog[dialogId]?.items.find(({ id }) => id === messageId);
  if (message && !message.isDeleted) useChatUiStore.getState().setReplyTarget(message);
}

/** Continues the conversation in another folder. */
export function BranchModal({ open, onClose, dialogId, anchorMessageId }: BranchModalProps) {
  useLanguage();
  // While the dialog is closed this does not fetch, but what the cache already holds still comes
  // back.
  const reading = useQuery({ ...categoriesQuery(dialogId), enabled: open });
  const { data } = reading;
  const error = readFailure(reading);
  // Keeps the folder already on show out of the list. When all messages show it is undefined, and
  // no folder is left out.
  const activeId = useActiveBranchStore(({ active }) => active[dialogId]?.categoryId);
  const [name, setName] = useState('');
  const [isBusy, setBusy] = useState(false);
  // A locked document is there but cannot be read with the keys of this device, so it counts as
  // not ready, just like one that has not come.
  const isReady = data !== undefined && !data.locked;
  const canChoose = isReady && !isBusy;

  function close() {
    setName('');
    onClose();
  }

  /** `save` gives the id of the folder. */
  async function branchInto(save: () => Promise<string>) {
    setBusy(true);
    // Filled in by the callback, because the result of attempt only tells whether saving went
    // through.
    let folderId = '';
    const isDone = await attempt(text('Could not create folder'), async () => {
      folderId = await save();
    });
    setBusy(false);
    if (!isDone) return;
    // Comes after saving, so the branch starts from what is loaded by then: with 41 as the newest
    // id, since becomes 41.
    showBranch(dialogId, folderId);
    if (anchorMessageId !== undefined) replyTo(dialogId, anchorMessageId);
    close();
  }

  function choose(folderId: string) {
    void branchInto(async () => {
      // Without an anchor there is nothing to store, and the folder is only made active.
      if (anchorMessageId !== undefined) await putIntoFolder(dialogId, folderId, anchorMessageId);
      return folderId;
    });
  }

  function create(event: FormEvent) {
    event.preventDefault();
    if (!canChoose || !name.trim()) return;
    const messageIds = anchorMessageId === undefined ? [] : [anchorMessageId];
    void branchInto(() => createFolder(dialogId, { name, emoji: '🌿', messageIds }));
  }

  return (
    <Modal
      open={open}
      onClose={close}
      size="sm"
      title={translate('Open new branch')}
      description={anchorMessageId !== undefined && translate('Branch from this message')}
      initialFocus="panel"
    >
      <div className="folders">
        <p className="text-muted text-sm">
          {translate(
            'Continue this conversation in another folder. New messages go into the selected folder; earlier messages stay in their folders.',
          )}
        </p>
        {!data && error === null && <p className="text-muted">{translate('Loading…')}</p>}
        {(data?.locked || (!data && error !== null)) && (
          <p role="alert" className="text-danger text-sm">
            {describeError(data?.locked ? new CategoriesError('LOCKED') : error)}
          </p>
        )}
        <div>
          {data?.document.categories
            .filter(({ id }) => id !== activeId)
            .map(({ id, emoji, name: folder }) => (
              <button
                key={id}
                type="button"
                className="list-row"
                disabled={!canChoose}
                onClick={() => choose(id)}
              >
                <span className="folder-sign">{emoji}</span>{' '}
                <span className="grow truncate font-medium">
                  <bdi>{folder}</bdi>
                </span>
              </button>
            ))}
        </div>
        <form className="new-folder" onSubmit={create}>
          <TextInput
            dir={writingDirection(name)}
            value={name}
            maxLength={LONGEST_NAME}
            placeholder={translate('New folder name')}
            aria-label={translate('New folder name')}
            onChange={({ target }) => setName(target.value)}
          />
          <Button type="submit" disabled={!canChoose || !name.trim()} loading={isBusy}>
            {translate('Create branch')}
          </Button>
        </form>
      </div>
    </Modal>
  );
}
