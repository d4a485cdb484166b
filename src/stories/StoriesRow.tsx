/*
 * Renders the story rings, the own one first and then one for each author in the feed, and starts
 * both playing and publishing. A click copies the current groups into `playing` for the viewer;
 * closing it refreshes the story queries, so the rings catch up. A chosen photo goes through
 * `usePublishing`: `pick` checks it, the composer dialog receives it, and `publish` uploads it,
 * clears it and refreshes the same queries. Viewer and dialog come through dynamic imports.
 */
import './storiesRow.css';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { describeError } from '@/api/errors';
import type { StoryGroup } from '@/contract/stories';
import { translate, useLanguage } from '@/i18n/translate';
import { sendPageEvent } from '@/lib/pageEvents';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { useAuthStore } from '@/session/authStore';
import { currentSession } from '@/session/session';
import { Avatar } from '@/ui/controls/Avatar';
import { Spinner } from '@/ui/controls/Spinner';
import { FileChooser } from '@/ui/forms/FileChooser';
import { PlusIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { toast } from '@/ui/overlays/toast';
import { ownGroup } from './playList';
import { publishStory } from './publishStory';
import { myStoriesQuery, storyFeedQuery, storyQueryKeys } from './storiesApi';

/**
 * The module exports the viewer by name, so the import is reshaped into an object with a
 * `default`.
 */
const StoryViewer = lazyPart(async () => ({
  default: (await import('./StoryViewer')).StoryViewer,
}));
const StoryComposerDialog = lazyPart(async () => ({
  default: (await import('./StoryComposerDialog')).StoryComposerDialog,
}));

const PHOTOS = 'image/jpeg,image/png,image/webp,image/gif,image/heic,image/heif,image/avif';
/**
 * In bytes, 25,165,824. A photo of exactly this size still passes. The message in `pick` names the
 * limit in words and has to change with it.
 */
const LARGEST_PHOTO = 24 * 1024 * 1024;
const AVATAR_SIZE = 50;

/**
 * Sent when stories are played as well as when one has been published.
 */
const noteForZubi = () => sendPageEvent('osmire:zubi-activity', { type: 'story' });

interface Playing {
  groups: StoryGroup[];
  /**
   * An index into `groups`, where the own group, if there is one, stands at 0.
   */
  first: number;
  /**
   * Becomes the viewer's `key`. It is 1 when nothing was playing, and one more when `play` runs
   * while a viewer is still set, which mounts a fresh viewer at the new start.
   */
  opening: number;
}

/** The photo that somebody has picked, on its way to the others. */
function usePublishing() {
  const client = useQueryClient();
  // Null while nothing is being composed. A refused file leaves it as it was.
  const [photo, setPhoto] = useState<File | null>(null);
  const [isUploading, setUploading] = useState(false);
  const [progress, setProgress] = useState(0);
  const [error, setError] = useState('');

  function pick(picked: File | undefined) {
    if (picked === undefined) return;
    // `accept` on the chooser is only a hint to the browser, so the type is checked again, though
    // more loosely: any image type passes. A file whose type the browser does not know has an
    // empty one and is refused.
    if (!picked.type.startsWith('image/')) {
      toast.error('Choose a photo');
    } else if (picked.size > LARGEST_PHOTO) {
      toast.error('Photo is too large', 'Choose an image smaller than 24 MB.');
    } else {
      // Clears what an earlier attempt left, so that the new photo does not start with its error
      // or progress.
      setError('');
      setProgress(0);
      setPhoto(picked);
    }
  }

  async function publish(caption: string): Promise<void> {
    const session = currentSession();
    if (photo === null || session === null || isUploading) return;
    setUploading(true);
    setError('');
    try {
      await publishStory(photo, caption, session, setProgress);
      // The session was taken once, before the upload. If it has ended meanwhile, the outcome
      // belongs to nobody here: no message, no refresh, no error. The same check follows each
      // wait.
      if (session.ended.aborted) return;
      // Before the refresh is awaited, so that the composer does not keep the photo until the
      // queries have answered.
      setPhoto(null);
      noteForZubi();
      await client.invalidateQueries({ queryKey: storyQueryKeys.all });
      if (session.ended.aborted) return;
      toast.success('Story published', 'It will disappear after 24 hours.');
    } catch (failure) {
      if (session.ended.aborted) return;
      // The photo is kept, so the same one can be submitted again.
      setError(
        failure instanceof Error
          ? describeError(failure)
          : translate('Story upload failed. Try another photo.'),
      );
    } finally {
      // Runs after the early returns too. Without it `isUploading` would stay true and block every
      // later upload.
      setUploading(false);
    }
  }

  const drop = () => setPhoto(null);
  return { photo, isUploading, progress, error, pick, publish, drop };
}

/** The stories of the last day, a ring for each author. */
export function StoriesRow() {
  useLanguage();
  const client = useQueryClient();
  const user = useAuthStore((state) => state.user);
  // Both lists default to empty, so the row with its add button is there while they load or when
  // they fail.
  const { data: feed = [] } = useQuery(storyFeedQuery);
  const { data: mine = [] } = useQuery(myStoriesQuery);
  const own = ownGroup(user, mine);
  const publishing = usePublishing();
  // Stays true from the first choice on, even if `pick` refuses the file. The dialog is not
  // rendered before that, and afterwards remains mounted with a null `file` when there is nothing
  // to compose.
  const [hasPicked, setPicked] = useState(false);
  const picker = useRef<HTMLInputElement>(null);
  /** What was there when the viewer opened: nothing moves under somebody who looks. */
  const [playing, setPlaying] = useState<Playing | null>(null);

  function play(first: number) {
    // The own group shifts the feed by one: with an own story, the author at index 2 of the feed
    // is played as 3, without one as 2. The click handlers below count the same way.
    const groups = own ? [own, ...feed] : feed;
    // The one before may still be on its way out.
    setPlaying((before) => ({ groups, first, opening: (before?.opening ?? 0) + 1 }));
    noteForZubi();
  }
  function close() {
    setPlaying(null);
    // Not awaited: the viewer closes at once, and the rings follow when the answers are in.
    // Deleting a story ends here as well.
    void client.invalidateQueries({ queryKey: storyQueryKeys.all });
  }
  const openPicker = () => picker.current?.click();

  return (
    <section className="stories" aria-label={translate('Stories')}>
      <div className="story-item">
        <button
          type="button"
          aria-label={own ? translate('View my story') : translate('Add story')}
          onClick={own ? () => play(0) : openPicker}
        >
          <Avatar
            src={user?.avatarUrl}
            name={user?.displayName || user?.username || translate('You')}
            size={AVATAR_SIZE}
            ring={own !== null}
            aria-hidden="true"
          />
        </button>
        <button
          type="button"
          className="story-add"
          aria-label={translate('Add another story')}
          title={translate('Add another story')}
          disabled={publishing.isUploading}
          onClick={openPicker}
        >
          {publishing.isUploading ? <Spinner size={12} /> : <PlusIcon size={14} strokeWidth={3} />}
        </button>
        <span>{translate('My Story')}</span>
      </div>
      {feed.map(({ userId, displayName, username, avatarUrl, hasUnseen }, index) => {
        // The whole name goes into the label and the avatar. Beneath the ring stands only the part
        // before the first space: `Blue Whale` gives `Blue`.
        const name = nameOfPerson(userId, { displayName, username });
        return (
          <button
            key={userId}
            type="button"
            className="story-item"
            aria-label={translate("{0}'s story", [name])}
            onClick={() => play(index + (own ? 1 : 0))}
          >
            <Avatar
              src={avatarUrl}
              name={name}
              size={AVATAR_SIZE}
              ring={hasUnseen}
              aria-hidden="true"
              className={hasUnseen ? undefined : 'story-seen'}
            />
            <span dir="auto">{name.split(' ')[0]}</span>
          </button>
        );
      })}
      <FileChooser
        ref={picker}
        accept={PHOTOS}
        aria-label={translate('Add story photo')}
        onChoose={(file) => {
          setPicked(true);
          publishing.pick(file);
        }}
      />
      {hasPicked && (
        <StoryComposerDialog
          file={publishing.photo}
          uploading={publishing.isUploading}
          progress={publishing.progress}
          error={publishing.error}
          onClose={publishing.drop}
          onSubmit={publishing.publish}
        />
      )}
      {playing && (
        <StoryViewer
          key={playing.opening}
          groups={playing.groups}
          initialGroup={playing.first}
          onClose={close}
          onDeleted={close}
        />
      )}
    </section>
  );
}
