/*
 * Draws short decorative effects over the page with plain DOM elements and the Web Animations API.
 * Each burst asks for a full-window layer, fills it with animated pieces and forgets it; a timer
 * set when the layer is made removes it with all its pieces. With motion off there is no layer,
 * and the burst ends before it creates anything.
 */
import { isMotionOff } from './perfStore';

const LAYER_STYLE: Partial<CSSStyleDeclaration> = {
  position: 'fixed',
  inset: '0',
  overflow: 'hidden',
  pointerEvents: 'none',
  zIndex: '9999',
};

const CONFETTI_COLORS = ['#8b5cf6', '#ec4899', '#facc15', '#22c55e', '#38bdf8', '#f97316'];

const upTo = (limit: number) => Math.random() * limit;

/**
 * The lifetime in ms must outlast the longest animation inside, delay included, or pieces vanish
 * in mid-flight.
 */
function addLayer(lifetime: number): HTMLElement | null {
  if (isMotionOff()) return null;
  const layer = document.createElement('div');
  layer.ariaHidden = 'true';
  Object.assign(layer.style, LAYER_STYLE);
  document.body.append(layer);
  setTimeout(() => layer.remove(), lifetime);
  return layer;
}

function addPiece(layer: HTMLElement, style: Partial<CSSStyleDeclaration>): HTMLElement {
  const piece = document.createElement('span');
  Object.assign(piece.style, { position: 'absolute', ...style });
  layer.append(piece);
  return piece;
}

/** Throws copies of an emoji out of a point of the window. */
export function emojiBurst(x: number, y: number, emoji: string): void {
  // The slowest piece takes 650 + 250 = 900 ms, so 1100 leaves a margin.
  const layer = addLayer(1100);
  if (layer === null) return;
  for (let i = 0; i < 10; i += 1) {
    const piece = addPiece(layer, {
      left: `${x}px`,
      top: `${y}px`,
      fontSize: `${14 + upTo(12)}px`,
    });
    piece.textContent = emoji;
    // Ten even steps around the circle, each shifted by up to 0.6 rad, just under the step of
    // about 0.63, so the pieces spread to all sides without looking regular.
    const angle = (i / 10) * 2 * Math.PI + upTo(0.6);
    const distance = 50 + upTo(60);
    const dx = Math.cos(angle) * distance;
    // The peak lies 30 px higher, and the last frame takes that back as a fall: with angle 0 and
    // distance 50 a piece passes (50, -30) and ends at (65, -9).
    const dy = Math.sin(angle) * distance - 30;
    const at = (right: number, down: number, scale: number) =>
      `translate(-50%, -50%) translate(${right}px, ${down}px) scale(${scale})`;
    piece.animate(
      [
        { transform: at(0, 0, 0.4), opacity: 1 },
        { transform: at(dx, dy, 1.1), opacity: 1, offset: 0.6 },
        { transform: at(1.3 * dx, 1.3 * dy + 30, 0.6), opacity: 0 },
      ],
      { duration: 650 + upTo(250), easing: 'cubic-bezier(0.16, 1, 0.3, 1)', fill: 'forwards' },
    );
  }
}

/** Lets confetti fall over the whole window. */
export function confettiBurst(): void {
  // The longest fall is 500 ms of delay and 3100 ms of motion, 3600 together.
  const layer = addLayer(3900);
  if (layer === null) return;
  const count = Math.min(90, Math.floor(innerWidth / 12));
  for (let i = 0; i < count; i += 1) {
    const piece = addPiece(layer, {
      left: `${upTo(100)}%`,
      top: '-3vh',
      width: `${6 + upTo(6)}px`,
      height: `${8 + upTo(8)}px`,
      borderRadius: '2px',
      backgroundColor: CONFETTI_COLORS[i % CONFETTI_COLORS.length],
    });
    const drift = upTo(220) - 110;
    const fall = innerHeight * (0.9 + upTo(0.3));
    const turn = 360 + upTo(720);
    piece.animate(
      [
        { transform: 'none', opacity: 1 },
        { transform: `translate(${drift}px, ${fall}px) rotate(${turn}deg)`, opacity: 0.9 },
      ],
      {
        duration: 1700 + upTo(1400),
        delay: upTo(500),
        easing: 'cubic-bezier(0.25, 0.4, 0.45, 1)',
        fill: 'forwards',
      },
    );
  }
}
