/*
 * Shows a row of tabs of which one is selected; the parent holds the selection and learns of a new
 * one through `onSelect`. Only the selected tab is a Tab stop, and the arrow keys select and focus
 * the others.
 */
import { type KeyboardEvent, useRef } from 'react';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import type { IconComponent } from '@/ui/icons';

export interface Tab {
  id: string;
  /** In English. */
  label: string;
  icon?: IconComponent;
  /** How many things the view holds. */
  count?: number;
}

interface TabBarProps<Shown extends Tab> {
  /** Names the bar for screen readers. */
  label: string;
  tabs: readonly Shown[];
  /**
   * Compared by identity, so it must be the very object from `tabs`, not a copy.
   */
  selected: Shown;
  onSelect: (tab: Shown) => void;
  /** The id of the element that shows what was chosen. */
  controls: string;
  isDisabled?: (tab: Shown) => boolean;
}

/** A few views that take turns in one place. */
export function TabBar<Shown extends Tab>(props: TabBarProps<Shown>) {
  const { label, tabs, selected, onSelect, controls, isDisabled = () => false } = props;
  useLanguage();
  const bar = useRef<HTMLDivElement>(null);

  function move(event: KeyboardEvent<HTMLElement>) {
    if (event.key !== 'ArrowRight' && event.key !== 'ArrowLeft') return;
    event.preventDefault();
    const isRtl = getComputedStyle(event.currentTarget).direction === 'rtl';
    // ArrowRight goes forward from left to right and back from right to left; ArrowLeft does the
    // reverse.
    const step = (event.key === 'ArrowRight') === isRtl ? -1 : 1;
    const reachable = tabs.filter((tab) => !isDisabled(tab));
    // Wraps at both ends. With three tabs, forward from the last is 3 % 3 = 0, and back from the
    // first is -1, which `at` reads as the last. With none reachable the result is undefined.
    const next = reachable.at((reachable.indexOf(selected) + step) % reachable.length);
    if (next === undefined) return;
    onSelect(next);
    const buttons = bar.current?.querySelectorAll<HTMLElement>('[role="tab"]');
    // Disabled tabs have buttons too, so the index is that in `tabs`, not in `reachable`.
    buttons?.[tabs.indexOf(next)]?.focus();
  }

  return (
    <div ref={bar} className="tab-bar" role="tablist" aria-label={label} onKeyDown={move}>
      {tabs.map((tab) => (
        <button
          key={tab.id}
          type="button"
          role="tab"
          className="tab"
          aria-selected={tab === selected}
          aria-controls={controls}
          tabIndex={tab === selected ? 0 : -1}
          disabled={isDisabled(tab)}
          onClick={() => onSelect(tab)}
        >
          {tab.icon && <tab.icon size={17} />}
          {translate(tab.label)}
          {tab.count ? <small>{formatNumber(tab.count)}</small> : null}
        </button>
      ))}
    </div>
  );
}
