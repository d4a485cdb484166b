/*
 * Holds the wording of the explore pages in English and Persian, and translates between an
 * interest as it is stored and as it is shown. Preset interests are stored by a key that is also a
 * key of the labels, so their names change with the language. Other interests are stored and shown
 * as the same text.
 */
import { type Language, useLanguage } from '@/i18n/translate';

/**
 * The keys of this object define the type of the labels, so a new text starts here.
 */
const en = {
  title: 'Explore',
  all: 'For you',
  preferences: 'Your preferences',
  loadMore: 'Load more',
  refresh: 'Refresh',
  searching: 'Checking recent sources…',
  generating: 'Writing new posts…',
  error: 'Live update unavailable. Existing posts are still available.',
  retry: 'Retry',
  empty: 'Your next discovery is on its way.',
  follow: 'Follow category',
  following: 'Following',
  save: 'Save',
  share: 'Share',
  like: 'Like',
  speak: 'Read aloud',
  speakPause: 'Pause reading',
  sendError: 'Could not send. Unlock your encryption keys and try again.',
  likeError: 'Could not update like',
  referenceSites: 'Reference Sites',
  trustedPresets: 'Popular reference sources',
  clearAll: 'Clear all',
  add: 'Add',
  consentTitle: 'Explore & privacy',
  autoGenerate: 'Auto-generate interests from chats',
  custom: 'Add a public interest',
  manual: 'Use selected interests',
  local: 'Allow local chat topic analysis',
  decline: 'Use a general feed',
  food: 'Food & cooking',
  tech: 'Technology & AI',
  crypto: 'Crypto & finance',
  energy: 'Energy',
  fitness: 'Fitness',
  design: 'Design',
  // The same English words mean something else on other screens.
  original: 'Original',
  paused: 'Paused',
  research: 'Research',
  topics: 'Topics',
};

/**
 * Only the keys come from the English texts; the values may be any string. A key that is missing
 * in the Persian object, or is found only there, fails the type check.
 */
export type ExploreLabels = Readonly<Record<keyof typeof en, string>>;

const fa: ExploreLabels = {
  title: 'اکسپلور',
  all: 'برای شما',
  preferences: 'علاقه‌مندی‌های شما',
  loadMore: 'پست‌های بیشتر',
  refresh: 'تازه‌سازی',
  searching: 'در حال بررسی منابع تازه…',
  generating: 'در حال نوشتن پست‌های تازه…',
  error: 'تازه‌سازی زنده در دسترس نیست. پست‌های قبلی همچنان قابل مشاهده‌اند.',
  retry: 'تلاش دوباره',
  empty: 'کشف بعدی شما در راه است',
  follow: 'دنبال کردن دسته',
  following: 'دنبال می‌کنید',
  save: 'ذخیره',
  share: 'اشتراک',
  like: 'پسندیدن',
  speak: 'خواندن با صدا',
  speakPause: 'توقف خواندن',
  sendError: 'ارسال نشد. کلیدهای رمزنگاری را باز کنید و دوباره تلاش کنید.',
  likeError: 'ثبت پسندیدن انجام نشد',
  referenceSites: 'سایت‌های مرجع',
  trustedPresets: 'منابع پیشنهادی پرطرفدار',
  clearAll: 'پاک کردن همه',
  add: 'افزودن',
  consentTitle: 'اکسپلور و حریم خصوصی',
  autoGenerate: 'تولید خودکار علایق با هوش مصنوعی',
  custom: 'افزودن یک علاقه عمومی',
  manual: 'استفاده از علاقه‌های انتخابی',
  local: 'اجازه تحلیل محلی موضوعات چت',
  decline: 'نمایش فید عمومی',
  food: 'خوراکی و آشپزی',
  tech: 'تکنولوژی و هوش مصنوعی',
  crypto: 'رمزارز و مالی',
  energy: 'انرژی',
  fitness: 'تناسب اندام',
  design: 'طراحی',
  original: 'منبع',
  paused: 'مکث شده',
  research: 'کاوش موضوع',
  topics: 'موضوعات',
};

export const exploreLabelTexts: Readonly<Record<Language, ExploreLabels>> = { en, fa };

/** What everybody is offered. Stored by these keys, and shown by their names. */
export const presetInterests = ['food', 'tech', 'crypto', 'energy', 'fitness', 'design'] as const;

/**
 * Exact and case-sensitive: "food" is a preset, "Food" is not.
 */
export function isPresetInterest(topic: string): topic is (typeof presetInterests)[number] {
  // The list is widened to strings because `includes` on the literal keys would not accept an
  // arbitrary string.
  return (presetInterests as readonly string[]).includes(topic);
}

/** Other interests are shown as they were found or typed, in whatever language. */
export function topicName(topic: string, labels: ExploreLabels): string {
  // With English labels "tech" becomes "Technology & AI", while "Music" stays "Music".
  return isPresetInterest(topic) ? labels[topic] : topic;
}

/** What is stored of an interest that somebody types or follows by its name, in either language. */
export function interestCalled(name: string): string {
  const wanted = name.toLowerCase();
  // Compares names, not keys, in both languages whatever the current one is. "FOOD & COOKING" and
  // the Persian name both give "food". A name that fits no preset comes back unchanged, with its
  // own capitals.
  const isCalledSo = (interest: (typeof presetInterests)[number]) =>
    Object.values(exploreLabelTexts).some((labels) => labels[interest].toLowerCase() === wanted);
  return presetInterests.find(isCalledSo) ?? name;
}

/** By the name on screen: the server calls a category so, and an interest has a key. */
export function hasTopic(topics: readonly string[], name: string, labels: ExploreLabels): boolean {
  // Both sides are turned into names, so a stored "food" matches the category "Food & cooking"
  // under English labels. Under Persian labels it would not, so the labels must be in the language
  // of the category's name.
  return topics.some((topic) => topicName(topic, labels) === topicName(name, labels));
}

export function useExploreLabels() {
  const language = useLanguage();
  // The labels are constants of the module, so components get the same object until the language
  // changes.
  return { language, rtl: language === 'fa', labels: exploreLabelTexts[language] };
}
