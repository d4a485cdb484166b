/*
 * Shows emoji by category, from the recent ones, or as search results, with a choice of skin tone.
 * The outer component waits for the catalogue and the inner one is mounted only once it is there,
 * so its first state can be read with the catalogue at hand. A search comes before the selected
 * category, and the recents stand in when neither gives a list. A pick is recorded first, then
 * handed to the host, which also owns the search text.
 */
import {
  type CSSProperties,
  type ReactNode,
  useDeferredValue,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useEmojiCatalog } from '@/expressions/catalogue/useEmojiCatalog';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { Button } from '@/ui/controls/Button';
import { NativeEmoji } from '@/ui/controls/NativeEmoji';
import { ChevronDownIcon, ClockIcon } from '@/ui/icons';
import './emojiPicker.css';
import { EmojiGrid } from './EmojiGrid';
import { readEmojiRecents, readSkinTone, recordEmojiRecent, saveSkinTone } from './emojiSettings';

/**
 * Only search results are cut to this; a category is shown whole. With 400 hits the list grows
 * from 160 to 320, and the next step to 480 covers them all, so the button for more goes away.
 */
const RESULTS_STEP = 160;
/**
 * Must not equal the key of a category: the recents are shown because the lookup of this key finds
 * none.
 */
const RECENT = 'recent';

/**
 * The position is the value: it is what the select gives, what is saved and what applySkinTone
 * receives. A new order would change the meaning of tones already saved.
 */
const toneLabels = [
  text('Default'),
  text('Light'),
  text('Medium-light'),
  text('Medium'),
  text('Medium-dark'),
  text('Dark'),
];

interface EmojiPickerProps {
  /** Gets the emoji as it was shown, in the chosen skin tone. */
  onPick: (emoji: string) => void;
  className?: string | undefined;
  /** Of the part that scrolls, in px. Without end it fills its host. */
  maxHeight?: number | undefined;
  /** The search text. The field for it belongs to the host. */
  query?: string;
  /** What follows the emoji in the part that scrolls. */
  children?: ReactNode;
}

/** Emoji by category, or those that a search finds. It remembers tone and recent emoji on this device. */
export function EmojiPicker({ className, maxHeight = 300, ...rest }: EmojiPickerProps) {
  // Null until the catalogue is there.
  const catalog = useEmojiCatalog();
  // A limit of 300 becomes "300px". Infinity has no valid length in CSS, so it becomes "none".
  const height = Number.isFinite(maxHeight) ? `${maxHeight}px` : 'none';
  return (
    <div
      className={classNames('emoji-picker', className)}
      style={{ '--emoji-height': height } as CSSProperties}
    >
      {catalog === null ? (
        <div role="status" aria-label={translate('Loading')} className="emoji-waiting" />
      ) : (
        <LoadedPicker catalog={catalog} {...rest} />
      )}
    </div>
  );
}

interface LoadedPickerProps extends Pick<EmojiPickerProps, 'onPick' | 'query' | 'children'> {
  catalog: NonNullable<ReturnType<typeof useEmojiCatalog>>;
}

function LoadedPicker({ catalog, onPick, query = '', children }: LoadedPickerProps) {
  useLanguage();
  const { emojiCatalog, searchEmoji, applySkinTone } = catalog;
  // The check against the catalogue's metadata is handed to the reader, so that it can tell which
  // stored emoji are known here.
  const readRecents = () => readEmojiRecents((emoji) => emojiCatalog.metadata.has(emoji));
  const [recents, setRecents] = useState(readRecents);
  // Decided once, on mounting: someone with no recents starts in a filled category instead of an
  // empty list.
  const [selected, setSelected] = useState(recents.length > 0 ? RECENT : 'smileys');
  const [tone, setTone] = useState(readSkinTone);
  const [shownCount, setShownCount] = useState(RESULTS_STEP);
  const scroll = useRef<HTMLDivElement>(null);
  const typed = query.trim();
  // Lags behind the typed text while a slow list is drawn, which keeps the field quick. Until both
  // agree, the grid is marked as busy.
  const wanted = useDeferredValue(typed);
  // Null means that no search is on, an empty array that it found nothing. The code below relies
  // on the difference.
  const results = useMemo(() => (wanted ? searchEmoji(wanted) : null), [wanted, searchEmoji]);
  const category = emojiCatalog.categories.find(({ key }) => key === selected);

  // An empty search result stays an empty list and does not fall through to the recents, because
  // only null or undefined does. The memo matters beyond the cost of the map: EmojiGrid compares
  // the array by identity and would draw all its buttons again for a new one with the same
  // content.
  const shown = useMemo(() => {
    const found = results?.slice(0, shownCount) ?? category?.emoji;
    // The recents have their tone already.
    return found?.map((emoji) => applySkinTone(emoji, tone)) ?? recents;
  }, [results, shownCount, category, recents, tone, applySkinTone]);

  // The scrolling element stays when the category changes, so its position has to be put back by
  // hand.
  function select(key: string) {
    setSelected(key);
    setShownCount(RESULTS_STEP);
    scroll.current?.scrollTo({ top: 0 });
  }

  // Records before reading again, or the new list would lack this pick. The emoji comes from the
  // shown list and so has its tone already.
  function pick(emoji: string) {
    recordEmojiRecent(emoji);
    setRecents(readRecents());
    onPick(emoji);
  }

  const isRecent = category === undefined;
  const title = results ? text('Search results') : (category?.label ?? text('Recently used'));
  const nothing =
    results === null && isRecent
      ? text('Your recently used emoji will appear here.')
      : text('No emoji found');
  return (
    <>
      {query === '' && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
        <div className="emoji-categories" role="group" aria-label={translate('Emoji categories')}>
          <CategoryButton
            label={translate('Recently used')}
            isSelected={isRecent}
            onSelect={() => select(RECENT)}
          >
            <ClockIcon size={20} />
          </CategoryButton>
          {emojiCatalog.categories.map(({ key, label, icon }) => (
            <CategoryButton
              key={key}
              label={translate(label)}
              isSelected={key === selected}
              onSelect={() => select(key)}
            >
              <NativeEmoji char={icon} />
            </CategoryButton>
          ))}
        </div>
      )}
      <div className="picker-title">
        {translate(title)}
        <span className="skin-tone">
          <select
            aria-label={translate('Skin tone')}
            value={tone}
            onChange={({ target }) => {
              // The state redraws the list now; saving keeps the tone for the next time the picker
              // is mounted.
              setTone(Number(target.value));
              saveSkinTone(Number(target.value));
            }}
          >
            {toneLabels.map((label, value) => (
              <option key={label} value={value}>
                {translate(label)}
              </option>
            ))}
          </select>
          <ChevronDownIcon size={15} />
        </span>
      </div>
      <div ref={scroll} className="emoji-scroll">
        {shown.length > 0 ? (
          <EmojiGrid
            emoji={shown}
            nameOf={catalog.localizedEmojiName}
            isBusy={wanted !== typed}
            onPick={pick}
          />
        ) : (
          <p role="status" className="emoji-nothing">
            {translate(nothing)}
          </p>
        )}
        {results !== null && results.length > shownCount && (
          <Button
            variant="ghost"
            fullWidth
            onClick={() => setShownCount((count) => count + RESULTS_STEP)}
          >
            {translate('Show more')}
          </Button>
        )}
        {children}
      </div>
    </>
  );
}

interface CategoryButtonProps {
  label: string;
  isSelected: boolean;
  onSelect: () => void;
  children: ReactNode;
}

function CategoryButton({ label, isSelected, onSelect, children }: CategoryButtonProps) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      aria-pressed={isSelected}
      onClick={onSelect}
    >
      {children}
    </button>
  );
}
