import type { UserProfile } from '@/contract/users';
import { getLocale, translate } from '@/i18n/translate';
import { hiddenSite } from '@/tools/markdown/hiddenSite';

function formatDate(text: string, options: Intl.DateTimeFormatOptions): string | null {
  const date = new Date(text);
  if (Number.isNaN(date.getTime())) return null;
  // A day without a time is that day everywhere.
  const timeZone = /^\d{4}-\d{2}-\d{2}$/.test(text) ? 'UTC' : undefined;
  return new Intl.DateTimeFormat(getLocale(), { ...options, timeZone }).format(date);
}

export const birthdayText = (birthday: string): string =>
  formatDate(birthday, { month: 'long', day: 'numeric' }) ?? birthday;

export function joinedText({ createdAt }: Pick<UserProfile, 'createdAt'>): string {
  // Apart: browsers put a Persian year before its month.
  const parts = [
    formatDate(createdAt, { month: 'long' }),
    formatDate(createdAt, { year: 'numeric' }),
  ];
  return parts.includes(null) ? translate('Joined') : translate('Joined {0}', [parts.join(' ')]);
}

/** People write their address with and without its beginning. */
export function websiteLink(website: string): { href: string; label: string } {
  const label = website.replace(/^https?:\/\//, '');
  const href = label === website ? `https://${website}` : website;
  const site = URL.canParse(href) ? hiddenSite(label, href) : null;
  return { href, label: site === null ? label : `${label} (${site})` };
}
