/*
 * Holds two pieces for the top of the story list: a button that tells how many posts are waiting,
 * and a wrapper that reports whether it is in sight. Neither keeps state; both report to the
 * parent through callbacks.
 */
import { type ReactNode, type RefObject, useEffect, useMemo, useRef } from 'react';
import type { ExplorePost } from '@/contract/explore';
import { useExploreLabels } from '@/explore/labels';
import { AuthorBadge } from '@/explore/story/AuthorBadge';
import { storyAuthorBadge } from '@/explore/story/authorMark';
import { plural, translate } from '@/i18n/translate';

interface NewPostsProps {
  posts: readonly ExplorePost[];
  onShow: () => void;
}

/** What has come since the list was drawn waits behind it. */
export function NewPosts({ posts, onShow }: NewPostsProps) {
  const { language } = useExploreLabels();
  // Three badges at most, while the label counts all: 8 posts give 3 badges and the number 8.
  const marks = useMemo(
    () =>
      posts
        .slice(0, 3)
        .map((post) => [post.id, storyAuthorBadge(post, language === 'fa')] as const),
    [posts, language],
  );
  // Has to stay below the hooks, since React needs the same hooks to run on every render.
  if (posts.length === 0) return null;
  return (
    <button type="button" className="feed-new" onClick={onShow}>
      <span>
        {marks.map(([id, mark]) => (
          <AuthorBadge key={id} mark={mark} />
        ))}
      </span>
      {translate(plural(posts.length, 'Show {0} post', 'Show {0} posts'), [posts.length])}
    </button>
  );
}

interface TitleEndProps {
  scroller: RefObject<HTMLElement | null>;
  /** On the narrowest screens it has no room, and is never seen. */
  onSeen: (isSeen: boolean) => void;
  children: ReactNode;
}

/** The end of the line above the stories. */
export function TitleEnd({ scroller, onSeen, children }: TitleEndProps) {
  const place = useRef<HTMLDivElement>(null);
  // A new `onSeen` takes the observer down and builds another, which reports at once, so the
  // parent should pass a stable function.
  useEffect(() => {
    if (place.current === null) return;
    // One call can bring several entries for the same element; the last is the newest.
    const sight = new IntersectionObserver(
      (entries) => onSeen(entries.at(-1)?.isIntersecting === true),
      { root: scroller.current },
    );
    sight.observe(place.current);
    return () => sight.disconnect();
  }, [scroller, onSeen]);
  return (
    <div ref={place} className="feed-title-end">
      {children}
    </div>
  );
}
