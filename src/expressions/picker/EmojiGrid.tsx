import { type KeyboardEvent, type MouseEvent, memo, useLayoutEffect, useRef } from 'react';
import { type Language, translate, useLanguage } from '@/i18n/translate';

const USUAL_COLUMNS = 8;

interface EmojiGridProps {
  emoji: readonly string[];
  nameOf: (emoji: string, language: Language) => string;
  isBusy: boolean;
  onPick: (emoji: string) => void;
}

/** Where a key moves the focus, or null when it is none of the grid's keys. */
function stepOf(key: string, grid: HTMLElement): number | null {
  const { gridTemplateColumns, direction } = getComputedStyle(grid);
  const columns = gridTemplateColumns.split(' ').filter((size) => size.endsWith('px')).length;
  const row = columns || USUAL_COLUMNS;
  const ahead = direction === 'rtl' ? -1 : 1;
  const steps: Record<string, number> = {
    ArrowRight: ahead,
    ArrowLeft: -ahead,
    ArrowDown: row,
    ArrowUp: -row,
    Home: Number.NEGATIVE_INFINITY,
    End: Number.POSITIVE_INFINITY,
  };
  return steps[key] ?? null;
}

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const grid = event.currentTarget;
  const buttons = [...grid.querySelectorAll<HTMLElement>('[data-emoji]')];
  const place = buttons.indexOf(event.target as HTMLElement);
  const step = place < 0 ? null : stepOf(event.key, grid);
  if (step === null) return;
  event.preventDefault();
  buttons[Math.min(buttons.length - 1, Math.max(0, place + step))]?.focus();
}

// A press that took the focus would take the caret out of the message as well.
const keepFocus = (event: MouseEvent) => event.preventDefault();

function EmojiButtons({ emoji, nameOf, isBusy, onPick }: EmojiGridProps) {
  const language = useLanguage();
  const pick = useRef(onPick);
  useLayoutEffect(() => {
    pick.current = onPick;
  });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
    <div role="group" className="emoji-grid" aria-busy={isBusy} onKeyDown={moveFocus}>
      {emoji.map((shown, place) => {
        const name = nameOf(shown, language);
        return (
          <button
            key={shown}
            type="button"
            className="native-emoji"
            data-emoji={shown}
            title={name}
            aria-label={translate('Choose {0}', [name])}
            // Tab enters the grid once; the arrows move within it.
            tabIndex={place === 0 ? 0 : -1}
            onMouseDown={keepFocus}
            onClick={() => pick.current(shown)}
          >
            {shown}
          </button>
        );
      })}
    </div>
  );
}

/** Hundreds of buttons, drawn again only when others are to be shown. */
export const EmojiGrid = memo(
  EmojiButtons,
  (before, after) => before.emoji === after.emoji && before.isBusy === after.isBusy,
);
