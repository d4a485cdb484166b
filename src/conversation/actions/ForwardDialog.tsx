/*
 * Lets somebody pick a conversation and forwards the given messages to it. `ConversationPicker`
 * loads and filters the list, and `forwardTo` sends, reports the count and then moves on to the
 * chosen chat. `busyId` locks all rows during a sending, and `isWaitedFor` tells afterwards
 * whether the dialog is still open. `ForwardDialog` only puts the picker into a modal.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { describeApiError } from '@/api/errors';
import { readFailure } from '@/api/readFailure';
import type { DialogSummary } from '@/contract/dialogs';
import { translate, useLanguage } from '@/i18n/translate';
import { searchForName } from '@/lib/searchText';
import { DialogAvatar } from '@/messaging/dialogs/DialogAvatar';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { useDialogs, useDialogsToChoose } from '@/messaging/dialogs/dialogHooks';
import { mayPost } from '@/messaging/dialogs/mayPost';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Spinner } from '@/ui/controls/Spinner';
import { TextInput } from '@/ui/forms/TextInput';
import { SearchIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { type ForwardItem, forwardMessages } from './forwardMessages';

interface ForwardDialogProps {
  open: boolean;
  onClose: () => void;
  items: readonly ForwardItem[];
}

function ConversationPicker({ open, items, onClose }: ForwardDialogProps) {
  useLanguage();
  const navigate = useNavigate();
  const reading = useDialogs();
  const { isFetching, refetch } = reading;
  const error = readFailure(reading);
  const dialogs = useDialogsToChoose();
  const [query, setQuery] = useState('');
  const [busyId, setBusyId] = useState<number | null>(null);
  // A ref, because `forwardTo` goes on after an await with the `open` of the render in which it
  // was clicked; the ref has the present value.
  const isWaitedFor = useRef(open);
  useLayoutEffect(() => {
    isWaitedFor.current = open;
    return () => {
      // Covers unmounting as well, after which no later render could set it to false.
      isWaitedFor.current = false;
    };
  }, [open]);

  async function forwardTo(dialog: DialogSummary, name: string) {
    // One sending at a time: a second click would forward the messages twice or to two places.
    if (busyId !== null) return;
    setBusyId(dialog.dialogId);
    // Stays 0 unless `forwardMessages` comes to its end, so 0 stands for nothing delivered.
    let count = 0;
    await attempt('Message not delivered', async () => {
      count = await forwardMessages(items, dialog);
    });
    setBusyId(null);
    // The picker then stays open with its rows free again, so that the same or another chat can be
    // tried.
    if (count === 0) return;
    toast.success(
      count === 1
        ? translate('Forwarded to {0}', [name])
        : translate('Forwarded {0} messages to {1}', [count, name]),
    );
    // Whoever has closed this goes on writing where they are.
    if (!isWaitedFor.current) return;
    onClose();
    navigate(`/chat/${dialog.dialogId}`);
  }

  // Only a list that was never there leads to the spinner or the error; one that is present stays
  // usable even if a later reading fails. During another try the spinner replaces the error, as
  // `isFetching` is true again.
  if (dialogs === undefined) {
    if (error === null || isFetching) return <Spinner className="mx-auto my-8" size={24} />;
    return (
      <EmptyState
        title={translate('Couldn’t load your chats')}
        description={translate(describeApiError(error))}
        action={<Button onClick={() => refetch()}>{translate('Try again')}</Button>}
      />
    );
  }
  const isWanted = searchForName(query);
  // Chats in which the account may not post are dropped before the search. The name that is shown
  // is also the one that is searched and that appears in the toast.
  const found = dialogs
    .filter(mayPost)
    .map((dialog) => ({ dialog, ...getDialogDisplayInfo(dialog) }))
    .filter(({ name }) => isWanted(name));
  return (
    <>
      <TextInput
        type="search"
        aria-label={translate('Search chats')}
        placeholder={translate('Search chats')}
        leftIcon={<SearchIcon />}
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      <div className="-mx-2 mt-2 -mb-5 h-80 max-h-[50vh] overflow-y-auto pb-5">
        {found.length === 0 && <EmptyState title={translate('No chats found')} />}
        {found.map(({ dialog, name }) => (
          <button
            key={dialog.dialogId}
            type="button"
            className="list-row disabled:opacity-50 aria-busy:opacity-100"
            disabled={busyId !== null}
            aria-busy={busyId === dialog.dialogId}
            onClick={() => forwardTo(dialog, name)}
          >
            <DialogAvatar dialog={dialog} size={36} />
            <bdi className="grow truncate">{name}</bdi>
            {busyId === dialog.dialogId && <Spinner size={18} />}
          </button>
        ))}
      </div>
    </>
  );
}

/** Sends the words of messages to another conversation, and opens it. */
export function ForwardDialog({ open, onClose, items }: ForwardDialogProps) {
  useLanguage();
  return (
    <Modal open={open} onClose={onClose} size="sm" title={translate('Forward to…')}>
      <ConversationPicker open={open} items={items} onClose={onClose} />
    </Modal>
  );
}
