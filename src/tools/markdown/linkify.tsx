import './inline.css';
import type { ReactNode } from 'react';
import { openMention } from '@/messaging/dialogs/openMention';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { bareAddress } from './bareAddress';
import { ExternalLink } from './ExternalLink';
import { hiddenSite } from './hiddenSite';

const MENTION = /(?<=^|[\s(])@([A-Za-z0-9_]{2,32})/g;
const LINK = /\b(?:https?:\/\/|www\.)[^\s<>"']*/gi;

/** Puts `show(match)` in the place of every match; `between` shows the rest. */
function replaceMatches(
  text: string,
  pattern: RegExp,
  show: (match: RegExpExecArray) => { length: number; piece: ReactNode } | null,
  between: (part: string, place: number) => ReactNode[],
): ReactNode[] {
  const pieces: ReactNode[] = [];
  let done = 0;
  for (const match of text.matchAll(pattern)) {
    const shown = show(match);
    // `done` stays where it was, so a refused match goes out as text with the next gap.
    if (!shown) continue;
    if (match.index > done) pieces.push(...between(text.slice(done, match.index), done));
    pieces.push(shown.piece);
    done = match.index + shown.length;
  }
  if (done < text.length) pieces.push(...between(text.slice(done), done));
  return pieces;
}

/** Plain text with its @handles as buttons. `keyPrefix` keeps the pieces of several texts apart. */
export function linkifyMentions(text: string, keyPrefix = ''): ReactNode[] {
  if (!text.includes('@')) return isolateNumbers(text, keyPrefix);
  return replaceMatches(
    text,
    MENTION,
    ({ 0: mention, 1: handle, index }) => ({
      length: mention.length,
      piece: (
        <button
          key={`${keyPrefix}m${index}`}
          type="button"
          dir="ltr"
          className="text-mention"
          onClick={(event) => {
            event.stopPropagation();
            openMention(handle ?? '');
          }}
        >
          {mention}
        </button>
      ),
    }),
    (part, place) => isolateNumbers(part, `${keyPrefix}${place}`),
  );
}

/** Plain text with its web addresses as links and its @handles as buttons. */
export function linkifyText(text: string): ReactNode {
  if (!text) return text;
  if (!text.includes('http') && !text.includes('www.')) return linkifyMentions(text);
  // Match indexes restart in each gap, so the gap's offset goes into the keys: a handle at 4 in
  // the gap from 20 gets "20-m4".
  return replaceMatches(
    text,
    LINK,
    ({ 0: candidate, index }) => {
      const { address, href } = bareAddress(candidate);
      if (!URL.canParse(href)) return null;
      const site = hiddenSite(address, href);
      return {
        length: address.length,
        piece: (
          <ExternalLink key={`l${index}`} dir="ltr" href={href}>
            {address}
            {site !== null && ` (${site})`}
          </ExternalLink>
        ),
      };
    },
    (part, place) => linkifyMentions(part, `${place}-`),
  );
}
