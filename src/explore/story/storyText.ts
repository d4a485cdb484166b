import type { ExplorePost } from '@/contract/explore';
import { dateFormatter } from '@/lib/dateFormatter';
import { ownAddress } from '@/lib/ownAddress';

const isSecure = (url: string) => /^https:\/\//i.test(url);

export const primarySourceLink = ({ sources }: Pick<ExplorePost, 'sources'>): string | undefined =>
  sources.find(({ url }) => isSecure(url))?.url;

/** A picture from elsewhere only over a connection that nobody can read along. */
export function pictureOf({ image_url }: Pick<ExplorePost, 'image_url'>): string | null {
  return image_url !== null && isSecure(image_url) ? image_url : ownAddress(image_url);
}

/** The story without the title, which many repeat in their first line. */
export function briefOf({ title, content }: Pick<ExplorePost, 'title' | 'content'>): string {
  const text = content.trim();
  const [firstLine = '', ...others] = text.split('\n');
  const plain = firstLine
    .replace(/^#{1,6}\s+/, '')
    .replace(/[*_`]/g, '')
    .trim();
  return plain === title.trim() ? others.join('\n').trim() : text;
}

export const isLongBrief = (brief: string): boolean =>
  brief.length > 280 || brief.split('\n').length > 4;

/** Empty when it is no date. The news of the day in Persian go by the day in Tehran. */
export function formatExploreDate(date: string, language: string, isShort: boolean): string {
  const time = Date.parse(date);
  if (Number.isNaN(time)) return '';
  const isPersian = language === 'fa';
  const parts: Intl.DateTimeFormatOptions = isShort
    ? { month: 'short', day: 'numeric' }
    : {
        year: 'numeric',
        month: 'long',
        day: 'numeric',
        hour: '2-digit',
        minute: '2-digit',
        hourCycle: 'h23',
      };
  return dateFormatter(isPersian ? 'fa-IR' : language, {
    ...parts,
    calendar: 'gregory',
    ...(isPersian && { timeZone: 'Asia/Tehran' }),
  }).format(time);
}
