/*
 * Draws the row of expression tabs and reports the chosen one to the parent, which owns the
 * selection. Only the selected tab can be reached with the Tab key; the arrow keys move on from
 * there, wrapping at both ends. Without media, every tab but the emoji one is disabled and the
 * arrows do nothing.
 */
import { type KeyboardEvent, useRef } from 'react';
import { translate } from '@/i18n/translate';
import { type ExpressionTabTexts, emojiTab, expressionTabs } from './expressionTabs';

interface TabBarProps {
  selected: ExpressionTabTexts;
  allowMedia: boolean;
  onSelect: (tab: ExpressionTabTexts) => void;
}

export function TabBar({ selected, allowMedia, onSelect }: TabBarProps) {
  const bar = useRef<HTMLDivElement>(null);

  function move(event: KeyboardEvent<HTMLElement>) {
    if (!allowMedia || (event.key !== 'ArrowRight' && event.key !== 'ArrowLeft')) return;
    event.preventDefault();
    const isRtl = getComputedStyle(event.currentTarget).direction === 'rtl';
    // Right goes forward in left-to-right text (+1) and back in right-to-left text (-1); Left is
    // the reverse.
    const step = (event.key === 'ArrowRight') === isRtl ? -1 : 1;
    const place = expressionTabs.indexOf(selected);
    // Adding the length avoids a negative remainder: from place 0 with step -1, (0 - 1 + 4) % 4
    // gives 3, the last tab.
    const next = (place + step + expressionTabs.length) % expressionTabs.length;
    const tab = expressionTabs[next];
    if (!tab) return;
    onSelect(tab);
    bar.current?.querySelectorAll<HTMLElement>('[role="tab"]')[next]?.focus();
  }

  return (
    <div
      ref={bar}
      className="picker-tabs"
      role="tablist"
      aria-label={translate('Expression type')}
      onKeyDown={move}
    >
      {expressionTabs.map((tab) => (
        <button
          key={tab.id}
          type="button"
          role="tab"
          className="picker-tab"
          aria-selected={tab === selected}
          aria-controls="expression-panel"
          tabIndex={tab === selected ? 0 : -1}
          disabled={!allowMedia && tab !== emojiTab}
          onClick={() => onSelect(tab)}
        >
          <tab.icon size={17} />
          {translate(tab.label)}
        </button>
      ))}
    </div>
  );
}
