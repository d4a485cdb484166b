/*
 * Draws one expression of a conversation and lets a press replay it. A single counter of presses
 * drives everything: it restarts the art and the sparks, opens a gift on the first press, and
 * switches on a replaying mark that a timer takes away. Until the address of the art is there, the
 * button is left out, while the overlay can already be seen.
 */
import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import { type ExpressionKind, isExpressionKind } from '@/contract/expressions';
import { localizedArtName } from '@/expressions/catalogue/builtInExpressions';
import { expressionDisplaySizes } from '@/expressions/catalogue/expressionItem';
import { ExpressionMedia } from '@/expressions/playback/ExpressionMedia';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import './bubbles.css';
import { GiftBox } from './GiftBox';

/**
 * How long the replaying mark stays on the element after the last press.
 */
const REPLAY_MS = 1100;
/**
 * Angles in degrees, eight sparks evenly spread over the circle. They serve as React keys too, so
 * they must differ.
 */
const sparks = [0, 45, 90, 135, 180, 225, 270, 315];

/**
 * Used as the label of an expression that has no name.
 */
const labels: Readonly<Record<ExpressionKind, string>> = {
  sticker: text('Sticker'),
  gift: text('Gift'),
  gif: text('GIF'),
  customEmoji: text('Custom emoji'),
};

interface ExpressionMessageProps {
  /** Absent until the art has come. */
  url?: string | undefined;
  kind: ExpressionKind;
  /** The emoji of a built-in expression, or the name of one's own. */
  name?: string | undefined;
  animated?: boolean | undefined;
  mimeType?: string | undefined;
  fileName?: string | undefined;
  /** Stands over the art, as the progress of an upload does. */
  overlay?: ReactNode;
  onError?: (() => void) | undefined;
}

/** A sticker, GIF card, custom emoji or gift in a conversation. */
export function ExpressionMessage({
  url,
  kind: givenKind,
  name,
  animated = false,
  mimeType,
  fileName,
  overlay,
  onError,
}: ExpressionMessageProps) {
  const language = useLanguage();
  const [replay, setReplay] = useState(0);
  const [isReplaying, setReplaying] = useState(false);
  // The sender says what it is, and may be ahead of this version.
  const kind = isExpressionKind(givenKind) ? givenKind : 'sticker';
  const isGift = kind === 'gift';
  // Opening is not stored anywhere: a gift is closed again whenever the component is mounted anew.
  const isOpened = replay > 0;
  const isClosedGift = isGift && !isOpened;
  // An emoji with built-in art gets its name in the reader's language, and any other name is shown
  // as it was given.
  const label = name ? localizedArtName(name, language) : translate(labels[kind]);

  useEffect(() => {
    // Zero means that nobody has pressed yet, so nothing is marked on first sight.
    if (replay === 0) return;
    setReplaying(true);
    const timer = setTimeout(() => setReplaying(false), REPLAY_MS);
    // Each press drops the timer of the one before. Presses at 0 and 800 ms keep the mark until
    // 1900 ms, not 1100.
    return () => clearTimeout(timer);
  }, [replay]);

  return (
    <div
      className="expression-message"
      data-kind={kind}
      data-opened={isOpened || undefined}
      data-replaying={isReplaying || undefined}
      style={{ '--expression-size': `${expressionDisplaySizes[kind]}px` } as CSSProperties}
    >
      {isGift && (
        // A new key lets the sparks fly again, also while they still do.
        <span className="gift-aura" key={replay} aria-hidden="true">
          {sparks.map((angle) => (
            <span key={angle} style={{ rotate: `${angle}deg` }}>
              ✦
            </span>
          ))}
        </span>
      )}
      {url !== undefined && (
        <button
          type="button"
          title={label}
          aria-label={translate(isClosedGift ? 'Open gift: {0}' : '{0} — tap to replay', [label])}
          aria-expanded={isGift ? isOpened : undefined}
          onClick={() => setReplay((times) => times + 1)}
        >
          {isClosedGift ? (
            <>
              <GiftBox />
              <span className="gift-invitation">{translate('Open gift')}</span>
            </>
          ) : (
            <ExpressionMedia
              className="message-art"
              url={url}
              animated={animated}
              mimeType={mimeType}
              fileName={fileName}
              replay={replay}
              label={label}
              onError={onError}
            />
          )}
          {kind === 'gif' && <span className="gif-badge">GIF</span>}
        </button>
      )}
      {overlay}
    </div>
  );
}
