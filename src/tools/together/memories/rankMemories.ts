import { foldText } from '@/lib/searchText';
import type { OpenedContent } from './memoryContent';

const stopWords = new Set(
  'اون که بود کجا چی the was where what we did that is it our about به از رو را گفتیم قبلا'.split(
    ' ',
  ),
);

/** The memories that answer a question, the best first. A question without words lets all of them through. */
export function rankMemoriesByQuestion<Row extends OpenedContent>(
  rows: readonly Row[],
  question: string,
): readonly Row[] {
  if (question.trim() === '') return rows;
  const words = foldText(question)
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word.length > 1 && !stopWords.has(word));
  return rows
    .map((row) => {
      const content = foldText(`${row.title} ${row.text}`);
      return { row, score: words.filter((word) => content.includes(word)).length };
    })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({ row }) => row);
}
