/*
 * Shows a short row of emoji to react with, and a button beside it that asks for more. The emoji
 * scroll sideways inside a fieldset, while the surrounding element listens for keys, so the arrows
 * reach the last button too. Scrolling and resizing both lead to the same function, which writes
 * two attributes on the fieldset for the styles to read. A press only calls back to the parent,
 * which also says which emoji is marked as chosen.
 */
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { translate } from '@/i18n/translate';
import { NativeEmoji } from '@/ui/controls/NativeEmoji';
import { EmojiPlusIcon } from '@/ui/icons';

const TRAY_SIZE = 8;
const LINE = 24;

interface ReactionTrayProps {
  reactions: readonly string[];
  myReaction: string | null;
  /** The message has been deleted meanwhile. */
  isOver: boolean;
  onReact: (emoji: string) => void;
  onMore: () => void;
}

const isRightToLeft = () => document.documentElement.dir === 'rtl';

/** A wheel turns only up and down; the tray goes sideways. */
function scrollSideways(event: WheelEvent): void {
  const tray = event.currentTarget as HTMLElement;
  const { deltaX, deltaY, deltaMode, ctrlKey } = event;
  // A pinch on a touchpad arrives as a wheel event with ctrlKey set and stays a zoom. A gesture
  // that is already mostly sideways needs no help from here.
  if (ctrlKey || Math.abs(deltaX) >= Math.abs(deltaY)) return;
  // With nothing to scroll, the event keeps its default and the page behind can move.
  if (tray.scrollWidth <= tray.clientWidth) return;
  event.preventDefault();
  // The index is the unit of the event: 0 for pixels, 1 for lines, 2 for pages. Three lines become
  // 3 * 24 = 72 pixels.
  const step = [1, LINE, tray.clientWidth][deltaMode] ?? 1;
  tray.scrollLeft += deltaY * step * (isRightToLeft() ? -1 : 1);
}

/** An end that has nothing behind it does not fade. */
function markEnds(tray: HTMLElement): void {
  // From right to left, scrollLeft starts at 0 and goes negative, so only its size tells how far
  // the tray has moved.
  const offset = Math.abs(tray.scrollLeft);
  // Offsets can be fractions of a pixel, hence the tolerance of 2 at both ends.
  tray.toggleAttribute('data-at-start', offset < 2);
  tray.toggleAttribute('data-at-end', offset + tray.clientWidth >= tray.scrollWidth - 2);
}

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const buttons = [...event.currentTarget.querySelectorAll('button')];
  const here = buttons.indexOf(document.activeElement as HTMLButtonElement);
  const toRight = isRightToLeft() ? -1 : 1;
  // From right to left the arrows swap: on button 2, ArrowLeft gives 2 - (-1) = 3.
  const steps: Record<string, number> = {
    ArrowLeft: here - toRight,
    ArrowRight: here + toRight,
    Home: 0,
    End: buttons.length - 1,
  };
  const step = steps[event.key];
  if (step === undefined) return;
  event.preventDefault();
  // Past either end the focus stays on the outermost button instead of wrapping round.
  const next = buttons[Math.max(0, Math.min(step, buttons.length - 1))];
  next?.focus({ preventScroll: true });
  next?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}

export function ReactionTray(props: ReactionTrayProps) {
  const { reactions, myReaction, isOver, onReact, onMore } = props;
  const tray = useRef<HTMLFieldSetElement>(null);

  useLayoutEffect(() => {
    const element = tray.current;
    if (element === null) return;
    // An observer also reports once when it starts to observe, which sets the marks before anybody
    // has scrolled.
    const sizes = new ResizeObserver(() => markEnds(element));
    sizes.observe(element);
    // React's own wheel events cannot keep the page from scrolling.
    element.addEventListener('wheel', scrollSideways, { passive: false });
    return () => {
      sizes.disconnect();
      element.removeEventListener('wheel', scrollSideways);
    };
  }, []);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys move between the buttons inside
    <div className="reaction-tray" inert={isOver} onKeyDown={moveFocus}>
      <fieldset
        ref={tray}
        aria-label={translate('Reactions')}
        onScroll={(event) => markEnds(event.currentTarget)}
      >
        {[...new Set(reactions)].slice(0, TRAY_SIZE).map((emoji) => (
          <button
            key={emoji}
            type="button"
            aria-label={translate('React with {0}', [emoji])}
            aria-pressed={emoji === myReaction}
            onClick={() => onReact(emoji)}
          >
            <NativeEmoji char={emoji} />
          </button>
        ))}
      </fieldset>
      <button
        type="button"
        className="reaction-more"
        aria-label={translate('More emoji')}
        title={translate('More emoji')}
        onClick={onMore}
      >
        <EmojiPlusIcon size={22} />
      </button>
    </div>
  );
}
