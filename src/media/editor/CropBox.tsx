/*
 * Lets somebody draw, move and resize the crop with a pointer, or shift its handles with the arrow
 * keys. It holds no crop of its own: each change goes to `onChange`, and the new rectangle comes
 * back as `crop`. A pointer drag runs through `begin`, `move` and `end`, which share the `drag`
 * ref, while `nudge` does its work in one call. All places are fractions of the frame, from 0 to
 * 1.
 */
import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { type CropHandle, cropHandles, resizeCropRect, SHORTEST_SIDE } from './cropGeometry';
import type { CropRect, FramePoint } from './mediaEdits';

const handleNames = {
  nw: text('top left'),
  n: text('top'),
  ne: text('top right'),
  e: text('right'),
  se: text('bottom right'),
  s: text('bottom'),
  sw: text('bottom left'),
  w: text('left'),
} as const satisfies Record<(typeof cropHandles)[number], string>;

/**
 * Fractions of the frame, so one press moves a side by 1%, or by 5% with Shift.
 */
const NUDGE = 0.01;
const LARGE_NUDGE = 0.05;

interface CropBoxProps {
  /** Of the frame as it is shown. */
  crop: CropRect;
  /** Width to height, in fractions of the frame. */
  ratio: number | null;
  /** Before the first change of each drag, and of each press of a key. */
  onStart: () => void;
  onChange: (crop: CropRect) => void;
}

interface Drag {
  handle: CropHandle | 'new';
  from: FramePoint;
  crop: CropRect;
}

/**
 * A captured pointer can leave the frame during a drag; its place then stops at the edge.
 */
const inFrame = (value: number) => Math.max(0, Math.min(1, value));

/** Null while it is too small to be meant. */
function rectBetween(a: FramePoint, b: FramePoint, ratio: number | null): CropRect | null {
  let [w, h] = [Math.abs(a.x - b.x), Math.abs(a.y - b.y)];
  if (Math.min(w, h) < SHORTEST_SIDE) return null;
  if (ratio) {
    // Keeps the shape by shrinking the side that is too long: 0.6 by 0.3 at a ratio of 1 becomes
    // 0.3 by 0.3. This can make a side too short, hence the second check.
    w = Math.min(w, h * ratio);
    h = w / ratio;
    if (Math.min(w, h) < SHORTEST_SIDE) return null;
  }
  return { x: Math.min(a.x, b.x), y: Math.min(a.y, b.y), w, h };
}

/** The rectangle that is kept, over the whole frame. It lies on a picture, so its sides are left and right. */
export function CropBox({ crop, ratio, onStart, onChange }: CropBoxProps) {
  useLanguage();
  const box = useRef<HTMLDivElement>(null);
  // A ref, because starting or ending a drag changes nothing that is drawn.
  const drag = useRef<Drag | null>(null);

  function placeOf({ clientX, clientY }: PointerEvent): FramePoint {
    const frame = box.current?.getBoundingClientRect() ?? new DOMRect();
    return {
      x: inFrame((clientX - frame.left) / frame.width),
      y: inFrame((clientY - frame.top) / frame.height),
    };
  }

  function begin(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0 || !event.isPrimary) return;
    // The handles lie inside the selection, which is marked `move` itself, so the nearest mark
    // wins. A press outside the selection finds none and begins a new rectangle.
    const pressed = (event.target as HTMLElement).closest<HTMLElement>('[data-handle]');
    const handle = (pressed?.dataset.handle ?? 'new') as Drag['handle'];
    drag.current = { handle, from: placeOf(event), crop };
    event.currentTarget.setPointerCapture(event.pointerId);
    onStart();
  }

  function move(event: PointerEvent) {
    if (drag.current === null) return;
    const { handle, from, crop: before } = drag.current;
    const to = placeOf(event);
    // Both ways measure from where the drag began, and a resize starts from the crop of that
    // moment. Steps therefore do not add up, and a side that was held at a limit follows the
    // pointer again when it returns.
    const next =
      handle === 'new'
        ? rectBetween(from, to, ratio)
        : resizeCropRect(before, handle, to.x - from.x, to.y - from.y, ratio);
    // A new rectangle that is still too small leaves the present crop as it is.
    if (next) onChange(next);
  }

  function nudge(event: KeyboardEvent, handle: CropHandle) {
    const step = event.shiftKey ? LARGE_NUDGE : NUDGE;
    const [dx, dy] =
      { ArrowLeft: [-step, 0], ArrowRight: [step, 0], ArrowUp: [0, -step], ArrowDown: [0, step] }[
        event.key
      ] ?? [];
    // Other keys, such as Tab, keep their usual effect.
    if (dx === undefined || dy === undefined) return;
    // Arrow keys would otherwise scroll the page.
    event.preventDefault();
    onStart();
    onChange(resizeCropRect(crop, handle, dx, dy, ratio));
  }

  const end = () => {
    drag.current = null;
  };
  const place = {
    left: `${crop.x * 100}%`,
    top: `${crop.y * 100}%`,
    width: `${crop.w * 100}%`,
    height: `${crop.h * 100}%`,
  };
  return (
    <div
      ref={box}
      className="crop-box"
      onPointerDown={begin}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={end}
    >
      <div className="crop-shade">
        <div style={place} />
      </div>
      <div className="crop-selection" data-handle="move" style={place}>
        {cropHandles.map((handle) => (
          <button
            key={handle}
            type="button"
            data-handle={handle}
            className="crop-handle"
            aria-label={translate('Crop handle {0}', [translate(handleNames[handle])])}
            onKeyDown={(event) => nudge(event, handle)}
          />
        ))}
      </div>
    </div>
  );
}
