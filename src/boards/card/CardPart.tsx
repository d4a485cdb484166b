/*
 * Frames one titled section of the card dialog, with room beside the heading for a count or
 * buttons.
 */
import type { ReactNode } from 'react';

interface CardPartProps {
  title: string;
  /** Beside the title. */
  aside?: ReactNode;
  children: ReactNode;
}

export const CardPart = ({ title, aside, children }: CardPartProps) => (
  <section className="card-part">
    <header>
      <h3>{title}</h3>
      {aside}
    </header>
    {children}
  </section>
);
