/*
 * Draws a toolbar of text styles for the selected words. The selection decides which buttons look
 * pressed, and a click hands the marker to onStyle, which does the actual change. Pressing a mouse
 * button on the bar does not move the focus, because the selection in the field has to survive
 * until the click.
 */
import type { KeyboardEvent } from 'react';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import {
  activeMarkdownStyles,
  type MarkdownMarker,
  type MarkdownStyle,
} from '@/tools/markdown/markdownStyles';
import { IconButton } from '@/ui/controls/IconButton';
import {
  BoldIcon,
  CodeIcon,
  EyeOffIcon,
  HighlighterIcon,
  type IconComponent,
  ItalicIcon,
  QuoteIcon,
  StrikethroughIcon,
} from '@/ui/icons';

/**
 * The markers double as React keys, so each may stand here once. The first entry is the one that
 * Tab reaches.
 */
const styles: readonly (readonly [MarkdownStyle, string, IconComponent])[] = [
  ['**', text('Bold'), BoldIcon],
  ['_', text('Italic'), ItalicIcon],
  ['~~', text('Strikethrough'), StrikethroughIcon],
  ['||', text('Spoiler'), EyeOffIcon],
  ['==', text('Highlight'), HighlighterIcon],
  ['`', text('Code'), CodeIcon],
  ['> ', text('Quote'), QuoteIcon],
];

/** One stop for the Tab key; the arrows go from button to button. */
function moveAlong({ key, target, currentTarget: bar }: KeyboardEvent<HTMLElement>): void {
  if (key !== 'ArrowLeft' && key !== 'ArrowRight') return;
  const buttons: HTMLElement[] = [...bar.querySelectorAll('button')];
  const place = buttons.indexOf(target as HTMLElement);
  // Read from the computed style, as the direction may be inherited from further up the page.
  const isRtl = getComputedStyle(bar).direction === 'rtl';
  // ArrowRight goes forward (1) from left to right and back (-1) from right to left; ArrowLeft
  // does the reverse.
  const step = (key === 'ArrowRight') === isRtl ? -1 : 1;
  // Wraps at both ends. With seven buttons, 6 + 1 gives 7 % 7 = 0, the first; 0 - 1 gives -1,
  // which at() reads as the last.
  buttons.at((place + step) % buttons.length)?.focus();
}

interface FormatBarProps {
  selected: string;
  onStyle: (marker: MarkdownMarker) => void;
}

export function FormatBar({ selected, onStyle }: FormatBarProps) {
  const active = activeMarkdownStyles(selected);
  return (
    <div
      role="toolbar"
      aria-label={translate('Format selected text')}
      className="format-bar"
      onKeyDown={moveAlong}
    >
      {styles.map(([marker, label, Icon], index) => (
        <IconButton
          key={marker}
          label={translate(label)}
          aria-pressed={active.has(marker)}
          active={active.has(marker)}
          tabIndex={index === 0 ? 0 : -1}
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => onStyle(marker)}
        >
          <Icon />
        </IconButton>
      ))}
    </div>
  );
}
