/*
 * Describes the four tabs of the expression picker as data: the kind each one holds, its icons,
 * its wording and the files it accepts. Labels are wrapped in `text` here and translated when they
 * are drawn, so they follow the current language.
 */
import type { ExpressionKind } from '@/contract/expressions';
import { text } from '@/i18n/text';
import { EmojiIcon, FilmIcon, GiftIcon, type IconComponent, StickerIcon } from '@/ui/icons';

type ExpressionTab = 'emoji' | 'stickers' | 'gifs' | 'gifts';

export interface ExpressionTabTexts {
  /**
   * This is what gets stored as the last tab. Renaming one makes a stored choice unknown, and the
   * picker then opens on Emoji.
   */
  id: ExpressionTab;
  kind: ExpressionKind;
  label: string;
  icon: IconComponent;
  search: string;
  /** Heads what the app brings along. */
  featured: string;
  featuredIcon: IconComponent;
  add: string;
  hint: string;
  /** What the file chooser offers. */
  accept: string;
}

/**
 * Includes the ending `.tgs` beside the MIME types; the GIF tab has a shorter list without still
 * PNG and JPEG images.
 */
const anyArt = 'image/png,image/jpeg,image/gif,image/webp,video/webm,video/mp4,.tgs';

/**
 * Exported by itself as the fallback and as the one tab that works without media. The list below
 * holds this same object, which comparisons by identity rely on.
 */
export const emojiTab: ExpressionTabTexts = {
  id: 'emoji',
  kind: 'customEmoji',
  label: text('Emoji'),
  icon: EmojiIcon,
  search: text('Search emoji'),
  featured: text('Animated emoji'),
  featuredIcon: EmojiIcon,
  add: text('Add emoji set'),
  hint: text('Hold to preview. Tap to send.'),
  accept: anyArt,
};

/**
 * The order is the one in which the tabs are drawn and the arrow keys go through them.
 */
export const expressionTabs: readonly ExpressionTabTexts[] = [
  emojiTab,
  {
    id: 'stickers',
    kind: 'sticker',
    label: text('Stickers'),
    icon: StickerIcon,
    search: text('Search stickers'),
    featured: text('Everyday moods'),
    featuredIcon: EmojiIcon,
    add: text('Add sticker pack'),
    hint: text('Hold to preview. Tap to send.'),
    accept: anyArt,
  },
  {
    id: 'gifs',
    kind: 'gif',
    label: text('GIFs'),
    icon: FilmIcon,
    search: text('Search GIFs'),
    featured: text('Reaction GIFs'),
    featuredIcon: FilmIcon,
    add: text('Add GIFs'),
    hint: text('Tap a GIF to send. Hold to preview.'),
    accept: 'image/gif,image/webp,video/webm,video/mp4',
  },
  {
    id: 'gifts',
    kind: 'gift',
    label: text('Gifts'),
    icon: GiftIcon,
    search: text('Search gifts'),
    featured: text('A little something for you'),
    featuredIcon: GiftIcon,
    add: text('Add gift art'),
    hint: text('Choose a gift to preview and send'),
    accept: anyArt,
  },
];
