/*
 * Draws the top of a panel: eyebrow, heading and close button, with the children as a line of
 * detail below.
 */
import './petGames.css';
import { type ReactNode, useEffect, useRef } from 'react';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';

interface PanelHeadProps {
  eyebrow: string;
  title: string;
  closeLabel: string;
  onClose: () => void;
  children: ReactNode;
}

/** Takes the focus, so that a screen reader says what has opened. */
export function PanelHead({ eyebrow, title, closeLabel, onClose, children }: PanelHeadProps) {
  const heading = useRef<HTMLHeadingElement>(null);
  // The empty list runs this once, after mounting, so a later render does not pull the focus back.
  // A heading takes focus from code only because of its tabIndex of -1.
  useEffect(() => heading.current?.focus({ preventScroll: true }), []);
  return (
    <>
      <header className="game-head">
        <p className="pet-eyebrow">{eyebrow}</p>
        <h2 ref={heading} tabIndex={-1}>
          {title}
        </h2>
        <IconButton size="lg" variant="surface" label={closeLabel} onClick={onClose}>
          <XIcon />
        </IconButton>
      </header>
      <p className="set-detail">{children}</p>
    </>
  );
}
