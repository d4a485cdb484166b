/*
 * Shows the title of the map, the button that syncs it, its state, and its problems. It keeps
 * nothing itself: `graph` and `status` come from the caller, and clicks go back through two
 * callbacks. The line about saving and the counts wait for a graph, while problems are shown with
 * or without one. Easy mode leaves out the lines above and below the title.
 */
import type { MemoryGraph } from '@/advisor/memory/graph/memoryGraph';
import { isSelectionProblem } from '@/advisor/memory/sources/selectionProblems';
import type { MemoryMapStatus } from '@/advisor/memory/useMemoryMap';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { formatClockTime } from '@/i18n/dates';
import { formatNumber, plural, translate, translateIfString, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { Button } from '@/ui/controls/Button';
import { RefreshIcon } from '@/ui/icons';

/**
 * Syncing takes the place of the words about saving, but the time of the last save stays beside
 * it, since it depends on `savedAt` alone.
 */
function LiveLine({ syncing, savedAt }: Pick<MemoryMapStatus, 'syncing' | 'savedAt'>) {
  // Null means that nothing has been saved yet; the time is then left out too.
  const saved =
    savedAt === null
      ? 'Live · securing this map on your device…'
      : 'Live · saved encrypted on this device';
  return (
    <p className="memory-live">
      <i />
      <span>{translate(syncing ? 'Syncing new messages…' : saved)}</span>
      {savedAt !== null && (
        <time dateTime={new Date(savedAt).toISOString()}>{formatClockTime(savedAt)}</time>
      )}
    </p>
  );
}

function Counts({ graph }: { graph: MemoryGraph }) {
  const { readable, sources, boards, voiceResults } = graph.coverage;
  // Pairs of a figure and its words, such as “3/5” and “conversations read”. The first three stay
  // even at zero; boards and voice results become `false` there and are filtered out. The words
  // also serve as React keys, so no two pairs may share them.
  const counts = [
    [formatNumber(graph.nodes.length), plural(graph.nodes.length, 'memory', 'memories')],
    [formatNumber(graph.edges.length), plural(graph.edges.length, 'connection', 'connections')],
    [`${formatNumber(readable)}/${formatNumber(sources)}`, 'conversations read'],
    boards > 0 && [formatNumber(boards), plural(boards, 'board', 'boards')],
    voiceResults > 0 && [
      formatNumber(voiceResults),
      plural(voiceResults, 'voice result', 'voice results'),
    ],
  ].filter((count): count is [string, string] => count !== false);
  return (
    <p className="memory-counts">
      {counts.map(([count, what]) => (
        <span key={what}>
          <b>{count}</b> {translate(what)}
        </span>
      ))}
    </p>
  );
}

interface MapHeadProps {
  titleId: string;
  graph: MemoryGraph | null;
  status: MemoryMapStatus;
  onRefresh: () => void;
  /**
   * Offered only beside a problem that `isSelectionProblem` recognises.
   */
  onChooseSource: () => void;
}

export function MapHead(props: MapHeadProps) {
  const { titleId, graph, status, onRefresh, onChooseSource } = props;
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  // An empty string means no problem. Both can be set at once, and each then gets an alert of its
  // own.
  const { building, syncing, error, saveError } = status;
  // Building and syncing both disable the button and turn its icon, so no further sync can be
  // started from here until both have ended.
  const isBusy = building || syncing;
  return (
    <>
      <header className="memory-head">
        <div className="memory-title">
          {!isSimple && <p className="memory-eyebrow">OSMIRE MEMORY GRAPH</p>}
          <h2 id={titleId}>{translate('Brain Mind Map')}</h2>
          {!isSimple && <p>{translate('A living view of decisions, tasks, people and ideas.')}</p>}
        </div>
        <Button
          variant="secondary"
          className="memory-sync"
          aria-label={translate('Sync latest memories')}
          disabled={isBusy}
          leftIcon={<RefreshIcon className={classNames(isBusy && 'animate-spin')} />}
          onClick={onRefresh}
        >
          <span>{translate('Sync latest')}</span>
        </Button>
        {graph !== null && (
          <div className="memory-state">
            <LiveLine {...status} />
            <Counts graph={graph} />
          </div>
        )}
      </header>
      {[error, saveError]
        .filter((problem) => problem !== '')
        .map((problem) => (
          <div key={problem} role="alert" className="memory-alert">
            <p>{translateIfString(problem)}</p>
            {isSelectionProblem(problem) && (
              <Button variant="secondary" size="sm" onClick={onChooseSource}>
                {translate('Choose conversation context')}
              </Button>
            )}
          </div>
        ))}
    </>
  );
}
