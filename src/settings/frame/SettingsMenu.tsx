/*
 * Draws the ways from one settings section to another: a column or strip of buttons, a bar with a
 * dropdown for Simple Mode, and a page of tiles. None of them remembers which section is open.
 * They get the list and the current entry from their caller and report a choice by its key through
 * `onOpen`, so the mark and the title move once the caller passes another `shown`. The column also
 * scrolls itself after such a change, to bring the marked button into sight.
 */
import { useLayoutEffect, useRef } from 'react';
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { BackIcon, ForwardArrowIcon, MenuIcon } from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import type { SettingsEntry } from './sections';

interface MenuProps {
  sections: readonly SettingsEntry[];
  /**
   * Undefined while the address names a section that has not arrived. No button is marked then,
   * and the bar is titled “Settings”.
   */
  shown: SettingsEntry | undefined;
  onOpen: (key: string) => void;
  onBack: () => void;
}

/** A column beside the settings; on narrow screens, a strip above them. */
export function SettingsMenu({ sections, shown, onOpen, onBack }: MenuProps) {
  const menu = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another section may stand outside the strip, and those of staff push it there
  useLayoutEffect(() => {
    // Finds the button by its attribute, which React has already written when a layout effect
    // runs; the scrolling is done before the browser paints. With nothing marked, the strip stays
    // where it is.
    const current = menu.current?.querySelector('[aria-current]')?.getBoundingClientRect();
    if (!menu.current || !current) return;
    const strip = menu.current.getBoundingClientRect();
    // The section beside it looks in, so that the strip is seen to go on.
    const margin = 48;
    // With the strip starting at 0 and the button at -30, this adds -30 - 0 - 48 = -78, and the
    // button comes to stand at 48. At the ends the browser limits the value itself.
    if (current.left < strip.left) menu.current.scrollLeft += current.left - strip.left - margin;
    if (current.right > strip.right)
      menu.current.scrollLeft += current.right - strip.right + margin;
  }, [shown, sections.length]);
  return (
    <div className="pane settings-nav">
      <header className="screen-bar">
        <IconButton label={translate('Back to chats')} onClick={onBack}>
          <BackIcon />
        </IconButton>
        <h1 className="screen-title">{translate('Settings')}</h1>
      </header>
      <nav ref={menu} aria-label={translate('Settings menu')}>
        {sections.map(({ key, label, Icon }) => (
          <button
            key={key}
            type="button"
            className="list-row"
            aria-current={key === shown?.key ? 'page' : undefined}
            onClick={() => onOpen(key)}
          >
            <Icon size={20} />
            {translate(label)}
          </button>
        ))}
      </nav>
    </div>
  );
}

/** What Simple Mode has instead. */
export function SimpleSettingsBar({ sections, shown, onOpen, onBack }: MenuProps) {
  // Decides where the arrow leads: from the first page out of the settings, from another section
  // back to the first page.
  const isHome = shown?.key === 'simple';
  return (
    <header className="screen-bar">
      <IconButton
        label={isHome ? translate('Back to chats') : translate('All settings')}
        value={isHome ? 'chats' : 'settings'}
        onClick={isHome ? onBack : () => onOpen('simple')}
      >
        <BackIcon />
      </IconButton>
      <h1 className="screen-title">{translate(isHome || !shown ? 'Settings' : shown.label)}</h1>
      <DropdownMenu
        trigger={({ ref, toggle, triggerProps }) => (
          <IconButton
            {...triggerProps}
            ref={ref}
            label={translate('Settings menu')}
            title={translate('All settings')}
            onClick={toggle}
          >
            <MenuIcon />
          </IconButton>
        )}
        items={sections.map(({ key, label, Icon }) => ({
          label: translate(label),
          icon: <Icon />,
          onSelect: () => onOpen(key),
        }))}
      />
    </header>
  );
}

/** The way into every section, on the first page of Simple Mode. */
export function SettingsTiles({ sections, onOpen }: Pick<MenuProps, 'sections' | 'onOpen'>) {
  // The section `simple` gets no tile, as the tiles stand on its own page.
  return (
    <div className="settings-section">
      <h2 className="section-title pb-0">{translate('All settings')}</h2>
      <nav className="settings-tiles" aria-label={translate('All settings')}>
        {sections
          .filter(({ key }) => key !== 'simple')
          .map(({ key, label, simpleLabel, Icon, isHighlighted }) => (
            <button
              key={key}
              type="button"
              data-highlighted={isHighlighted}
              onClick={() => onOpen(key)}
            >
              <Icon size={22} />
              <span>{translate(simpleLabel ?? label)}</span>
              <ForwardArrowIcon size={18} />
            </button>
          ))}
      </nav>
    </div>
  );
}
