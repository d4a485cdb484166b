/*
 * Renders one story of the feed: topic, date, menu, title, picture, text, source, player and
 * action bar. The post comes in as a prop, while what changes during a visit, such as expanded
 * texts and failed pictures, is read from the `stories` store by post id. The menu also reads and
 * writes the consent store to follow the story's category. Presses go to the stores, whose
 * subscriptions then redraw the parts concerned.
 */
import './story.css';
import { memo } from 'react';
import { flushSync } from 'react-dom';
import { useStore } from 'zustand';
import type { ExplorePost } from '@/contract/explore';
import { exploreNewsTime } from '@/explore/feed/postList';
import { distinctTopics, isValidTopicLabel, MOST_TOPICS } from '@/explore/interests/exploreConsent';
import { useExploreConsent } from '@/explore/interests/exploreConsentStore';
import {
  hasTopic,
  interestCalled,
  isPresetInterest,
  topicName,
  useExploreLabels,
} from '@/explore/labels';
import { StoryPlayer } from '@/explore/reader/StoryPlayer';
import { useVisit } from '@/explore/visit';
import { translate } from '@/i18n/translate';
import { LazyMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { classNames } from '@/ui/classNames';
import { IconButton } from '@/ui/controls/IconButton';
import { MeasuredPicture } from '@/ui/controls/MeasuredPicture';
import { CheckIcon, CopyIcon, ExternalLinkIcon, MoreHorizontalIcon, PlusIcon } from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import { AuthorBadge } from './AuthorBadge';
import { storyAuthorBadge } from './authorMark';
import { StoryActionBar } from './StoryActionBar';
import { briefOf, formatExploreDate, isLongBrief, pictureOf, primarySourceLink } from './storyText';

function StoryMenu({ post }: { post: ExplorePost }) {
  const { labels } = useExploreLabels();
  const { stories } = useVisit();
  const { value, set } = useExploreConsent();
  // A category that is not a valid topic label cannot be followed, so the menu then offers only
  // the copy entry.
  const category = post.category_label;
  const topic = interestCalled(category);
  const isFollowed = hasTopic(value.topics, category, labels);
  // This entry only adds. Once the category is followed it stays visible as a disabled state, and
  // it is also disabled when the number of topics has reached the limit.
  const follow = {
    label: `${isFollowed ? labels.following : labels.follow} · ${category}`,
    icon: isFollowed ? <CheckIcon /> : <PlusIcon />,
    disabled: isFollowed || value.topics.length >= MOST_TOPICS,
    // Spreading the old value first keeps the other consent fields, such as the reference sites.
    // The mode `local` is left alone, while any other becomes `manual`. Where `confirmedTopics` is
    // not set it stays so; otherwise the topic is appended.
    onSelect: () =>
      set({
        ...value,
        mode: value.mode === 'local' ? 'local' : 'manual',
        topics: distinctTopics([...value.topics, topic]),
        // Somebody has just asked for it, whatever else still waits to be confirmed.
        confirmedTopics: value.confirmedTopics && [...value.confirmedTopics, topic],
      }),
  };
  const copy = {
    label: translate('Copy post'),
    icon: <CopyIcon />,
    onSelect: () => void stories.copyStoryText(post),
  };
  return (
    <DropdownMenu
      items={isValidTopicLabel(category) ? [follow, copy] : [copy]}
      trigger={({ ref, toggle, triggerProps }) => (
        <IconButton
          {...triggerProps}
          ref={ref}
          size="lg"
          label={translate('More')}
          onClick={toggle}
        >
          <MoreHorizontalIcon />
        </IconButton>
      )}
    />
  );
}

/**
 * Shows the text of a story, cut when it is long and not expanded. Whether it is expanded is kept
 * in the store under the post id, not in this component, so the choice does not depend on the card
 * staying mounted.
 */
function Brief({ post }: { post: ExplorePost }) {
  const { stories } = useVisit();
  const brief = briefOf(post);
  const isLong = isLongBrief(brief);
  const isExpanded = useStore(stories, ({ expanded }) => expanded.has(post.id));
  const isCut = isLong && !isExpanded;

  /** The end of the story stays where it was pressed: what follows would take its place, and the reader would be lost. */
  function toggle(button: HTMLElement) {
    // Measured before the change, since the correction below is the distance that the button
    // moves. If it stood at 900 and folding brings it to 300, the feed scrolls by 300 - 900 =
    // -600, which brings it back to 900 as far as the feed can scroll.
    const { top } = button.getBoundingClientRect();
    // React has to finish the new layout before the second measurement. With an ordinary, later
    // update both positions would be equal and the feed would not be corrected.
    flushSync(() => stories.setExpanded(post.id, !isExpanded));
    // `isExpanded` still has its value from before the press. False means that the text has just
    // been opened, which needs no correction.
    if (!isExpanded) return;
    button.closest('[data-feed]')?.scrollBy({
      top: button.getBoundingClientRect().top - top,
      behavior: 'instant',
    });
  }

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it follows the focus of what it holds */}
      <div
        className={classNames('story-brief', isCut && 'story-brief-cut')}
        // A link below the cut that gets the focus has to be seen.
        onFocus={() => isCut && stories.setExpanded(post.id, true)}
      >
        <LazyMarkdownReader content={brief} allowRemoteImages={false} />
      </div>
      {isLong && (
        <button
          type="button"
          className="story-more"
          aria-expanded={isExpanded}
          onClick={({ currentTarget }) => toggle(currentTarget)}
        >
          {translate(isExpanded ? 'Show less' : 'Show more')}
        </button>
      )}
    </>
  );
}

interface ExploreStoryCardProps {
  post: ExplorePost;
  /** The first story of the list, which has more room. */
  isLead: boolean;
}

/**
 * `memo` skips renders of the parent that bring the same post object and `isLead`. The store hooks
 * inside still render the card when what they select changes.
 */
export const ExploreStoryCard = memo(function ExploreStoryCard({
  post,
  isLead,
}: ExploreStoryCardProps) {
  const { labels, language } = useExploreLabels();
  const { stories } = useVisit();
  // The selector gives a plain boolean, so a picture that fails in another story does not render
  // this card. Without a picture the first story also loses its lead layout.
  const hasPicture = useStore(stories, ({ failedPictures }) => !failedPictures.has(post.id));
  const picture = hasPicture ? pictureOf(post) : null;
  const link = primarySourceLink(post);
  const author = storyAuthorBadge(post, language === 'fa');
  const newsTime = exploreNewsTime(post);
  // A news time of 0, below 0 or NaN falls back to the creation date. Zero would otherwise show
  // 1970, and NaN would make `toISOString` throw.
  const date = newsTime > 0 ? new Date(newsTime).toISOString() : post.created_at;
  // Preset topics are shown by their name in the current labels. For others `||` passes over an
  // empty category label as well as a missing one and ends at the raw topic.
  const topic = isPresetInterest(post.topic)
    ? topicName(post.topic, labels)
    : post.category_label || post.topic;
  return (
    <article
      className={classNames('story-card', isLead && picture !== null && 'story-lead')}
      data-story={post.id}
      aria-label={post.title}
    >
      <header>
        <bdi className="story-topic">{topic}</bdi>
        <time dateTime={date} title={formatExploreDate(date, language, false)}>
          {formatExploreDate(date, language, true)}
        </time>
        <StoryMenu post={post} />
      </header>
      <h3 dir="auto">
        {link === undefined ? (
          post.title
        ) : (
          <a href={link} target="_blank" rel="noopener noreferrer">
            {post.title}
          </a>
        )}
      </h3>
      {picture !== null && (
        <span className="story-picture">
          <MeasuredPicture
            src={picture}
            alt=""
            referrerPolicy="no-referrer"
            loading={isLead ? 'eager' : 'lazy'}
            decoding="async"
            onError={() => stories.hidePicture(post.id)}
          />
        </span>
      )}
      <Brief post={post} />
      <div className="story-source">
        <AuthorBadge mark={author} />
        <b>
          <bdi>{author.name}</bdi>
        </b>
        {link !== undefined && (
          <a
            href={link}
            target="_blank"
            rel="noopener noreferrer"
            aria-label={translate('Read at {0}', [author.name])}
          >
            {labels.original}
            <ExternalLinkIcon size={15} />
          </a>
        )}
      </div>
      <StoryPlayer postId={post.id} />
      <StoryActionBar post={post} />
    </article>
  );
});
