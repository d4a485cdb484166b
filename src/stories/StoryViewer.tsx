/*
 * Draws the story that `useStoryPlayer` points at and tells the player what happens on the screen:
 * a picture that loaded or failed, a press, a tap on one of the turning areas, the pause button.
 * The player owns the position and the clock, while this component owns whether the own story is
 * being managed and whether the viewer is closing; both of these stop the clock. The ways out, the
 * end of the last story among them, all go through `close`.
 */
import './storyViewer.css';
import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import type { StoryGroup } from '@/contract/stories';
import { formatClockTime } from '@/i18n/dates';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { useWhenConversationOpens } from '@/page/useWhenConversationOpens';
import { useAuthStore } from '@/session/authStore';
import { Avatar } from '@/ui/controls/Avatar';
import { IconButton } from '@/ui/controls/IconButton';
import { MeasuredPicture } from '@/ui/controls/MeasuredPicture';
import { Spinner } from '@/ui/controls/Spinner';
import { EyeIcon, MoreHorizontalIcon, PauseIcon, PlayIcon, XIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { Modal } from '@/ui/overlays/Modal';
import { useClosing } from '@/ui/overlays/useClosing';
import { StoryActivity } from './StoryActivity';
import { useStoryPlayer } from './useStoryPlayer';

/** Longer presses hold the picture, and turn no page when they end. */
const LONGEST_TAP_MS = 300;

interface StoryViewerProps {
  groups: readonly StoryGroup[];
  /**
   * Where playing starts. The player reads it on the first render and keeps its own position from
   * then on, so a later change moves nothing.
   */
  initialGroup: number;
  onClose: () => void;
  onDeleted: () => void;
}

const viewsOf = (count: number) => translate(plural(count, '{0} view', '{0} views'), [count]);

/** Plays the stories of one author after the other on the whole window. */
export function StoryViewer({ groups, initialGroup, onClose, onDeleted }: StoryViewerProps) {
  useLanguage();
  const myId = useAuthStore(({ user }) => user?.id);
  // Lives here and not in the player, because it also opens the activity panel. The player just
  // learns that its picture is covered.
  const [isManaging, setManaging] = useState(false);
  const { isOpen, close } = useClosing(onClose);
  useWhenConversationOpens(close);
  // `isCovered` stays true while the viewer is closing, so no timer can turn a page or report a
  // view on the way out. After the panel is closed, the story gets its full time again.
  const player = useStoryPlayer({
    groups,
    initialGroup,
    myId,
    isCovered: isManaging || !isOpen,
    onEnd: close,
  });
  // A ref, not state: the time of the press is needed when the click comes, and a new render for
  // it would be wasted.
  const pressedAt = useRef(0);
  const { group, story, isOwn, isPaused, phase } = player;
  // The place can lie outside the groups, for example when the list is empty or has become
  // shorter. This return has to stay below the hooks, since React needs the same hooks in the same
  // order on each render.
  if (group === undefined || story === undefined) return null;

  const author = nameOfPerson(group.userId, group);
  // Leaving with the pointer also releases without a press before it. That is harmless, as setting
  // false again changes nothing.
  const release = () => player.setHeld(false);
  const holding = {
    // The hold begins with the press, before anyone can know whether it will be a tap. Pointer up
    // comes before the click, so the picture is already released when `onTap` decides about
    // turning.
    onPointerDown(event: PointerEvent) {
      pressedAt.current = event.timeStamp;
      player.setHeld(true);
    },
    onPointerUp: release,
    onPointerCancel: release,
    onPointerLeave: release,
    // A long press on a touch screen would otherwise open the browser's menu over the held
    // picture.
    onContextMenu: (event: MouseEvent) => event.preventDefault(),
  };
  // A click from the keyboard has a `detail` of 0 and no press before it, so the stored time would
  // be an old one; it counts as a tap at once. For pointers, a press at 1000 ms with its click at
  // 1250 ms turns the page, and with its click at 1400 ms it was a hold and turns nothing.
  const onTap = (turn: () => void) => (event: MouseEvent) => {
    const isKey = event.detail === 0;
    if (isKey || event.timeStamp - pressedAt.current < LONGEST_TAP_MS) turn();
  };
  const manage = () => setManaging(true);
  // The index counts from zero and within this author's stories alone: index 1 in a group of three
  // reads as "2 of 3".
  const place = translate('{0} of {1}', [player.storyIndex + 1, group.stories.length]);

  return (
    <Modal
      open={isOpen}
      bare
      size="lg"
      initialFocus="panel"
      className="story-viewer"
      ariaLabel={translate('{0} story viewer', [author])}
      onClose={close}
    >
      <p className="sr-only" aria-live="polite">
        {[author, place, story.caption].filter(Boolean).join(' · ')}
      </p>
      <div className="story-surface" {...holding}>
        {phase === 'failed' ? (
          <p role="alert" className="story-message">
            {translate('This photo could not be loaded.')}
          </p>
        ) : (
          <MeasuredPicture
            key={story.id}
            src={story.mediaUrl}
            alt={story.caption || translate("{0}'s story", [author])}
            draggable={false}
            onLoad={() => player.noteLoaded(story.id)}
            onError={() => player.noteFailed(story.id)}
          />
        )}
        {phase === 'loading' && <Spinner size={28} className="story-message" />}
        <button
          type="button"
          className="story-turn story-back"
          aria-label={translate('Previous story')}
          disabled={player.back === null}
          onClick={player.back === null ? undefined : onTap(player.back)}
        />
        <button
          type="button"
          className="story-turn story-next"
          aria-label={translate('Next story')}
          onClick={onTap(player.advance)}
        />
        <header className="story-top">
          <div className="story-ticks" aria-hidden="true">
            {group.stories.map(({ id }, index) => (
              <i
                key={id}
                data-past={index < player.storyIndex || undefined}
                data-running={(id === story.id && player.isRunning) || undefined}
              />
            ))}
          </div>
          <div className="story-who">
            <Avatar src={group.avatarUrl} name={author} size={38} isNamedBeside />
            <span>
              <b dir="auto">{isOwn ? translate('Your story') : author}</b>
              <small>{formatClockTime(story.createdAt)}</small>
            </span>
            {isOwn && (
              <IconButton label={translate('Manage story')} onClick={manage}>
                <MoreHorizontalIcon />
              </IconButton>
            )}
            <IconButton
              label={isPaused ? translate('Resume story') : translate('Pause story')}
              aria-pressed={isPaused}
              onClick={player.togglePause}
            >
              {isPaused ? <PlayIcon /> : <PauseIcon />}
            </IconButton>
            <IconButton label={translate('Close story')} onClick={close}>
              <XIcon />
            </IconButton>
          </div>
        </header>
        <footer className="story-foot">
          {story.caption && <p dir="auto">{isolateNumbers(story.caption)}</p>}
          {phase === 'failed' && (
            <button type="button" onClick={player.tryAgain}>
              {translate('Try again')}
            </button>
          )}
          {isOwn && (
            <button type="button" onClick={manage}>
              <EyeIcon size={18} />
              {viewsOf(story.viewCount ?? 0)}
            </button>
          )}
        </footer>
      </div>
      {isOwn && (
        <StoryActivity
          storyId={story.id}
          open={isManaging}
          onClose={() => setManaging(false)}
          onDeleted={onDeleted}
        />
      )}
    </Modal>
  );
}
