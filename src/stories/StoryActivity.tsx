/*
 * Renders the dialog of one own story: the list of its viewers, and a deletion that asks first.
 * `isAsking` swaps the delete button for the question, and `remove` carries the answer out. After
 * a successful deletion the dialog resets and calls `onClose`, then `onDeleted`; after a failed
 * one it stays open with the question.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { readFailure } from '@/api/readFailure';
import { formatDateTime } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { Avatar } from '@/ui/controls/Avatar';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { TrashIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { deleteStory, storyViewersQuery } from './storiesApi';

interface StoryActivityProps {
  /** Of an own story. */
  storyId: number;
  open: boolean;
  onClose: () => void;
  onDeleted: () => void;
}

/** Who has seen an own story, and its end. */
export function StoryActivity({ storyId, open, onClose, onDeleted }: StoryActivityProps) {
  useLanguage();
  // Does not fetch by itself while the dialog is closed, so it can be mounted without asking for
  // viewers.
  const viewers = useQuery({ ...storyViewersQuery(storyId), enabled: open });
  /** Null before the first question. */
  const [isAsking, setAsking] = useState<boolean | null>(null);
  const [isDeleting, setDeleting] = useState(false);

  // Back to null and not to false: false means that the question was answered with no, and would
  // make the delete button take the focus at the next opening.
  function close() {
    setAsking(null);
    onClose();
  }

  async function remove(): Promise<void> {
    if (isDeleting) return;
    setDeleting(true);
    const isDone = await attempt('Could not delete story', () => deleteStory(storyId));
    // Before the outcome is looked at, so that after a failure the buttons work again and the
    // dialog can be dismissed.
    setDeleting(false);
    if (!isDone) return;
    toast.success('Story deleted');
    close();
    onDeleted();
  }

  // The order of the checks matters: loading, failed, empty, then the list.
  function list() {
    // A query can still be pending when a failure is already known. That case falls through to the
    // retry button instead of showing the spinner on.
    if (viewers.isPending && readFailure(viewers) === null) {
      return (
        <p className="story-viewers-none">
          <Spinner aria-hidden="true" />
          {translate('Loading viewers…')}
        </p>
      );
    }
    // Asks for missing data and not for an error: when a later fetch fails, the viewers loaded
    // before stay in view.
    if (viewers.data === undefined) {
      return (
        <Button variant="subtle" onClick={() => viewers.refetch()}>
          {translate('Could not load viewers. Retry')}
        </Button>
      );
    }
    if (viewers.data.length === 0) {
      return <p className="story-viewers-none">{translate('No views yet')}</p>;
    }
    return (
      <ul>
        {viewers.data.map((viewer) => {
          const name = nameOfPerson(viewer.id, viewer);
          return (
            <li key={viewer.id}>
              <Avatar src={viewer.avatarUrl} name={name} size={38} isNamedBeside />
              <span>
                <b>
                  <bdi>{name}</bdi>
                </b>
                <small>{formatDateTime(viewer.viewedAt)}</small>
              </span>
            </li>
          );
        })}
      </ul>
    );
  }

  // The dialog cannot be dismissed while a deletion runs. When the question appears, the focus
  // goes to the button that keeps the story, so pressing Enter at once deletes nothing.
  return (
    <Modal
      open={open}
      onClose={close}
      dismissable={!isDeleting}
      size="sm"
      initialFocus="panel"
      title={translate('Story activity')}
      description={translate('Visible for 24 hours')}
    >
      <div aria-live="polite" className="story-viewers">
        {list()}
      </div>
      {isAsking ? (
        <div role="alert" className="story-removal">
          <b>{translate('Delete this story?')}</b>
          <p>{translate('This removes it immediately and cannot be undone.')}</p>
          <div>
            <Button
              variant="secondary"
              autoFocus
              disabled={isDeleting}
              onClick={() => setAsking(false)}
            >
              {translate('Keep story')}
            </Button>
            <Button variant="danger" loading={isDeleting} onClick={remove}>
              {translate('Delete permanently')}
            </Button>
          </div>
        </div>
      ) : (
        <Button
          variant="ghost"
          size="lg"
          fullWidth
          className="text-danger"
          // Back from the question, whose buttons are gone.
          autoFocus={isAsking === false}
          leftIcon={<TrashIcon size={20} />}
          onClick={() => setAsking(true)}
        >
          {translate('Delete story')}
        </Button>
      )}
    </Modal>
  );
}
