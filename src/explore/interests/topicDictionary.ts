/*
 * Lists the topics that can be recognised in messages, each with its name in both languages and
 * the keywords that give it away. The counter folds the keywords once when it loads, then looks
 * for them as whole words in folded text.
 */
import type { Language } from '@/i18n/translate';

/** What the device looks for in messages, and what it calls what it finds. */
export interface DictionaryTopic extends Record<Language, string> {
  /**
   * One match is enough, and several in the same text still count once. Other forms of a word need
   * their own entry, as with "war" and "wars".
   */
  keywords: readonly string[];
}

/**
 * The keywords are divided at a comma followed by a space, so a list that runs over two strings
 * needs that separator at the seam.
 */
const topic = (en: string, fa: string, keywords: string): DictionaryTopic => ({
  en,
  fa,
  keywords: keywords.split(', '),
});

/** Also an interest that everybody is offered, and called the same in every language. */
const preset = (key: string, keywords: string) => topic(key, key, keywords);

/**
 * The order matters for ties: topics first found in the same text come out in the order they have
 * here.
 */
export const topicDictionary: readonly DictionaryTopic[] = [
  topic(
    'War',
    'جنگ',
    'war, wars, military, missile, missiles, ceasefire, geopolitics, جنگ, موشک, آتش بس',
  ),
  topic(
    'Tech',
    'فناوری',
    'tech, technology, software, hardware, coding, javascript, database, programming, فناوری, تکنولوژی, ' +
      'برنامه نویسی, کدنویسی, نرم افزار',
  ),
  topic(
    'AI',
    'هوش مصنوعی',
    'ai, artificial intelligence, machine learning, deep learning, llm, openai, chatgpt, gpt, هوش مصنوعی, ' +
      'یادگیری ماشین',
  ),
  preset('food', 'food, cooking, recipe, recipes, sourdough, آشپزی, غذا, دستور پخت, کیک, پیتزا'),
  preset('crypto', 'crypto, bitcoin, ethereum, cryptocurrency, بیت کوین, رمزارز'),
  topic(
    'Finance',
    'اقتصاد',
    'finance, economy, investing, inflation, stock market, اقتصاد, بورس, تورم, سرمایه گذاری',
  ),
  preset('energy', 'energy, refinery, petrochemical, انرژی, پتروشیمی, پالایشگاه'),
  preset('fitness', 'fitness, workout, exercise, ورزش, تمرین'),
  preset('design', 'design, typography, طراحی, تایپوگرافی'),
  topic('Movies', 'سینما', 'movie, movies, cinema, film, netflix, فیلم, سینما, سریال'),
  topic('Space', 'نجوم', 'astronomy, telescope, nasa, galaxy, planet, نجوم, سیاره, کهکشان, ناسا'),
  topic(
    'Gaming',
    'بازی ویدیویی',
    'gaming, videogames, video game, playstation, xbox, گیم, بازی ویدیویی',
  ),
  topic('Music', 'موسیقی', 'music, guitar, piano, موسیقی, گیتار, پیانو'),
  topic('Travel', 'سفر', 'travel, tourism, vacation, سفر, گردشگری'),
];
