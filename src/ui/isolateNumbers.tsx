import type { ReactNode } from 'react';
import { splitNumberRuns } from '@/lib/numberRuns';

/** What somebody has written, as plain words, with its cards, phone numbers and sums in the order of their digits. */
export function isolateNumbers(text: string, keyPrefix = ''): ReactNode[] {
  return splitNumberRuns(text).map((part, place) =>
    place % 2 === 0 ? (
      part
    ) : (
      // Not `bdi`: groups of Arabic digits run from right to left wherever their order is not forced.
      // biome-ignore lint/suspicious/noArrayIndexKey: a part has nothing else to be known by
      <bdo key={`${keyPrefix}n${place}`} dir="ltr">
        {part}
      </bdo>
    ),
  );
}
