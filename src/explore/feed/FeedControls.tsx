/*
 * Draws the controls of the story feed: a search box, two tabs, two drop-down picks, buttons for
 * research and sources, and a row of topic chips. It holds no state: the values come in through
 * the props and a change goes out through a callback, so a control shows the new value once the
 * parent has passed it back. Both picks are one generic component, fed with a table of names and a
 * list of keys. An empty string stands for no search and for no single topic.
 */
import { topicName, useExploreLabels } from '@/explore/labels';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { TabBar } from '@/ui/controls/TabBar';
import { ChevronDownIcon, PlusIcon, ResearchIcon, SourcesIcon, XIcon } from '@/ui/icons';
import { SearchInput } from '@/ui/search/SearchInput';
import {
  type FeedTab,
  formatExploreCount,
  type PostOrder,
  postOrders,
  type TimeWindow,
  timeWindows,
} from './postList';

/**
 * The record type makes the compiler ask for a name as soon as `PostOrder` gains a value. `Pick`
 * runs these names through `translate` while it draws.
 */
const orderNames: Record<PostOrder, string> = {
  recommended: text('For you'),
  news_date: text('Latest'),
  popular: text('Most liked'),
  discovered: text('Just in'),
};

/**
 * Keyed by the whole of `TimeWindow`, so a new span without a name does not compile.
 */
const windowNames: Record<TimeWindow, string> = {
  all: text('Any time'),
  day: text('24 hours'),
  week: text('This week'),
  month: text('This month'),
};

interface PickProps<Key extends string> {
  label: string;
  names: Record<Key, string>;
  /**
   * Sets the order of the options; the order inside `names` has no effect.
   */
  keys: readonly Key[];
  value: Key;
  /**
   * The value comes from the DOM as a plain string and is cast to `Key`. The cast holds because
   * the options are made from `keys` alone.
   */
  onChange: (key: Key) => void;
}

function Pick<Key extends string>({ label, names, keys, value, onChange }: PickProps<Key>) {
  return (
    <span className="feed-pick">
      <select
        aria-label={label}
        value={value}
        onChange={({ target }) => onChange(target.value as Key)}
      >
        {keys.map((key) => (
          <option key={key} value={key}>
            {translate(names[key])}
          </option>
        ))}
      </select>
      <ChevronDownIcon size={16} />
    </span>
  );
}

interface FeedControlsProps {
  /**
   * While it is not empty, a button that sends '' through `onSearch` stands beside the field.
   */
  search: string;
  onSearch: (search: string) => void;
  order: PostOrder;
  onOrder: (order: PostOrder) => void;
  window: TimeWindow;
  onWindow: (window: TimeWindow) => void;
  tab: FeedTab;
  onTab: (tab: FeedTab) => void;
  topics: readonly string[];
  /** Empty for all of them. */
  topic: string;
  /**
   * Gets '' from the chip for all topics, and also when the chosen chip is pressed again: with
   * 'food' chosen, pressing 'food' sends '' and pressing 'Music' sends 'Music'.
   */
  onTopic: (topic: string) => void;
  onAddTopic: () => void;
  isResearchOpen: boolean;
  /**
   * Carries no value, so the parent has to work out the next state from `isResearchOpen`.
   */
  onResearch: () => void;
  /**
   * At 0 the sources button is left out altogether.
   */
  siteCount: number;
  onSites: () => void;
  /** The id of the list. */
  controls: string;
}

/** What narrows the stories down and orders them. */
export function FeedControls(props: FeedControlsProps) {
  // `window` stays in `props`: as a local name it would hide the browser's global.
  const { search, onSearch, topics, topic, onTopic, tab, siteCount, isResearchOpen } = props;
  const { labels, language } = useExploreLabels();
  // The order counts, because `selected` takes index 0 for 'foryou' and index 1 for the other tab.
  // `as const` keeps the ids as literals, which lets `onSelect` hand them to `onTab` without a
  // cast.
  const tabs = [
    { id: 'foryou', label: labels.all },
    { id: 'trending', label: text('Trending') },
  ] as const;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be a grid everywhere
    <div className="feed-controls" role="group" aria-label={translate('Feed controls')}>
      <SearchInput
        type="search"
        aria-label={translate('Search stories')}
        placeholder={translate('Search stories…')}
        value={search}
        onType={onSearch}
        rightSlot={
          search && (
            <IconButton label={translate('Clear search')} onClick={() => onSearch('')}>
              <XIcon />
            </IconButton>
          )
        }
      />
      <div className="feed-picks">
        <TabBar
          label={translate('Story feed')}
          tabs={tabs}
          selected={tabs[tab === 'foryou' ? 0 : 1]}
          onSelect={({ id }) => props.onTab(id)}
          controls={props.controls}
        />
        <Pick
          label={translate('Sort by')}
          names={orderNames}
          keys={postOrders}
          value={props.order}
          onChange={props.onOrder}
        />
        <Pick
          label={translate('Published')}
          names={windowNames}
          keys={timeWindows}
          value={props.window}
          onChange={props.onWindow}
        />
        <button
          type="button"
          className="feed-pick"
          aria-expanded={isResearchOpen}
          onClick={props.onResearch}
        >
          <ResearchIcon size={17} />
          {labels.research}
        </button>
        {siteCount > 0 && (
          <button type="button" className="feed-pick" onClick={props.onSites}>
            <SourcesIcon size={17} />
            {`${translate('Your sources')} · ${formatExploreCount(siteCount, language)}`}
          </button>
        )}
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset cannot scroll sideways everywhere */}
      <div className="feed-topics" role="group" aria-label={labels.topics}>
        <button
          type="button"
          className="chip"
          aria-pressed={topic === ''}
          onClick={() => onTopic('')}
        >
          {translate('All topics')}
        </button>
        {topics.map((one) => (
          <button
            key={one}
            type="button"
            className="chip"
            aria-pressed={topic === one}
            onClick={() => onTopic(topic === one ? '' : one)}
          >
            <bdi>{topicName(one, labels)}</bdi>
          </button>
        ))}
        <IconButton size="lg" label={translate('Add custom topic')} onClick={props.onAddTopic}>
          <PlusIcon />
        </IconButton>
      </div>
    </div>
  );
}
