/**
 * Supplies the outlets that the reference sites dialog offers as toggle buttons, in the order of
 * the array. `site` serves as the React key and is compared with the stored list as an exact
 * string, so it has to be unique and spelled just as validation leaves it. Otherwise a chosen
 * preset would not appear pressed, and pressing it again would not remove it.
 */
interface ReferenceSitePreset {
  site: string;
  name: string;
  category: 'tech' | 'news' | 'finance' | 'science';
}

/** Sites that many people would name. */
export const referenceSitePresets: readonly ReferenceSitePreset[] = [
  { site: 'theverge.com', name: 'The Verge', category: 'tech' },
  { site: 'arstechnica.com', name: 'Ars Technica', category: 'tech' },
  { site: 'techcrunch.com', name: 'TechCrunch', category: 'tech' },
  { site: 'wired.com', name: 'WIRED', category: 'tech' },
  { site: 'zoomit.ir', name: 'زومیت', category: 'tech' },
  { site: 'digiato.com', name: 'دیجیاتو', category: 'tech' },
  { site: 'reuters.com', name: 'Reuters', category: 'news' },
  { site: 'apnews.com', name: 'AP News', category: 'news' },
  { site: 'bbc.com', name: 'BBC', category: 'news' },
  { site: 'theguardian.com', name: 'The Guardian', category: 'news' },
  { site: 'aljazeera.com', name: 'Al Jazeera', category: 'news' },
  { site: 'bloomberg.com', name: 'Bloomberg', category: 'finance' },
  { site: 'ft.com', name: 'Financial Times', category: 'finance' },
  { site: 'coindesk.com', name: 'CoinDesk', category: 'finance' },
  { site: 'nature.com', name: 'Nature', category: 'science' },
  { site: 'newscientist.com', name: 'New Scientist', category: 'science' },
];
