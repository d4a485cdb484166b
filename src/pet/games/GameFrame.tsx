/*
 * Lays out what games have in common: a head with the rules, a score line, the game's own field, a
 * status line and a button to start again. It keeps no state: the game passes in its words and
 * progress, and `isWon` switches the status line and the button to their texts for a finished
 * game.
 */
import './petGames.css';
import type { ReactNode } from 'react';
import { translate } from '@/i18n/translate';
import { figure } from '@/pet/figure';
import { Button } from '@/ui/controls/Button';
import { AiIcon, RewindIcon } from '@/ui/icons';
import { PanelHead } from './PanelHead';

export interface GameProps {
  onWin: () => void;
  onClose: () => void;
}

/** `of` is the total with what is counted. */
export function Count({ value, of }: { value: number; of: string }) {
  return (
    <>
      <b>{figure(value)}</b> / {of}
    </>
  );
}

/** What a game says of itself, translated. */
interface GameWords {
  eyebrow: string;
  title: string;
  close: string;
  rules: string;
  restart: string;
  won: string;
}

interface GameFrameProps {
  words: GameWords;
  /**
   * Shown in this order, each in its own span.
   */
  score: readonly [ReactNode, ReactNode];
  hint: string;
  isWon: boolean;
  onRestart: () => void;
  onClose: () => void;
  children: ReactNode;
}

/**
 * `data-won` is undefined rather than false until the game is won: React would write false out as
 * text, and a selector for the bare attribute would match it.
 */
export function GameFrame(props: GameFrameProps) {
  const { words, score, hint, isWon, onRestart, onClose, children } = props;
  return (
    <section className="set-card game" aria-label={words.title}>
      <PanelHead
        eyebrow={words.eyebrow}
        title={words.title}
        closeLabel={words.close}
        onClose={onClose}
      >
        {words.rules}
      </PanelHead>
      <p className="game-score">
        <span>{score[0]}</span>
        <span>{score[1]}</span>
      </p>
      {children}
      <p className="game-line" role="status" data-won={isWon || undefined}>
        {isWon && <AiIcon size={16} />}
        {isWon ? words.won : hint}
      </p>
      <Button variant="secondary" leftIcon={<RewindIcon />} onClick={onRestart}>
        {isWon ? translate('Play again for fun') : words.restart}
      </Button>
    </section>
  );
}
