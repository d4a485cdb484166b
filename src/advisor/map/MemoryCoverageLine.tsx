import type { MemoryCoverage } from '@/advisor/memory/graph/memoryGraph';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { text } from '@/i18n/text';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';

const gaps = [
  ['omitted', text('{0} older messages were omitted to keep the map responsive.')],
  ['truncated', text('{0} histories extend beyond this recent window.')],
  ['partial', text('{0} sources were partial or unavailable.')],
  ['voiceTruncated', text('{0} voice sources show excerpts; open their messages for full text.')],
] as const;

/** What the map was made of, and what it lacks. */
export function MemoryCoverageLine({ coverage }: { coverage: MemoryCoverage }) {
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const missing = gaps.filter(([field]) => coverage[field] > 0);
  if (isSimple && missing.length === 0) return null;
  const sentences = [
    translate('Indexed {0} readable messages in the selected scope.', [
      formatNumber(coverage.messages),
    ]),
    ...missing.map(([field, sentence]) => translate(sentence, [formatNumber(coverage[field])])),
  ];
  return <p>{sentences.join(' ')}</p>;
}
