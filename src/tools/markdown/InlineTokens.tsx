/*
 * Turns the inline tokens of a parsed text into React nodes. `InlineTokens` gives each token to
 * `InlineToken`, which calls back into it for nested marks, passing on whether mentions become
 * buttons. A link can end as a message button, as something the caller's `renderLink` draws, or as
 * an external link whose address has gone through `safeUrl`. Pictures fall back to such a link
 * when they may not load or fail to.
 */
import type { Token, Tokens } from 'marked';
import { type ReactNode, useId, useState } from 'react';
import { translate } from '@/i18n/translate';
import { MeasuredPicture } from '@/ui/controls/MeasuredPicture';
import { ExternalLinkIcon } from '@/ui/icons';
import { bareAddress } from './bareAddress';
import { ExternalLink } from './ExternalLink';
import { hiddenSite } from './hiddenSite';
import { linkifyMentions } from './linkify';
import type { ReadToken } from './parseMarkdown';
import { useReaderSettings } from './readerSettings';
import { Spoiler } from './Spoiler';
import { safeUrl } from './safeUrl';

/**
 * Matches whole addresses with a number from 1 on and no leading zero: 42 fits, while 042 and 0 do
 * not.
 */
const MESSAGE_LINK = /^#osmire-message-([1-9]\d*)$/;

/** As people see them: "&#46;" is a point by then. */
function wordsOf(tokens: readonly Token[]): string {
  return tokens
    .map((token) => {
      // Nested tokens come first, as the `text` of a parent may still hold its marks. A token with
      // neither, such as a line break, counts as a space, so the words on both sides stay apart.
      if ('tokens' in token && token.tokens) return wordsOf(token.tokens);
      return 'text' in token ? token.text : ' ';
    })
    .join('');
}

/**
 * Adds the real site in brackets when `hiddenSite` returns one, and the icon in either case.
 */
function LinkEnd({ words, href }: { words: string; href: string }) {
  const site = hiddenSite(words, href);
  return (
    <>
      {site !== null && <bdi> ({site})</bdi>}
      <span className="text-link-icon">
        <ExternalLinkIcon size={12} />
      </span>
    </>
  );
}

interface LinkProps {
  address: string;
  words: string;
  children: ReactNode;
}

function Link({ address, words, children }: LinkProps) {
  const { onSourceClick, sourceIds, renderLink } = useReaderSettings();
  const id = useId();
  // Without `onSourceClick` this stays undefined, and the address goes on as an ordinary link.
  const messageId = onSourceClick && MESSAGE_LINK.exec(address)?.[1];
  if (messageId) {
    // Compared with `false` because a missing `sourceIds` gives undefined: then no number is ruled
    // out. A number that is not in a given set leaves just its words.
    if (sourceIds?.has(Number(messageId)) === false) return children;
    return (
      <button
        type="button"
        id={id}
        className="markdown-source"
        aria-label={translate('Message #{0}', [Number(messageId)])}
        // The name begins with what is seen, by which people call it.
        aria-labelledby={`${id}-shown ${id}`}
        onClick={(event) => {
          event.stopPropagation();
          onSourceClick(Number(messageId));
        }}
      >
        <span id={`${id}-shown`}>{children}</span>
      </button>
    );
  }
  // The caller's renderer gets the address as written, before `safeUrl` has looked at it.
  const own = renderLink?.(address, words);
  if (own) return own;
  const href = safeUrl(address);
  return (
    <ExternalLink href={href}>
      {children}
      {href && <LinkEnd words={words} href={href} />}
    </ExternalLink>
  );
}

function LinkToken({ raw, text, href, tokens }: Tokens.Link) {
  // Only an address that stands by itself is its own words.
  if (raw !== text || href.startsWith('mailto:')) {
    return (
      <Link address={href} words={wordsOf(tokens)}>
        <InlineTokens tokens={tokens} mentions={false} />
      </Link>
    );
  }
  const bare = bareAddress(text);
  return (
    <>
      <Link address={bare.href} words={bare.address}>
        {bare.address}
      </Link>
      {text.slice(bare.address.length)}
    </>
  );
}

/**
 * When pictures are allowed, an address that `safeUrl` refuses shows nothing, and one that fails
 * to load becomes a link. When they are not allowed the link is shown at once, without `href` if
 * the address was refused.
 */
function Image({ address, text }: { address: string; text: string }) {
  const { allowRemoteImages } = useReaderSettings();
  const source = safeUrl(address, true);
  const [hasFailed, setFailed] = useState(false);
  if (allowRemoteImages && !source) return null;
  if (allowRemoteImages && !hasFailed) {
    return (
      <MeasuredPicture
        src={source}
        alt={text || translate('Image')}
        loading="lazy"
        referrerPolicy="no-referrer"
        onError={() => setFailed(true)}
      />
    );
  }
  return (
    <ExternalLink href={source} reachesRow>
      {text || translate('Open image')}
      {source && <LinkEnd words={text} href={source} />}
    </ExternalLink>
  );
}

function InlineToken({ token, mentions }: { token: ReadToken; mentions: boolean }): ReactNode {
  const children = 'tokens' in token && token.tokens && (
    <InlineTokens tokens={token.tokens} mentions={mentions} />
  );
  switch (token.type) {
    case 'br':
      return <br />;
    case 'spoiler':
      return <Spoiler>{children}</Spoiler>;
    case 'highlight':
      return <mark>{children}</mark>;
    case 'strong':
      return <strong>{children}</strong>;
    case 'em':
      return <em>{children}</em>;
    case 'del':
      return <del>{children}</del>;
    case 'codespan':
      return <code dir="ltr">{token.text}</code>;
    case 'link':
      return <LinkToken {...token} />;
    case 'image':
      return <Image address={token.href} text={token.text} />;
    case 'text':
      // A text token can have tokens of its own; these are drawn in its place, and mentions are
      // then found further down.
      return children || (mentions ? linkifyMentions(token.text) : token.text);
    default:
      return children || ('text' in token ? token.text : null);
  }
}

export function InlineTokens({
  tokens,
  mentions = true,
}: {
  tokens: readonly Token[];
  mentions?: boolean;
}) {
  return tokens.map((token, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text have no other name
    <InlineToken key={index} token={token as ReadToken} mentions={mentions} />
  ));
}
