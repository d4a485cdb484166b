/*
 * Shows a running analysis: how far it has come, the topics found so far, and the buttons to leave
 * it or stop it. It keeps no state of its own. Progress is handed in, going on in the background
 * is left to the parent, and stopping calls `cancelLocalTopicAnalysis` directly.
 */
import { topicName, useExploreLabels } from '@/explore/labels';
import { formatNumber, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { type AnalysisProgress, cancelLocalTopicAnalysis } from './localTopicAnalysis';

interface AnalysisStatusProps {
  progress: AnalysisProgress;
  onContinueInBackground: () => void;
}

/** What is being found, while it is. */
export function AnalysisStatus({ progress, onContinueInBackground }: AnalysisStatusProps) {
  const { labels } = useExploreLabels();
  const { done, total, topics } = progress;
  // False while the total is 0, and `filter(Boolean)` below then drops it together with the
  // separator. `done` is capped, so 12 of 10 reads 10/10.
  const count = total > 0 && `${formatNumber(Math.min(done, total))}/${formatNumber(total)}`;
  return (
    <>
      <section>
        <h3>
          <span role="status">{translate('Live scanning local topics…')}</span>
        </h3>
        <p className="py-2 text-muted text-sm tabular-nums">
          {[translate('Reading older messages'), count].filter(Boolean).join(' · ')}
        </p>
        {topics.length > 0 ? (
          <ul className="interest-list">
            {topics.map((topic) => (
              <li key={topic} className="interest">
                {topicName(topic, labels)}
              </li>
            ))}
          </ul>
        ) : (
          <p className="text-muted">{translate('No results')}</p>
        )}
      </section>
      <div className="interest-choices">
        <Button variant="secondary" onClick={onContinueInBackground}>
          {translate('Continue in background')}
        </Button>
        <Button variant="ghost" onClick={cancelLocalTopicAnalysis}>
          {translate('Stop analysis')}
        </Button>
      </div>
    </>
  );
}
