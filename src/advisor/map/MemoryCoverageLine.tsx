/*
 * Puts one paragraph together from the figures of the coverage: how many messages were indexed,
 * then a sentence for each gap that is not zero.
 */
import type { MemoryCoverage } from '@/advisor/memory/graph/memoryGraph';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { text } from '@/i18n/text';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';

/**
 * Each row holds a field of the coverage, then its sentence for one and for many. `as const` keeps
 * the field names literal, so that `coverage[field]` is typed.
 */
const gaps = [
  [
    'omitted',
    '{0} older message was omitted to keep the map responsive.',
    text('{0} older messages were omitted to keep the map responsive.'),
  ],
  [
    'truncated',
    '{0} history extends beyond this recent window.',
    text('{0} histories extend beyond this recent window.'),
  ],
  [
    'partial',
    '{0} source was partial or unavailable.',
    text('{0} sources were partial or unavailable.'),
  ],
  [
    'voiceTruncated',
    '{0} voice source shows an excerpt; open its message for full text.',
    text('{0} voice sources show excerpts; open their messages for full text.'),
  ],
] as const;

/** What the map was made of, and what it lacks. */
export function MemoryCoverageLine({ coverage }: { coverage: MemoryCoverage }) {
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const missing = gaps.filter(([field]) => coverage[field] > 0);
  // Easy mode stays silent only when nothing is missing; a gap brings back the whole paragraph,
  // the number of messages included.
  if (isSimple && missing.length === 0) return null;
  const sentences = [
    translate(
      plural(
        coverage.messages,
        'Indexed {0} readable message in the selected scope.',
        'Indexed {0} readable messages in the selected scope.',
      ),
      [formatNumber(coverage.messages)],
    ),
    ...missing.map(([field, one, many]) =>
      translate(plural(coverage[field], one, many), [formatNumber(coverage[field])]),
    ),
  ];
  return <p>{sentences.join(' ')}</p>;
}
