import './tabs.css';
import { useEditorState } from '@/bots/editor/state/useBotEditor';
import { statusWord } from '@/bots/editor/statusWords';
import { formatNumber, translate } from '@/i18n/translate';

interface TraceProps {
  entries: readonly { nodeId: string; status: string; durationMs?: number }[];
}

/** The steps that ran, by the names that they have now. */
export function Trace({ entries }: TraceProps) {
  const nodes = useEditorState(({ draft }) => draft.definition.nodes);
  return (
    <ol className="trace">
      {entries.map(({ nodeId, status, durationMs }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a step may run twice, and the list only grows
        <li key={place}>
          <bdi>{translate(nodes.find(({ id }) => id === nodeId)?.title ?? nodeId)}</bdi>
          <small>
            {statusWord(status)}
            {durationMs !== undefined && (
              <>
                {' · '}
                <bdi>{formatNumber(durationMs)} ms</bdi>
              </>
            )}
          </small>
        </li>
      ))}
    </ol>
  );
}
