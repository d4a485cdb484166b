/*
 * Draws the bar of the explore screen, with its title and the buttons for going back, sources,
 * preferences and refreshing. What it shows follows three sources: the feed of the visit turns
 * refresh into stop, the consent store marks the sources button, and the topic analysis adds a
 * counter. The parent decides what opens; leaving and stopping are called from here directly.
 */
import { useStore } from 'zustand';
import { useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { useExploreAnalysisProgress } from '@/explore/interests/localTopicAnalysis';
import { useExploreLabels } from '@/explore/labels';
import { useVisit } from '@/explore/visit';
import { formatNumber, translate } from '@/i18n/translate';
import { useBackToChats } from '@/messaging/dialogs/useBackToChats';
import { IconButton } from '@/ui/controls/IconButton';
import { BackIcon, RefreshIcon, SlidersIcon, SourcesIcon, StopIcon } from '@/ui/icons';

interface FeedHeaderProps {
  /**
   * Called from the preferences button and from the analysis counter.
   */
  onPreferences: () => void;
  onSites: () => void;
  /**
   * Called while the feed is idle; while it is busy the same button stops the work.
   */
  onRefresh: () => void;
}

export function FeedHeader({ onPreferences, onSites, onRefresh }: FeedHeaderProps) {
  const { labels } = useExploreLabels();
  const { feed, userId } = useVisit();
  const { leave } = useBackToChats();
  // Picks one field, so new posts or a new phase do not by themselves draw the header again.
  const isBusy = useStore(feed, (state) => state.isBusy);
  const hasSites = useExploreConsent(({ value }) => value.referenceSites.length > 0);
  const analysis = useExploreAnalysisProgress();
  // The progress carries its own account, so a run that belongs to another one stays hidden. With
  // a total of 0 the counter reads 3/…, and with 40 it reads 3/40.
  const isAnalysing = analysis.status === 'running' && analysis.userId === userId;
  return (
    <header className="screen-bar feed-header">
      <IconButton size="lg" label={translate('Back to chats')} onClick={leave}>
        <BackIcon />
      </IconButton>
      <h1 className="screen-title">{labels.title}</h1>
      {isAnalysing && (
        <button type="button" className="feed-analysis" onClick={onPreferences}>
          <span>{translate('Analyzing topics')}</span>
          <span>
            {`${formatNumber(analysis.done)}/${analysis.total > 0 ? formatNumber(analysis.total) : '…'}`}
          </span>
        </button>
      )}
      <IconButton
        size="lg"
        label={labels.referenceSites}
        className={hasSites ? 'feed-dotted' : undefined}
        onClick={onSites}
      >
        <SourcesIcon />
      </IconButton>
      <IconButton size="lg" label={labels.preferences} onClick={onPreferences}>
        <SlidersIcon />
      </IconButton>
      <IconButton
        size="lg"
        label={isBusy ? translate('Stop') : labels.refresh}
        value={isBusy ? 'stop' : 'refresh'}
        onClick={isBusy ? feed.stopExploreResearch : onRefresh}
      >
        {isBusy ? <StopIcon /> : <RefreshIcon />}
      </IconButton>
      {isBusy && <span className="feed-strip" aria-hidden="true" />}
    </header>
  );
}
