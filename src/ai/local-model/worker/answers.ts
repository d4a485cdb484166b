/*
 * Reads the model's raw text into the answer for a feature. Reasoning and code fences are
 * stripped, the outermost object is parsed, and the fields of that feature are picked from it.
 * Output that cannot be parsed counts as an empty object, so nothing here throws over it.
 * Suggestions, topics and categories are filtered here, whereas actions and modules go on
 * unchecked for the client to normalize.
 */
import type { FeatureAnswer, FeatureRequest } from '@/ai/local-model/workerMessages';
import type { CategorySuggestion } from '@/contract/ai';
import { isRecord } from '@/lib/isRecord';

const MAX_CATEGORIES = 6;
const LABEL = '\u{1f3f7}\ufe0f';

/** What the model answers, without its reasoning and the fences around its JSON. */
export function stripThinking(output: string): string {
  // The order matters: closed blocks go first, then a block that was never closed along with all
  // that follows it, and last any stray tag. Were the second step first, it would also remove an
  // answer after a closed block.
  return output
    .replace(/<think>[\s\S]*?<\/think>/gi, '')
    .replace(/<think>[\s\S]*$/i, '')
    .replace(/<\/?think>/gi, '')
    .replace(/```(?:json)?/gi, '')
    .trim();
}

/** The object between the first and the last brace: some models write a sentence around it. */
function parseObject(output: string): Record<string, unknown> {
  const text = stripThinking(output);
  try {
    // Without braces both searches give -1, the slice is empty and `JSON.parse` throws, which ends
    // in the empty object.
    const value: unknown = JSON.parse(text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1));
    return isRecord(value) ? value : {};
  } catch {
    return {};
  }
}

/**
 * Spreading splits the text by code points, so the cut never leaves half of a surrogate pair.
 */
const firstCharacters = (value: unknown, count: number): string =>
  typeof value === 'string' ? [...value.trim()].slice(0, count).join('') : '';

export function parseCategories(output: string, knownIds: readonly number[]): CategorySuggestion[] {
  const { categories } = parseObject(output);
  const free = new Set<unknown>(knownIds);
  const found: CategorySuggestion[] = [];
  for (const entry of Array.isArray(categories) ? categories : []) {
    if (found.length === MAX_CATEGORIES) break;
    if (!isRecord(entry) || !Array.isArray(entry.messageIds)) continue;
    const name = firstCharacters(entry.name, 80);
    // Skipped before any id is claimed, so a nameless category takes no messages from a later one.
    if (name === '') continue;
    // A message stands in the first category that names it, and there once.
    const messageIds = entry.messageIds.filter((id): id is number => free.delete(id));
    if (messageIds.length === 0) continue;
    // Runs of white space shrink to one space before the cut, so they do not use up the 220
    // characters.
    const summary = typeof entry.summary === 'string' ? entry.summary.replace(/\s+/g, ' ') : '';
    found.push({
      emoji: firstCharacters(entry.emoji, 4) || LABEL,
      name,
      summary: firstCharacters(summary, 220),
      messageIds: messageIds.sort((a, b) => a - b),
    });
  }
  return found;
}

const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((each) => typeof each === 'string' && each.trim()) : [];

export function readAnswer(request: FeatureRequest, output: string): FeatureAnswer {
  switch (request.feature) {
    case 'suggest':
      return { suggestions: textsOf(parseObject(output).suggestions) };
    case 'action':
      return { action: parseObject(output) };
    case 'summary':
      return { summaryModule: parseObject(output).summary_module };
    case 'ambient':
      return { ambientModule: parseObject(output).ambient_module };
    case 'categories': {
      const ids = request.messages.map(({ id }) => id);
      return { categories: parseCategories(output, ids) };
    }
    case 'explore-topics':
      return { topics: textsOf(parseObject(output).topics) };
    default:
      return {};
  }
}
