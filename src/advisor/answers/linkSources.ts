const address = String.raw`/chat/(?:boards/[\w-]+|\d+(?:\?message=\d+)?)`;
const ownPath = new RegExp(`^${address}$`);
/** As the context names them, and as models like to repeat them. */
const named = new RegExp(
  String.raw`\[(?:source|منبع): (${address})\](?!\()|(?<![\w(/.\x60])(${address})(?!\?m|[\w/)-])`,
  'g',
);

/** Makes links of the sources that an answer only names. */
export const linkSources = (answer: string): string =>
  answer.replace(named, (_, marked?: string, bare?: string) => `[↗](${marked ?? bare})`);

const signs = String.raw` ?\[↗\]\(${address}\)`;
const signRow = new RegExp(`${signs}(?:[,،;]?${signs})*`, 'g');
const namedLink = new RegExp(String.raw`\[([^[\]\n]*)\]\(${address}\)`, 'g');

/** The words of an answer alone, for places where nobody can look up its sources. */
export const withoutSources = (answer: string): string =>
  linkSources(answer).replace(signRow, '').replace(namedLink, '$1');

/** Where a source stands in the app; null for addresses elsewhere. */
export function sourcePath(link: string): string | null {
  const path = link.startsWith(location.origin) ? link.slice(location.origin.length) : link;
  return ownPath.test(path) ? path : null;
}
