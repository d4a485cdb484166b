/*
 * Draws an author's initial as decoration hidden from screen readers, handing its colour to the
 * styles as `--mark`.
 */
import type { CSSProperties } from 'react';
import type { AuthorMark } from './authorMark';

export function AuthorBadge({ mark }: { mark: AuthorMark }) {
  return (
    <span
      className="story-mark"
      style={{ '--mark': mark.color } as CSSProperties}
      aria-hidden="true"
    >
      {mark.initial}
    </span>
  );
}
