/*
 * Searches a built-in list of pages by the words they share with the query, without any network
 * request. The query is reduced to keywords, each page is scored by how many of them occur in its
 * title or snippet, and the best few are returned.
 */
import { countHits, keywordsOf } from './language/text.ts';

export interface PublicPage {
  url: string;
  title: string;
  snippet: string;
}

/**
 * The order matters: it decides between pages with equally many hits. Words are compared, not
 * meanings, and nothing is translated, so a page is found by the language its title and snippet
 * are written in. The address is not searched; a word that should lead to a page has to stand in
 * one of the other two fields.
 */
const pages: readonly PublicPage[] = [
  {
    url: 'https://www.un.org/en/about-us/universal-declaration-of-human-rights',
    title: 'Universal Declaration of Human Rights',
    snippet: 'The rights and freedoms of every human being: privacy, equality, education, speech.',
  },
  {
    url: 'https://www.w3.org/TR/WCAG22/',
    title: 'Web Content Accessibility Guidelines 2.2',
    snippet:
      'How to make web pages accessible to people with disabilities: contrast, keyboard, text.',
  },
  {
    url: 'https://developer.mozilla.org/en-US/docs/Web/HTML',
    title: 'HTML: HyperText Markup Language',
    snippet: 'Learn the structure of a web page: elements, links, forms, images and text.',
  },
  {
    url: 'https://developer.mozilla.org/en-US/docs/Web/JavaScript',
    title: 'JavaScript',
    snippet: 'Programming for web pages: a guide, tutorials and a reference of the language.',
  },
  {
    url: 'https://docs.python.org/3/tutorial/',
    title: 'The Python Tutorial',
    snippet: 'Learn programming in Python: numbers, text, lists, functions, modules and files.',
  },
  {
    url: 'https://www.who.int/news-room/fact-sheets/detail/healthy-diet',
    title: 'Healthy diet',
    snippet: 'Food and health: how much fruit, vegetables, sugar, salt and fat is good for you.',
  },
  {
    url: 'https://www.who.int/news-room/fact-sheets/detail/physical-activity',
    title: 'Physical activity',
    snippet: 'Sport, exercise and health: how much people of each age should move in a week.',
  },
  {
    url: 'https://www.openstreetmap.org/',
    title: 'OpenStreetMap',
    snippet:
      'A free map of the world, made by people like you: streets, cities, travel and places.',
  },
  {
    url: 'https://www.gutenberg.org/',
    title: 'Project Gutenberg',
    snippet: 'Free books to read online or download: novels, stories, poems and history.',
  },
  {
    url: 'https://www.nasa.gov/solar-system/',
    title: 'Solar System',
    snippet: 'Space and science: the sun, the moon, the planets and what flies between them.',
  },
  {
    url: 'https://en.wikipedia.org/wiki/Weather_forecasting',
    title: 'Weather forecasting',
    snippet: 'How the weather of tomorrow is predicted: rain, wind, temperature and storms.',
  },
  {
    url: 'https://en.wikipedia.org/wiki/End-to-end_encryption',
    title: 'End-to-end encryption',
    snippet: 'Messages that only the people who talk can read: keys, privacy and security.',
  },
  {
    url: 'https://fa.wikipedia.org/wiki/ایران',
    title: 'ایران',
    snippet: 'کشور ایران: تاریخ، جغرافیا، شهرها، مردم، زبان و فرهنگ.',
  },
  {
    url: 'https://fa.wikipedia.org/wiki/تهران',
    title: 'تهران',
    snippet: 'پایتخت ایران: شهر، محله‌ها، آب و هوا، مترو و جمعیت.',
  },
  {
    url: 'https://fa.wikipedia.org/wiki/نوروز',
    title: 'نوروز',
    snippet: 'جشن آغاز بهار و سال نو: هفت‌سین، تاریخ و آیین‌ها.',
  },
  {
    url: 'https://fa.wikipedia.org/wiki/شاهنامه',
    title: 'شاهنامه',
    snippet: 'شعر و داستان‌های فردوسی: رستم، سهراب و پادشاهان؛ کتاب بزرگ زبان فارسی.',
  },
  {
    url: 'https://fa.wikipedia.org/wiki/آشپزی_ایرانی',
    title: 'آشپزی ایرانی',
    snippet: 'غذا و آشپزی در ایران: برنج، خورش، کباب، نان و شیرینی.',
  },
  {
    url: 'https://ganjoor.net/',
    title: 'گنجور',
    snippet: 'شعر شاعران فارسی برای خواندن و جستجو: حافظ، سعدی، مولوی، خیام.',
  },
];

/**
 * Applied after sorting, so the pages cut off are those with the fewest hits.
 */
const MOST_RESULTS = 4;

/** The web of this server: a short list that never leaves the machine. */
export function searchPages(query: string): PublicPage[] {
  // Stop words, single letters and repeated words are gone here. A query made of nothing else has
  // no keywords, so no page gets a hit and the result is empty.
  const keywords = keywordsOf(query);
  // Hits count different keywords, not how often they occur. "privacy rights" gives the Universal
  // Declaration 2 and the encryption page 1, so the declaration comes first. For "health" both
  // health pages have 1 and keep their order in the list. Sorting works on the new array made by
  // map, so the shared list is not reordered.
  return pages
    .map((page) => ({ page, hits: countHits(`${page.title} ${page.snippet}`, keywords) }))
    .filter(({ hits }) => hits > 0)
    .sort((a, b) => b.hits - a.hits)
    .slice(0, MOST_RESULTS)
    .map(({ page }) => page);
}
