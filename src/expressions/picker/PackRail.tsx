/*
 * Draws a row of buttons that scroll the list to a section, and one that adds a pack. It reads the
 * same sections object as ExpressionSections, so both agree on which packs there are. The link
 * between them is the id in data-section, looked up in the scroll area at the time of the press.
 */
import type { ReactNode, RefObject } from 'react';
import { isMotionOff } from '@/appearance/perfStore';
import { translate } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { firstCharacters, nameSign } from '@/ui/format';
import { ClockIcon, PlusIcon, StarIcon } from '@/ui/icons';
import type { ExpressionTabTexts } from './expressionTabs';
import type { ExpressionSectionsData } from './useExpressionSections';

interface PackRailProps {
  tab: ExpressionTabTexts;
  sections: ExpressionSectionsData;
  /**
   * Blocks adding only; jumping between sections still works.
   */
  isBusy: boolean;
  /** What scrolls to the section of a button. */
  content: RefObject<HTMLElement | null>;
  onAddPack: () => void;
}

/** The short way to every section below. */
export function PackRail({ tab, sections, isBusy, content, onAddPack }: PackRailProps) {
  const { recents, favorites, packs } = sections;
  // JSX needs a capitalised name to treat it as a component.
  const FeaturedIcon = tab.featuredIcon;

  // Compares the ids as plain strings instead of putting them into a selector, where a quote in a
  // pack's name would break the syntax.
  function showSection(id: string) {
    const area = content.current;
    const section = [...(area?.querySelectorAll<HTMLElement>('[data-section]') ?? [])].find(
      ({ dataset }) => dataset.section === id,
    );
    // The featured button is drawn even when its section is left out as empty; the press then does
    // nothing.
    if (!area || !section) return;
    // Turns a place on the screen into one within the scrolled content. Scrolled by 200, with the
    // section at 500 and the area at 100, the target is 600.
    const top =
      area.scrollTop + section.getBoundingClientRect().top - area.getBoundingClientRect().top;
    area.scrollTo({ top, behavior: isMotionOff() ? 'auto' : 'smooth' });
  }

  // The id serves as React key and as target, so it must be spelled exactly as in
  // ExpressionSections.
  const jump = (id: string, label: string, children: ReactNode, className?: string) => (
    <button
      key={id}
      type="button"
      title={label}
      aria-label={label}
      className={classNames('pack-jump', className)}
      onClick={() => showSection(id)}
    >
      {children}
    </button>
  );
  return (
    <nav className="pack-rail" aria-label={translate('Sticker packs')}>
      {recents.length > 0 && jump('recents', translate('Recently used'), <ClockIcon size={20} />)}
      {favorites.length > 0 && jump('favorites', translate('Favorites'), <StarIcon size={20} />)}
      {jump('featured', translate('Featured'), <FeaturedIcon size={20} />)}
      {packs.map(({ name }) =>
        jump(`pack ${name}`, name, nameSign(firstCharacters(name, 2)), 'pack-initials'),
      )}
      <button
        type="button"
        className="pack-jump"
        title={translate('Add pack')}
        aria-label={translate('Add pack')}
        disabled={isBusy}
        onClick={onAddPack}
      >
        <PlusIcon size={20} />
      </button>
    </nav>
  );
}
