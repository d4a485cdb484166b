import {
  Marked,
  type MarkedToken,
  type Token,
  Tokenizer,
  type TokenizerExtension,
  type Tokens,
} from 'marked';

/** Deeper text stays as it was typed. Without a limit, 5,000 characters could hold the page for seconds. */
const DEEPEST_NESTING = 32;
/** Hundreds of marks that nothing closes stay text from there on: nobody writes so. */
const MOST_IN_VAIN = 500_000;
/** From its first backslash on. */
const SHRUG = '\\_(ツ)_/¯';

interface MarkerToken {
  type: 'spoiler' | 'highlight';
  raw: string;
  text: string;
  tokens: Token[];
}

export type ReadToken = MarkedToken | MarkerToken;

/** "2*3*4" and "*720*1#" are a sum and a code to dial. */
const areStarsBetweenDigits = (source: string, marked: string): boolean =>
  /^\*\p{Nd}/u.test(marked) && /^[\p{Nd}#]/u.test(source.slice(marked.length, marked.length + 1));

/** Whether a mark may begin here, so that the whole text is searched for its end. `first_file_name` has none. */
const mayOpen = (source: string, previous = ''): boolean =>
  /^[*~]\S/.test(source) || (/^_\S/.test(source) && !/[\p{L}\p{N}]$/u.test(previous));

class CarefulTokenizer extends Tokenizer {
  private blockDepth = 0;
  private inlineDepth = 0;
  /** Letters that were searched for the end of marks without one, and for which text. */
  private readInVain = 0;
  private reader: unknown;

  private nestBlock<T>(read: () => T): T | undefined {
    if (this.blockDepth >= DEEPEST_NESTING) return undefined;
    this.blockDepth += 1;
    try {
      return read();
    } finally {
      this.blockDepth -= 1;
    }
  }

  private nestInline<T>(source: string, previous: string | undefined, read: () => T) {
    if (this.reader !== this.lexer) {
      this.reader = this.lexer;
      this.readInVain = 0;
    }
    if (this.inlineDepth >= DEEPEST_NESTING || this.readInVain > MOST_IN_VAIN) return undefined;
    this.inlineDepth += 1;
    try {
      const token = read();
      if (token === undefined && mayOpen(source, previous)) this.readInVain += source.length;
      return token;
    } finally {
      this.inlineDepth -= 1;
    }
  }

  override blockquote(source: string): Tokens.Blockquote | undefined {
    return this.nestBlock(() => super.blockquote(source));
  }

  override list(source: string): Tokens.List | undefined {
    return this.nestBlock(() => super.list(source));
  }

  override emStrong(source: string, masked: string, previous?: string) {
    const token = this.nestInline(source, previous, () => super.emStrong(source, masked, previous));
    return token && areStarsBetweenDigits(source, token.raw) ? undefined : token;
  }

  override del(source: string, masked: string, previous?: string) {
    return this.nestInline(source, previous, () => super.del(source, masked, previous));
  }

  /** Else the shrug would lose an arm. */
  override escape(source: string): Tokens.Escape | undefined {
    return source.startsWith(SHRUG)
      ? { type: 'escape', raw: SHRUG, text: SHRUG }
      : super.escape(source);
  }

  /** Words right after the marks would name the language of an empty block. */
  override fences(source: string): Tokens.Code | undefined {
    const token = super.fences(source);
    return token?.text || !token?.lang ? token : undefined;
  }

  /** A definition shows nothing, so only an address makes one: "[Mina]: yes" are words of somebody. */
  override def(source: string): Tokens.Def | undefined {
    const token = super.def(source);
    return token && /^(?:https?:\/\/|mailto:|#)/i.test(token.href) ? token : undefined;
  }

  /** Cells that a line leaves out are filled in: below a wide head, short lines would have a million of them. */
  override table(source: string): Tokens.Table | undefined {
    const columns = source.slice(0, source.indexOf('\n')).split('|').length;
    if (columns > 4) {
      const [table = ''] = source.split(/\n[ \t]*\n/, 1);
      if (columns * table.split('\n').length > 2 * table.length) return undefined;
    }
    return super.table(source);
  }
}

/** How far each piece of a text looks ahead. To its end, a long text would be read thousands of times. */
const VIEW = 1000;

/** Where the next marker may begin, or else a word from which to look again. */
function findMarker(source: string, marker: string): number | undefined {
  const view = source.slice(0, VIEW);
  const place = view.indexOf(marker);
  const next = place < 0 && source.length > VIEW ? view.lastIndexOf(' ') : place;
  return next < 0 ? undefined : next;
}

function pairedMarker(name: MarkerToken['type'], marker: string): TokenizerExtension {
  return {
    name,
    level: 'inline',
    start: (source) => findMarker(source, marker),
    tokenizer(source) {
      if (!source.startsWith(marker)) return;
      const end = source.indexOf(marker, marker.length);
      if (end <= marker.length) return;
      const text = source.slice(marker.length, end);
      return {
        type: name,
        raw: source.slice(0, end + marker.length),
        text,
        tokens: this.lexer.inlineTokens(text),
      };
    },
  };
}

const chatParser = new Marked({ gfm: true, breaks: true })
  .setOptions({ tokenizer: new CarefulTokenizer() })
  .use({ extensions: [pairedMarker('spoiler', '||'), pairedMarker('highlight', '==')] });

const documentParser = new Marked({ gfm: true, breaks: false }).setOptions({
  tokenizer: new CarefulTokenizer(),
});

/** A message that is only a definition, or marks without words, would be an empty bubble. */
function showsNothing(token: Token): boolean {
  const { type, tokens, items } = token as Tokens.Generic;
  if (type === 'list') return items.every(showsNothing);
  if (type === 'blockquote' || type === 'list_item') return (tokens ?? []).every(showsNothing);
  return type === 'def' || type === 'space';
}

/** Null when there is nothing but the plain text to show. */
export function parseMarkdown(content: string, isDocument: boolean): ReadToken[] | null {
  try {
    const tokens = (isDocument ? documentParser : chatParser).lexer(content) as ReadToken[];
    return tokens.every(showsNothing) ? null : tokens;
  } catch {
    return null;
  }
}
