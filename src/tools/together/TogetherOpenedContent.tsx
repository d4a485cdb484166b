/*
 * Shows the opened title and text of an item, or a line that tells why they are not there.
 */
import type { TogetherItem } from '@/contract/together';
import { translate } from '@/i18n/translate';
import { LazyMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { useTogetherOpened } from './sealing/openedItem';

/** What only the two people can read. */
export function TogetherOpenedContent({ item }: { item: TogetherItem }) {
  const { data, isError } = useTogetherOpened(item);
  // Words that are present win over an error; `isError` only chooses the line shown in their
  // absence.
  if (data === undefined) {
    return (
      <p className="text-muted">
        {isError
          ? translate('Unlock your encryption identity to read this.')
          : translate('Opening encrypted content…')}
      </p>
    );
  }
  // Remote images stay off, since loading one would tell its host that the text was opened.
  return (
    <article className="together-words">
      <h3 dir="auto">{isolateNumbers(data.title)}</h3>
      <LazyMarkdownReader content={data.text} allowRemoteImages={false} />
    </article>
  );
}
