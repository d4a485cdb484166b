/*
 * Draws the lists of expressions under their headings: recents, favorites, featured or found
 * items, and then each pack. Empty recents, favorites and featured lists are left out. It keeps no
 * state: the lists come ready in sections, and every press goes back to the host through a
 * callback. Each section carries an id in data-section, by which PackRail scrolls to it.
 */
import type { ReactNode } from 'react';
import type { ExpressionItem } from '@/expressions/catalogue/expressionItem';
import { formatNumber, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { ClockIcon, PlusIcon, StarIcon, TrashIcon } from '@/ui/icons';
import { ExpressionChoice } from './ExpressionChoice';
import type { ExpressionTabTexts } from './expressionTabs';
import type { ExpressionSectionsData } from './useExpressionSections';

interface ExpressionSectionsProps {
  /**
   * Gives the kind for the styles, the heading of the featured items and the text of the button
   * for adding.
   */
  tab: ExpressionTabTexts;
  sections: ExpressionSectionsData;
  /** Off below the plain emoji, which are a list of their own. */
  hasFeatured: boolean;
  /**
   * Disables the tiles as well as deleting and adding, so no second action is started meanwhile.
   */
  isBusy: boolean;
  /**
   * Concerns the tiles only: without media they cannot be sent or previewed, yet packs can still
   * be added and deleted.
   */
  allowMedia: boolean;
  onSend: (item: ExpressionItem) => void;
  onPreview: (item: ExpressionItem) => void;
  /**
   * Only asks for the deletion; ExpressionPicker opens its confirmation dialog with this name.
   */
  onDeletePack: (name: string) => void;
  onAddPack: () => void;
  onClearSearch: () => void;
}

interface SectionProps {
  /** How the rail finds it. */
  id: string;
  title: string;
  icon?: ReactNode;
  /**
   * Left out of the heading when undefined; a zero would be shown.
   */
  count?: number;
  action?: ReactNode;
  children: ReactNode;
}

/**
 * The id has to match what PackRail looks for. Packs use "pack " and their name, so a pack called
 * "recents" becomes "pack recents" and does not clash with the fixed section. The title stands in
 * a bdi because a pack name may run in the other direction than the interface.
 */
function Section({ id, title, icon, count, action, children }: SectionProps) {
  return (
    <section data-section={id} aria-label={title}>
      <h2 className="picker-title">
        {icon}
        <bdi>{title}</bdi>
        {count !== undefined && <small>{formatNumber(count)}</small>}
        {action}
      </h2>
      {children}
    </section>
  );
}

export function ExpressionSections({
  tab,
  sections,
  hasFeatured,
  isBusy,
  allowMedia,
  onSend,
  onPreview,
  onDeletePack,
  onAddPack,
  onClearSearch,
}: ExpressionSectionsProps) {
  const { isSearching, recents, favorites, packs } = sections;
  // Emptied here so that the heading, the tiles and the test for no matches all follow the same
  // list.
  const featured = hasFeatured ? sections.featured : [];
  // The compact form is a row for the recents, whose tiles have no name, badge or preview button;
  // holding a tile still opens the preview.
  const choices = (items: readonly ExpressionItem[], compact = false) => (
    <div className={compact ? 'expression-row' : 'expression-tiles'} data-kind={tab.kind}>
      {items.map((item) => (
        <ExpressionChoice
          key={item.key}
          item={item}
          disabled={isBusy || !allowMedia}
          onSend={onSend}
          onPreview={onPreview}
          compact={compact}
        />
      ))}
    </div>
  );
  // The text for no matches is kept to the lists with featured items, since EmojiPicker has its
  // own for plain emoji. The button for adding a pack gives way during a search.
  return (
    <>
      {recents.length > 0 && (
        <Section id="recents" title={translate('Recently used')} icon={<ClockIcon size={17} />}>
          {choices(recents, true)}
        </Section>
      )}
      {favorites.length > 0 && (
        <Section id="favorites" title={translate('Favorites')} icon={<StarIcon size={17} />}>
          {choices(favorites)}
        </Section>
      )}
      {featured.length > 0 && (
        <Section
          id="featured"
          title={translate(isSearching ? 'Search results' : tab.featured)}
          count={featured.length}
        >
          {choices(featured)}
        </Section>
      )}
      {packs.map(({ name, items }) => (
        <Section
          key={name}
          id={`pack ${name}`}
          title={name}
          count={items.length}
          action={
            <IconButton
              label={translate('Delete {0}', [name])}
              size="sm"
              className="ms-auto"
              disabled={isBusy}
              onClick={() => onDeletePack(name)}
            >
              <TrashIcon />
            </IconButton>
          }
        >
          {choices(items)}
        </Section>
      ))}
      {hasFeatured && isSearching && featured.length === 0 && packs.length === 0 && (
        <div className="picker-nothing" role="status">
          <b>{translate('No matching expressions')}</b>
          <p>{translate('Try another feeling or pack name.')}</p>
          <Button variant="subtle" size="sm" onClick={onClearSearch}>
            {translate('Clear search')}
          </Button>
        </div>
      )}
      {!isSearching && (
        <button type="button" className="picker-import" disabled={isBusy} onClick={onAddPack}>
          <PlusIcon size={20} />
          <span>
            {translate(tab.add)}
            <small>{translate('Images, video and TGS · Saved on this device')}</small>
          </span>
        </button>
      )}
    </>
  );
}
