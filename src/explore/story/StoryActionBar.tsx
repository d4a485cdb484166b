/*
 * Shows the listen, like, save and share buttons below a story. Playback is read from the `reader`
 * store, bookmarks and running requests from `stories`, and the like from the post itself. Presses
 * call the same stores, so the bar has no state of its own to keep in step.
 */
import { useStore } from 'zustand';
import type { ExplorePost } from '@/contract/explore';
import { formatExploreCount, likesOf } from '@/explore/feed/postList';
import { useExploreLabels } from '@/explore/labels';
import { useVisit } from '@/explore/visit';
import { BookmarkIcon, HeartIcon, PauseIcon, ShareIcon, SpeakerIcon } from '@/ui/icons';

export function StoryActionBar({ post }: { post: ExplorePost }) {
  const { labels, language } = useExploreLabels();
  const { stories, reader } = useVisit();
  // The reader has one current post, and every other bar sees `idle`. Progress in one story thus
  // leaves the bars of the others unrendered.
  const heard = useStore(reader, ({ postId, status }) => (postId === post.id ? status : 'idle'));
  const isBookmarked = useStore(stories, ({ bookmarks }) => bookmarks.has(post.id));
  // A running like is filed under the bare post id and a running save under `save:` plus the id,
  // so neither marks the other button as busy.
  const isLiking = useStore(stories, ({ running }) => running.has(post.id));
  const isSaving = useStore(stories, ({ running }) => running.has(`save:${post.id}`));
  const likes = likesOf(post);
  return (
    <footer>
      <button
        type="button"
        aria-label={heard === 'playing' ? labels.speakPause : labels.speak}
        aria-pressed={heard === 'playing'}
        aria-busy={heard === 'loading'}
        onClick={() => void reader.toggle(post.id)}
      >
        {heard === 'playing' ? <PauseIcon size={20} /> : <SpeakerIcon size={20} />}
      </button>
      <button
        type="button"
        aria-label={labels.like}
        aria-pressed={post.liked}
        aria-disabled={isLiking}
        onClick={() => void stories.toggleStoryLike(post)}
      >
        <HeartIcon size={20} />
        {likes > 0 && <span>{formatExploreCount(likes, language)}</span>}
      </button>
      <button
        type="button"
        aria-label={labels.save}
        aria-pressed={isBookmarked}
        aria-disabled={isSaving}
        onClick={() => void stories.toggleStoryBookmark(post)}
      >
        <BookmarkIcon size={20} />
      </button>
      <button
        type="button"
        aria-label={labels.share}
        aria-haspopup="dialog"
        onClick={() => stories.openShare(post)}
      >
        <ShareIcon size={20} />
      </button>
    </footer>
  );
}
