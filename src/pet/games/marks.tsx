/*
 * Holds the small pictures of the games as SVG. Mark gives the 48 by 48 box that the shapes are
 * drawn for, and the shapes take their colours from gradients by id. MarkColours puts those
 * gradients on the page, so it has to be rendered along with the marks. The cards, flowers, petals
 * and lobby tiles are built from the same few shapes.
 */
import type { ReactNode } from 'react';
import { text } from '@/i18n/text';
import type { GameId } from './gameCatalogue';

/** The colours of the loft. Every mark refers to them, so they stand once on the page. */
export function MarkColours() {
  // Name, light end and deep end of each gradient. The names must cover MarkColour, since paint
  // builds its reference from them.
  const colours = [
    ['gold', '#fff0b8', '#f2a94e'],
    ['violet', '#d9d2ff', '#7d6bea'],
    ['rose', '#ffc9cf', '#ee6f8f'],
    ['sky', '#c9e6ff', '#5c8ff0'],
  ] as const;
  // The svg has no size and is out of the flow, so it takes no room.
  return (
    <svg width="0" height="0" className="absolute" aria-hidden="true">
      <defs>
        {colours.map(([name, light, deep]) => (
          <linearGradient key={name} id={`pet-${name}`} x1=".2" y1="0" x2=".8" y2="1">
            <stop offset="0" stopColor={light} />
            <stop offset="1" stopColor={deep} />
          </linearGradient>
        ))}
      </defs>
    </svg>
  );
}

type MarkColour = 'gold' | 'violet' | 'rose' | 'sky';
/**
 * 'gold' gives url(#pet-gold), the id set in MarkColours. A gradient is fitted to the shape it
 * fills, so large and small shapes both run from light to deep.
 */
const paint = (colour: MarkColour) => `url(#pet-${colour})`;

/**
 * The stroke in the same paint rounds the points and adds 2.5 units around the outline, still
 * within the 48.
 */
const star = (
  <path
    d="M24 5L29.5 17.400L43 18.800L32.9 27.900L35.8 41.200L24 34.400L12.2 41.200L15.1 27.900L5 18.800L18.5 17.400Z"
    fill={paint('gold')}
    stroke={paint('gold')}
    strokeWidth="5"
    strokeLinejoin="round"
  />
);
/**
 * Drawn at radius 1 around the origin and then scaled by 20, stroke included: .12 becomes 2.4
 * units.
 */
const moon = (
  <path
    transform="translate(23 24) rotate(-24) scale(20)"
    d="M.35-.94A1 1 0 1 0 .35.94 .78.78 0 1 1 .35-.94Z"
    fill={paint('violet')}
    stroke={paint('violet')}
    strokeWidth=".12"
    strokeLinejoin="round"
  />
);
const heart = (
  <path
    d="M24 42C10 32 5 25 5 17.500C5 11 10 6.5 15.5 6.500C19 6.5 22.3 8.5 24 11.800C25.7 8.5 29 6.5 32.5 6.500C38 6.5 43 11 43 17.500C43 25 38 32 24 42Z"
    fill={paint('rose')}
  />
);
/**
 * Also drawn at unit size: the tips reach 21 units from the middle, and the stroke of .14 comes
 * out at 2.94.
 */
const spark = (
  <path
    transform="translate(24 24) scale(21)"
    d="M0-1C.12-.2.2-.12 1 0 .2.12.12.2 0 1-.12.2-.2.12-1 0-.2-.12-.12-.2 0-1Z"
    fill={paint('sky')}
    stroke={paint('sky')}
    strokeWidth=".14"
    strokeLinejoin="round"
  />
);

export const faces = { star, moon, heart, spark };
export type Face = keyof typeof faces;

/**
 * The Record type demands a name for each face, so a new one in faces does not compile without it.
 */
export const faceNames: Record<Face, string> = {
  star: text('star'),
  moon: text('moon'),
  heart: text('heart'),
  spark: text('spark'),
};

/**
 * Hidden from screen readers, so the button around it has to carry the words.
 */
export function Mark({ children }: { children: ReactNode }) {
  return (
    <svg className="game-mark" viewBox="0 0 48 48" aria-hidden="true">
      {children}
    </svg>
  );
}

/**
 * The path begins at the middle of the box, which is also the point it turns around, so petals
 * with different turns meet at their base.
 */
export function Petal({ colour, turn = 0 }: { colour: MarkColour; turn?: number }) {
  return (
    <path
      transform={`rotate(${turn} 24 24)`}
      d="M24 24C14 18 15 5 24 3 33 5 34 18 24 24Z"
      fill={paint(colour)}
    />
  );
}

/**
 * Its rim lies at 29, below the base of the petals at 24, so they stand above it.
 */
export function Bowl({ colour }: { colour: MarkColour }) {
  return <path d="M7 29H41C40 39 33 44 24 44S8 39 7 29Z" fill={paint(colour)} />;
}

export function Orb({ colour }: { colour: MarkColour }) {
  return <circle cx="24" cy="24" r="20" fill={paint(colour)} />;
}

/** Five petals around a golden heart, on a leaf. */
export function Moonflower() {
  // Five petals at steps of 360 / 5 = 72 degrees. The heart comes last, to cover the point where
  // they meet.
  return (
    <>
      {[0, 72, 144, 216, 288].map((turn) => (
        <Petal key={turn} colour="violet" turn={turn} />
      ))}
      <circle cx="24" cy="24" r="6.5" fill={paint('gold')} />
    </>
  );
}

/**
 * One picture for each GameId, which the type enforces. Later shapes lie on top of earlier ones,
 * so in pairs the moon covers part of the star.
 */
export const gameMarks: Record<GameId, ReactNode> = {
  pairs: (
    <>
      <g transform="translate(-1 3) scale(.78) rotate(-8 24 24)">{star}</g>
      <g transform="translate(17 14) scale(.62)">{moon}</g>
    </>
  ),
  glow: (
    <g fill={paint('gold')}>
      <circle cx="16" cy="17" r="8.5" />
      <circle cx="34" cy="13" r="5" opacity=".75" />
      <circle cx="31" cy="33" r="10" />
      <circle cx="12" cy="36" r="4.5" opacity=".6" />
    </g>
  ),
  echo: (
    <>
      <circle cx="14" cy="14" r="9" fill={paint('gold')} />
      <circle cx="34" cy="14" r="9" fill={paint('violet')} />
      <circle cx="14" cy="34" r="9" fill={paint('rose')} />
      <circle cx="34" cy="34" r="9" fill={paint('sky')} />
    </>
  ),
  orbit: (
    <>
      <path
        d="M24 7L9 20L39 22L14 41L37 40"
        fill="none"
        stroke={paint('violet')}
        strokeWidth="2.5"
        strokeLinejoin="round"
      />
      <g fill={paint('gold')}>
        <circle cx="24" cy="7" r="5" />
        <circle cx="9" cy="20" r="4.5" />
        <circle cx="39" cy="22" r="4.5" />
        <circle cx="14" cy="41" r="4.5" />
        <circle cx="37" cy="40" r="4.5" />
      </g>
    </>
  ),
  peek: <Moonflower />,
  bloom: (
    <>
      <Petal colour="rose" turn={-42} />
      <Petal colour="gold" />
      <Petal colour="violet" turn={42} />
      <Bowl colour="sky" />
    </>
  ),
};
