/*
 * Works out the name, initial and colour that stand for a story's source. The first publisher, or
 * the persona name if that is missing or empty, is localized for Persian readers; the final name
 * is then hashed to a colour.
 */
import type { ExplorePost } from '@/contract/explore';
import { localizePublisherName, unnamedPublisher } from './publisherNames';

/**
 * The hash modulo the length picks the entry: "A" gives 65 % 8 = 1, the second colour. Adding or
 * moving entries recolours existing names.
 */
const palette = [
  '#1D9BF0',
  '#00BA7C',
  '#F91880',
  '#FF7A00',
  '#7856FF',
  '#00A3A3',
  '#E0245E',
  '#794BC4',
] as const;

export interface AuthorMark {
  name: string;
  initial: string;
  color: string;
}

export const withoutAt = (name: string) => name.replace(/^@/, '').trim();

/** Who a story comes from: its first source, which has the same colour wherever it is named. */
export function storyAuthorBadge(
  { sources, persona_name }: Pick<ExplorePost, 'sources' | 'persona_name'>,
  isPersian: boolean,
): AuthorMark {
  const known = withoutAt(sources[0]?.publisher || persona_name);
  const name = isPersian ? localizePublisherName(known || unnamedPublisher) : known || 'Osmire';
  const letters = [...name];
  const hash = letters.reduce((sum, letter) => (sum * 33 + letter.charCodeAt(0)) % 2 ** 32, 0);
  return {
    name,
    initial: letters[0] ?? '',
    color: palette[hash % palette.length] as string,
  };
}
