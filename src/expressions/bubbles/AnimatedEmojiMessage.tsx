/*
 * Shows a message of emoji as one button whose press replays all of its pieces together. The text
 * is split into emoji, and each is drawn as moving art if the catalogue has some, else as a native
 * character. A counter handed to the art stands for the replays.
 */
import { type MouseEvent, useState } from 'react';
import { findAnimatedEmoji } from '@/expressions/catalogue/builtInExpressions';
import { ExpressionMedia } from '@/expressions/playback/ExpressionMedia';
import { translate, useLanguage } from '@/i18n/translate';
import { splitEmoji } from '@/lib/emoji';
import { NativeEmoji } from '@/ui/controls/NativeEmoji';
import './bubbles.css';

interface AnimatedEmojiMessageProps {
  text: string;
  /** What `countJumboEmoji` says of the text. */
  count: number;
  onCelebrate?: (() => void) | undefined;
}

/**
 * One emoji is large, two or three are medium, more are small.
 */
const sizeOf = (count: number) => (count === 1 ? 'large' : count <= 3 ? 'medium' : 'small');

/** A message of nothing but a few emoji: large, and moving where there is art for them. */
export function AnimatedEmojiMessage({ text, count, onCelebrate }: AnimatedEmojiMessageProps) {
  // Called for the new render when the language changes; translate below takes no language itself.
  useLanguage();
  const [replay, setReplay] = useState(0);
  // The same emoji may stand there twice.
  const pieces = splitEmoji(text.trim()).map((emoji, place) => ({
    emoji,
    key: `${place} ${emoji}`,
  }));

  function play(event: MouseEvent) {
    // Keeps the press from also counting as a click on the row around the message.
    event.stopPropagation();
    setReplay((times) => times + 1);
    onCelebrate?.();
  }

  return (
    <button
      type="button"
      className="jumbo-emoji"
      data-size={sizeOf(count)}
      aria-label={translate('Replay emoji animation')}
      onClick={play}
    >
      {pieces.map(({ emoji, key }) => {
        const art = findAnimatedEmoji(emoji);
        return (
          <span key={key} className="jumbo-emoji-piece">
            {art ? (
              <ExpressionMedia {...art} label={emoji} replay={replay} />
            ) : (
              <NativeEmoji char={emoji} />
            )}
          </span>
        );
      })}
    </button>
  );
}
