import { describeError, isApiError } from '@/api/errors';
import type { TogetherItem } from '@/contract/together';
import { translate } from '@/i18n/translate';
import { LazyMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { useTogetherOpened } from './sealing/openedItem';
import { TogetherError } from './sealing/togetherError';

function whyClosed(error: unknown): string {
  const isLocked = error instanceof TogetherError && error.code === 'TOGETHER_LOCKED';
  if (isLocked) return translate(error.message);
  return isApiError(error) ? describeError(error) : translate('This message cannot be shown');
}

/** What only the two people can read. */
export function TogetherOpenedContent({ item }: { item: TogetherItem }) {
  const { data, error } = useTogetherOpened(item);
  if (data === undefined) {
    return (
      <p className="text-muted">
        {error === null ? translate('Opening encrypted content…') : whyClosed(error)}
      </p>
    );
  }
  return (
    <article className="together-words">
      <h3 dir="auto">{isolateNumbers(data.title)}</h3>
      <LazyMarkdownReader content={data.text} allowRemoteImages={false} />
    </article>
  );
}
