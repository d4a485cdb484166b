/*
 * Draws one expression as a tile and tells a short press from a long one. A press on the tile
 * starts a timer; release, leaving or too much movement stops it, and if it runs out the preview
 * opens. The click that may follow a long press is then ignored for a while, so that looking at an
 * item does not send it as well.
 */
import { type PointerEvent, useCallback, useEffect, useRef } from 'react';
import type { ExpressionItem } from '@/expressions/catalogue/expressionItem';
import { ExpressionMedia } from '@/expressions/playback/ExpressionMedia';
import { translate } from '@/i18n/translate';
import { hapticLight } from '@/ui/haptics';
import { EyeIcon } from '@/ui/icons';
import './expressionChoice.css';

const LONG_PRESS_MS = 420;
/**
 * In CSS pixels, in a straight line from the start. A move of 6 across and 8 down is exactly 10
 * and still counts as holding; 7 and 8 is about 10.6 and ends the press.
 */
const MAX_MOVE = 10;
const IGNORE_CLICKS_MS = 700;

interface ExpressionChoiceProps {
  item: ExpressionItem;
  disabled: boolean;
  onSend: (item: ExpressionItem) => void;
  onPreview: (item: ExpressionItem) => void;
  compact?: boolean;
}

/** One tile: a press sends it, a long one shows it large. */
export function ExpressionChoice({
  item,
  disabled,
  onSend,
  onPreview,
  compact = false,
}: ExpressionChoiceProps) {
  // The press being timed, or null. Kept in a ref since no change of it needs a redraw.
  const press = useRef<{ id: number; x: number; y: number; timer: number } | null>(null);
  const ignoreUntil = useRef(0);

  const stop = useCallback(() => {
    if (press.current) clearTimeout(press.current.timer);
    press.current = null;
  }, []);
  // The callback never changes, so this cleanup runs on unmounting only. Without it a tile that
  // goes away in mid-press could still open a preview.
  useEffect(() => stop, [stop]);

  // Reached from the timer and from the context menu, whichever comes first. Stopping the timer
  // keeps the other from opening a second preview. Called at 1000 ms, it blocks clicks until 1700
  // ms.
  function preview() {
    stop();
    ignoreUntil.current = performance.now() + IGNORE_CLICKS_MS;
    hapticLight();
    onPreview(item);
  }

  // Leaves out other mouse buttons and further fingers, so a second touch does not restart the
  // timer.
  function start({ pointerId, clientX, clientY, button, isPrimary }: PointerEvent) {
    if (button !== 0 || !isPrimary) return;
    stop();
    const timer = window.setTimeout(preview, LONG_PRESS_MS);
    press.current = { id: pointerId, x: clientX, y: clientY, timer };
  }

  function follow({ pointerId, clientX, clientY }: PointerEvent) {
    if (!press.current) return;
    const { id, x, y } = press.current;
    if (pointerId !== id || Math.hypot(clientX - x, clientY - y) > MAX_MOVE) stop();
  }

  return (
    <div className="expression-choice" data-kind={item.kind} data-compact={compact || undefined}>
      <button
        type="button"
        className="expression-send"
        data-once
        disabled={disabled}
        title={item.name}
        aria-label={translate('Send {0}', [item.name])}
        onPointerDown={start}
        onPointerMove={follow}
        onPointerUp={stop}
        onPointerCancel={stop}
        onPointerLeave={stop}
        onContextMenu={(event) => {
          event.preventDefault();
          // The long press of a finger asks for the menu as well.
          if (!disabled && performance.now() >= ignoreUntil.current) preview();
        }}
        onClick={() => {
          // A click from the keyboard has no press before it and normally passes straight through.
          if (performance.now() < ignoreUntil.current) return;
          // A gift is not sent by a press on its tile; it opens the preview, from where it can be
          // sent.
          if (item.gift) onPreview(item);
          else onSend(item);
        }}
      >
        <ExpressionMedia
          className="expression-art"
          url={item.url}
          poster={item.poster}
          mimeType={item.mimeType}
          fileName={item.fileName}
          animated={item.animated}
        />
        {!compact && <b dir="auto">{item.name}</b>}
        {!compact && item.animated && (
          <span className="expression-badge" data-badge={item.gif ? 'GIF' : '✦'} />
        )}
      </button>
      {!compact && (
        <button
          type="button"
          className="expression-look"
          disabled={disabled}
          aria-label={translate('Preview {0}', [item.name])}
          onClick={() => onPreview(item)}
        >
          <EyeIcon size={16} />
        </button>
      )}
    </div>
  );
}
