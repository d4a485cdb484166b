import { getLanguage } from '@/i18n/translate';

export interface Position {
  lat: number;
  lng: number;
}

export interface LocationMessage extends Position {
  live: boolean;
  /** The map. */
  url: string;
}

/** They travel in messages: each language has to recognise both. */
const labels = {
  en: { live: '📍 Live location', own: '📍 My location' },
  fa: { live: '📍 موقعیت زنده', own: '📍 موقعیت من' },
};

const NUMBER = String.raw`-?\d{1,3}(?:\.\d+)?`;
const MAP_LINK = new RegExp(
  `^https://(?:www\\.|maps\\.)?google\\.com/maps\\?q=(${NUMBER}),(${NUMBER})$`,
);

const mapLink = (lat: number | string, lng: number | string) =>
  `https://www.google.com/maps?q=${lat},${lng}`;

export function formatLocationMessage({ lat, lng }: Position, live = false): string {
  const label = labels[getLanguage()][live ? 'live' : 'own'];
  return `${label}\n${mapLink(lat.toFixed(6), lng.toFixed(6))}`;
}

/** Persian keyboards and older apps leave out the zero-width non-joiner. */
const isLabel = (line: string, kind: 'live' | 'own') =>
  [labels.en, labels.fa].some((label) => label[kind] === line.replaceAll('\u200c', ''));

/** Only a label and its link: any other word would be lost behind the map. */
export function parseLocationMessage(text: string): LocationMessage | null {
  const [label = '', link = '', ...more] = text.trim().split('\n');
  const live = isLabel(label.trim(), 'live');
  if (more.length > 0 || !(live || isLabel(label.trim(), 'own'))) return null;
  const match = MAP_LINK.exec(link.trim());
  if (!match) return null;
  const [lat, lng] = [Number(match[1]), Number(match[2])];
  if (Math.abs(lat) > 90 || Math.abs(lng) > 180) return null;
  return { lat, lng, live, url: mapLink(lat, lng) };
}
