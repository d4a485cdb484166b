/*
 * Lists the expressions that come with the app and derives their names, art addresses and picker
 * items from two tables. The rows are turned into entries once, when the module loads, and lookups
 * by emoji are built from them. Messages use the lookups for a name or moving art, while the
 * picker asks for the full list of items. Adding a row is enough for a new sticker or gift to
 * appear in all of these, provided that its art files exist.
 */
import type { ExpressionKind } from '@/contract/expressions';
import { getLanguage, type Language } from '@/i18n/translate';
import type { ExpressionItem } from './expressionItem';

/**
 * A row without its two catalogue names, which are looked up by emoji instead.
 */
interface BuiltInExpression {
  emoji: string;
  /** What it says, in English. */
  name: string;
  /** The name of its art files. */
  code: string;
}

/**
 * Emoji, what it says, and what it is called in English and Persian: the names of the emoji catalogue, which is too
 * heavy to load for a sticker in a conversation.
 */
type Row = readonly [emoji: string, name: string, english: string, persian: string];

/**
 * The order here is the order in the picker. The emoji is the key of the lookups below, so it must
 * not appear twice, nor among the gifts.
 */
const stickerRows: readonly Row[] = [
  ['😀', 'Happy', 'grinning face', 'خنده'],
  ['😂', 'Laugh', 'face with tears of joy', 'صورت با اشک شادی'],
  ['🥹', 'Touched', 'face holding back tears', 'چهره با چشمان پراشک'],
  ['😍', 'Love', 'smiling face with heart-eyes', 'چشم‌های عاشق'],
  ['😎', 'Cool', 'smiling face with sunglasses', 'چهره خندان با عینک دودی'],
  ['🤯', 'Wow', 'exploding head', 'سر منفجرشده'],
  ['😭', 'Crying', 'loudly crying face', 'هق‌هق گریه'],
  ['😡', 'Angry', 'enraged face', 'خشمگین'],
  ['👍', 'Great', 'thumbs up', 'پسندیدن'],
  ['👏', 'Applause', 'clapping hands', 'دست زدن'],
  ['🙏', 'Thanks', 'folded hands', 'خواهش می‌کنم'],
  ['🔥', 'Fire', 'fire', 'آتش'],
  ['🎉', 'Celebrate', 'party popper', 'بمب کاغذ رنگی'],
  ['💯', 'Perfect', 'hundred points', '۱۰۰ امتیاز'],
  ['❤️', 'Heart', 'red heart', 'قلب قرمز'],
  ['✨', 'Sparkle', 'sparkles', 'درخشش'],
  ['🫶', 'Much love', 'heart hands', 'شکل قلب با دست'],
  ['🤗', 'Hug', 'smiling face with open hands', 'صورت خندان با دستان باز'],
  ['🫡', 'On it', 'saluting face', 'چهره سلام‌کنان'],
  ['🙈', 'Shy', 'see-no-evil monkey', 'میمون شرنبین'],
  ['😴', 'Sleepy', 'sleeping face', 'خوابیده'],
  ['🥳', 'Party', 'partying face', 'چهره درحال جشن گرفتن'],
  ['🤔', 'Thinking', 'thinking face', 'درحال تفکر'],
  ['🫠', 'Melting', 'melting face', 'چهره درحال ذوب شدن'],
  ['😘', 'Kiss', 'face blowing a kiss', 'بوسه فرستادن'],
  ['🤩', 'Starstruck', 'star-struck', 'فوق‌العاده'],
  ['👋', 'Hello', 'waving hand', 'تکان دادن دست'],
  ['🤣', 'Hilarious', 'rolling on the floor laughing', 'از خنده غش کردن'],
  ['😅', 'Relieved', 'grinning face with sweat', 'صورت خندان و عرق‌کرده'],
  ['🥰', 'Adore', 'smiling face with hearts', 'صورت خندان و عاشق'],
  ['🤞', 'Good luck', 'crossed fingers', 'انگشتان گره خورده'],
  ['👌', 'Okay', 'OK hand', 'علامت اوکی'],
  ['👀', 'Watching', 'eyes', 'دو چشم'],
  ['🤝', 'Together', 'handshake', 'دست دادن'],
  ['💪', 'Strong', 'flexed biceps', 'عضلهٔ بازو'],
  ['😱', 'Surprised', 'face screaming in fear', 'جیغ ترس'],
  ['🤤', 'Yummy', 'drooling face', 'آب افتادن دهان'],
  ['😇', 'Angel', 'smiling face with halo', 'هاله‌دار'],
  ['😈', 'Mischievous', 'smiling face with horns', 'صورت لبخندزنان با دوشاخ'],
  ['💔', 'Broken heart', 'broken heart', 'قلب شکسته'],
  [
    '🫰',
    'Heart hands',
    'hand with index finger and thumb crossed',
    'دست با انگشت اشاره و شست متقاطع',
  ],
];

const giftRows: readonly Row[] = [
  ['🎁', 'Gift', 'wrapped gift', 'هدیهٔ کادوشده'],
  ['💐', 'Flowers', 'bouquet', 'دسته گل'],
  ['🌹', 'Rose', 'rose', 'رز'],
  ['🎂', 'Birthday', 'birthday cake', 'کیک تولد'],
  ['💎', 'Gem', 'gem stone', 'جواهر'],
  ['🏆', 'Trophy', 'trophy', 'جام ورزشی'],
  ['👑', 'Crown', 'crown', 'تاج'],
  ['🎈', 'Balloon', 'balloon', 'بادکنک'],
  ['🍾', 'Celebrate', 'bottle with popping cork', 'شامپاین جوشان'],
  ['🦋', 'Butterfly', 'butterfly', 'پروانه'],
];

/**
 * Keyed by the emoji exactly as it is written in the row, with the two languages as properties, so
 * that a language code picks the name.
 */
const artNames = new Map(
  [...stickerRows, ...giftRows].map(([emoji, , en, fa]) => [emoji, { en, fa }]),
);

/**
 * The code is the first code point in hexadecimal: 🌹 gives 1f339, and the red heart gives 2764,
 * without its variation selector. Two emoji that begin with the same code point would therefore
 * share their art.
 */
const toExpression = ([emoji, name]: Row): BuiltInExpression => ({
  emoji,
  name,
  code: (emoji.codePointAt(0) ?? 0).toString(16),
});

const stickers = stickerRows.map(toExpression);
const gifts = giftRows.map(toExpression);
/**
 * Each must also be a sticker, since the entry is taken from there; one without a sticker row
 * would silently be left out.
 */
const gifEmoji = ['😂', '😍', '😭', '🤯', '👍', '🙏', '🎉', '😎', '😴', '🤔', '👋', '💪'];

export const expressionCatalog = {
  stickers,
  gifts,
  animations: [...stickers, ...gifts],
  gifs: gifEmoji.flatMap((emoji) => stickers.filter((sticker) => sticker.emoji === emoji)),
};

/** The name of an emoji that has art; any other text is its own name. */
export function localizedArtName(name: string, language: Language): string {
  // For 😂 this gives face with tears of joy in English, not the short Laugh of the picker.
  return artNames.get(name)?.[language] ?? name;
}

function expressionArtUrl(code: string, extension: 'webp' | 'png' = 'webp'): string {
  return `/expressions/noto/${code}.${extension}`;
}

/**
 * The selector asks for the coloured form and may be missing from typed text. Both the keys of the
 * map and the text looked up go through here, so a heart matches with or without it.
 */
const withoutSelector = (emoji: string) => emoji.replaceAll('\ufe0f', '');

/**
 * The poster is the PNG under the same code as the moving WebP.
 */
const animatedEmoji = new Map(
  expressionCatalog.animations.map(({ emoji, code }) => [
    withoutSelector(emoji),
    { url: expressionArtUrl(code), poster: expressionArtUrl(code, 'png') },
  ]),
);

export function findAnimatedEmoji(text: string): { url: string; poster: string } | undefined {
  return animatedEmoji.get(withoutSelector(text));
}

/**
 * Fixes kind and language first and returns the function that maps one entry, so it can be handed
 * straight to map.
 */
function toItem(kind: ExpressionKind, language: Language) {
  const isGif = kind === 'gif';
  return ({ emoji, name, code }: BuiltInExpression): ExpressionItem => ({
    key: `${kind}:${emoji}`,
    name: language === 'fa' ? localizedArtName(emoji, 'fa') : name,
    emoji,
    kind,
    gift: kind === 'gift',
    gif: isGif,
    animated: true,
    url: isGif ? `/expressions/gifs/${code}.gif` : expressionArtUrl(code),
    poster: isGif ? `/expressions/gifs/${code}.png` : expressionArtUrl(code, 'png'),
    mimeType: isGif ? 'image/gif' : 'image/webp',
  });
}

/** Every built-in choice of the picker, named in the language of the moment. */
export function buildExpressionCatalog(): ExpressionItem[] {
  // Read once for the whole list. The names are plain strings afterwards, so a change of language
  // needs a new call.
  const language = getLanguage();
  return [
    ...stickers.map(toItem('sticker', language)),
    ...gifts.map(toItem('gift', language)),
    ...expressionCatalog.gifs.map(toItem('gif', language)),
    ...expressionCatalog.animations.map(toItem('customEmoji', language)),
  ];
}
