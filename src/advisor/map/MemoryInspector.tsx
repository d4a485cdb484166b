/*
 * Shows the card beside the map: an invitation while nothing is chosen, otherwise the details of
 * one memory. The details are derived from the graph, namely the memories joined to it by edges
 * and the sources that may be quoted. Pressing a related memory hands it to onFocus, and a
 * question goes out through onAsk together with the memory's id. Each source can lead to its
 * conversation or board by the router.
 */
import { type CSSProperties, useMemo } from 'react';
import { useNavigate } from 'react-router';
import { addressOf } from '@/advisor/memory/graph/evidenceAddress';
import type {
  EvidenceOrigin,
  MemoryEvidence,
  MemoryGraph,
  MemoryNode,
} from '@/advisor/memory/graph/memoryGraph';
import { nodeEvidence } from '@/advisor/memory/graph/nodeEvidence';
import { kindTraits } from '@/advisor/memory/graph/nodeKinds';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { formatDate } from '@/i18n/dates';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { ForwardArrowIcon, MeshIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { kindIcons } from './kindIcons';
import { MemoryList } from './MemoryList';
import { mainQuestion, relatedQuestion } from './questions';
import { linkedTo } from './shownMemories';

const MOST_RELATED = 8;
const MOST_SOURCES = 8;

/**
 * Messages are left out because they are headed by the name of their dialog. The type demands a
 * caption for every other origin, so a new one without it does not compile.
 */
const captions: Readonly<Record<Exclude<EvidenceOrigin, 'message'>, string>> = {
  saved: text('Saved message'),
  note: text('Personal memory'),
  reminder: text('Reminder'),
  board: text('Board'),
  board_card: text('Board task'),
  board_comment: text('Board comment'),
  board_activity: text('Board activity'),
  minutes: text('Meeting minutes'),
  transcript: text('Transcript'),
};

function SourceItem({ source }: { source: MemoryEvidence }) {
  const navigate = useNavigate();
  const { origin, dialog, createdAt, boardId } = source;
  const address = addressOf(source);
  // A missing date or one that cannot be parsed is left out, so formatDate gets only what
  // Date.parse understands.
  const isDated = createdAt !== null && !Number.isNaN(Date.parse(createdAt));
  // A source without an address is still quoted, only without the button. The button speaks of a
  // board as soon as there is a boardId, whatever the origin.
  return (
    <li className="memory-quote">
      <header>
        <b dir="auto">{origin === 'message' ? dialog : translate(captions[origin])}</b>
        {isDated && <time dateTime={createdAt}>{formatDate(createdAt)}</time>}
      </header>
      <p dir="auto">{isolateNumbers(source.text)}</p>
      {address !== null && (
        <button type="button" onClick={() => void navigate(address)}>
          {translate(boardId === undefined ? 'Open conversation' : 'Open board')}
          <ForwardArrowIcon size={15} />
        </button>
      )}
    </li>
  );
}

interface MemoryInspectorProps {
  graph: MemoryGraph;
  selected: MemoryNode | null;
  /**
   * Both lists of permissions limit the quotes only. Related memories are taken from the whole
   * graph.
   */
  permittedIds: readonly number[];
  permittedBoardIds: readonly string[];
  labelOf: (node: MemoryNode) => string;
  onFocus: (node: MemoryNode) => void;
  /** Missing as long as nobody answers. */
  onAsk?: (question: string, focusNodeId?: string) => void;
}

/** What the chosen memory is made of, and where that stands. */
export function MemoryInspector({ selected, ...rest }: MemoryInspectorProps) {
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  // The key gives each memory its own details, so choosing another one replaces the elements
  // instead of reusing them. A focused button inside is removed with them.
  return (
    <aside className="memory-card">
      {selected === null ? (
        <div className="memory-nothing">
          <MeshIcon size={26} />
          <b>{translate('Follow a thought')}</b>
          {!isSimple && (
            <p>
              {translate(
                'Choose a node to see its sources, related conversations, and questions to ask Osmire.',
              )}
            </p>
          )}
        </div>
      ) : (
        <MemoryDetails key={selected.id} {...rest} node={selected} />
      )}
    </aside>
  );
}

type MemoryDetailsProps = Omit<MemoryInspectorProps, 'selected'> & { node: MemoryNode };

function MemoryDetails(props: MemoryDetailsProps) {
  const { graph, node, permittedIds, permittedBoardIds, labelOf, onFocus, onAsk } = props;
  const { id, kind } = node;
  // Going through the nodes rather than the edges keeps the order of the graph and lists a memory
  // once, even if several edges lead to it. Of twelve joined memories the first eight remain.
  const related = useMemo(() => {
    const joined = linkedTo(id, graph.edges);
    return graph.nodes.filter((other) => joined.has(other.id)).slice(0, MOST_RELATED);
  }, [graph, id]);
  // The permissions are dependencies too, so withdrawing one takes its quotes away while the card
  // is open. A memory whose conversation is not permitted can end up with no sources, and the card
  // then says so in place of the list.
  const sources = useMemo(
    () => nodeEvidence(graph, id, permittedIds, MOST_SOURCES, permittedBoardIds),
    [graph, id, permittedIds, permittedBoardIds],
  );
  const label = labelOf(node);
  const Icon = kindIcons[kind];
  // The first question depends on the kind and gets the primary button. The second is the same for
  // every memory.
  const questions = [mainQuestion(kind), relatedQuestion];
  // The sums count what is listed, after the limits: with twelve joined memories the line says 8.
  // A question is translated with the label filled in before it is asked, so the advisor gets it
  // in the language on screen.
  return (
    <>
      <p className="memory-kind" style={{ '--k': kindTraits[kind].color } as CSSProperties}>
        <Icon size={17} />
        {translate(kindTraits[kind].name)}
      </p>
      <h3>
        <bdi>{label}</bdi>
      </h3>
      <p className="memory-sums">
        {formatNumber(related.length)} {translate('related memories')} ·{' '}
        {formatNumber(sources.length)} {translate('sources')}
      </p>
      {onAsk && (
        <div className="memory-asks">
          {questions.map(({ caption, question }, index) => (
            <Button
              key={caption}
              fullWidth
              variant={index === 0 ? 'primary' : 'secondary'}
              onClick={() => onAsk(translate(question, [label]), id)}
            >
              {translate(caption)}
            </Button>
          ))}
        </div>
      )}
      <h4>{translate('Source context')}</h4>
      {sources.length === 0 ? (
        <p className="memory-sums">{translate('Select a linked node for its source context.')}</p>
      ) : (
        <ul>
          {sources.map((source) => (
            <SourceItem key={source.id} source={source} />
          ))}
        </ul>
      )}
      {related.length > 0 && (
        <>
          <h4>{translate('Connected memories')}</h4>
          <MemoryList memories={related} labelOf={labelOf} onFocus={onFocus} />
        </>
      )}
    </>
  );
}
