/*
 * Frames its children as a card, a plain div without `onClick` and a real button with it, so that
 * only cards that do something take the keyboard focus.
 */
import './saved.css';
import type { ReactNode } from 'react';
import { classNames } from '@/ui/classNames';

interface SavedCardProps {
  children: ReactNode;
  /** Makes the whole card a button. */
  onClick?: (() => void) | undefined;
  className?: string;
}

export function SavedCard({ children, onClick, className }: SavedCardProps) {
  const classes = classNames('saved-card', className);
  if (onClick === undefined) return <div className={classes}>{children}</div>;
  return (
    <button type="button" className={classes} onClick={onClick}>
      {children}
    </button>
  );
}
