import { memo, useMemo } from 'react';
import { LazyMarkdownReader, loadMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { splitIntoBlocks } from './answerBlocks';
import { linkSources } from './linkSources';
import { renderSource } from './SourceLink';

// The first answer would else begin as bare marks.
loadMarkdownReader().catch(() => undefined);

/** Pictures stay links: a message could have told the model to write one whose address carries private words. */
const Block = memo(({ content }: { content: string }) => (
  <LazyMarkdownReader
    document
    content={linkSources(content)}
    allowRemoteImages={false}
    renderLink={renderSource}
  />
));

export function AnswerText({ text }: { text: string }) {
  const blocks = useMemo(() => splitIntoBlocks(text), [text]);
  return (
    <div className="advisor-answer">
      {blocks.map((block, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an answer only grows at its end
        <Block key={place} content={block} />
      ))}
    </div>
  );
}
