/*
 * Shows one answer with its citations, and below it how many messages it drew on. The raw answer
 * carries marks such as [m7]; they are checked against the ids of the evidence, numbered, and
 * turned into links that the Markdown reader reports back by message id. The list of source
 * buttons uses the same order, so a number in the text and a number in the list mean the same
 * message. Copying takes the raw answer and removes the marks instead.
 */
import { useMemo } from 'react';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { MarkdownReader } from '@/tools/markdown/MarkdownReader';
import { useCopyText } from '@/tools/markdown/useCopyText';
import { Button } from '@/ui/controls/Button';
import { BoardsIcon, CopyIcon } from '@/ui/icons';
import { findSources, linkSources, withoutSources } from './citations';
import type { ConversationEvidence } from './conversationEvidence';

interface AssistantAnswerProps {
  /** With the marks of its sources. */
  answer: string;
  /**
   * While this is null the set of known ids is empty, so no mark becomes a link and no source is
   * listed.
   */
  evidence: ConversationEvidence | null;
  isBusy: boolean;
  /**
   * Called both by a link within the text and by a button in the list of sources.
   */
  onSource: (messageId: number) => void;
  /** Makes cards of the answer. */
  onPlan: (() => void) | undefined;
}

export function AssistantAnswer(props: AssistantAnswerProps) {
  const { answer, evidence, isBusy, onSource, onPlan } = props;
  const language = useLanguage();
  const { isCopied, copy } = useCopyText('Copied', 'Could not copy');
  // Kept between renders, because a new set each time would make the sources and the linked text
  // be worked out again.
  const evidenceIds = useMemo(() => new Set(evidence?.messages.map(({ id }) => id)), [evidence]);
  // An answer with [m7], [m3] and again [m7] gives [7, 3] when both are in the evidence: message 7
  // is source 1 and message 3 is source 2.
  const sources = useMemo(() => findSources(answer, evidenceIds), [answer, evidenceIds]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the numbers are those of the language
  const linked = useMemo(() => linkSources(answer, sources), [answer, sources, language]);
  return (
    <section className="ask-answer" aria-label={translate('Osmire answer')} aria-busy={isBusy}>
      <header>
        <h3>{translate('Osmire AI')}</h3>
        {!isBusy && (
          <button
            type="button"
            className="ask-copy"
            aria-label={translate('Copy answer')}
            onClick={() => copy(withoutSources(answer))}
          >
            <CopyIcon size={15} />
            {isCopied ? translate('Copied') : translate('Copy')}
          </button>
        )}
      </header>
      <MarkdownReader
        document
        content={linked}
        onSourceClick={onSource}
        // A quoted message may hold links of its own.
        sourceIds={evidenceIds}
        allowRemoteImages={false}
      />
      {sources.length > 0 && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
        <div role="group" className="ask-sources" aria-label={translate('Source messages')}>
          <b>{translate('Sources')}</b>
          <div>
            {sources.map((id, place) => (
              <button key={id} type="button" className="ask-source" onClick={() => onSource(id)}>
                {formatNumber(place + 1)} · {translate('Message #{0}', [id])}
              </button>
            ))}
          </div>
        </div>
      )}
      {onPlan && (
        <Button variant="subtle" size="lg" fullWidth leftIcon={<BoardsIcon />} onClick={onPlan}>
          {translate('Review and add tasks to a board')}
        </Button>
      )}
    </section>
  );
}

/** How much of the conversation an answer rests on. */
export function MessagesUsed({ evidence }: { evidence: ConversationEvidence }) {
  const { messages, scannedCount, unreadableCount, truncatedCount, moreAvailable } = evidence;
  // A part whose condition fails is false and is filtered out before joining. With 40 scanned, 12
  // shared, one unreadable and nothing else, two sentences remain.
  const parts = [
    translate('Scanned {0} messages; shared {1} excerpts.', [scannedCount, messages.length]),
    unreadableCount > 0 && translate('{0} could not be decrypted.', [unreadableCount]),
    truncatedCount > 0 &&
      translate(
        plural(
          truncatedCount,
          '{0} long message was shortened.',
          '{0} long messages were shortened.',
        ),
        [truncatedCount],
      ),
    moreAvailable && translate('Older history remains.'),
  ];
  return <p>{parts.filter(Boolean).join(' ')}</p>;
}
