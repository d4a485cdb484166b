/**
 * Persian for presence and day labels, keyed by the English text; {0} must stay in translations
 * that carry it.
 */
export default {
  unknown: 'نامشخص',
  Today: 'امروز',
  Yesterday: 'دیروز',
  online: 'آنلاین',
  offline: 'آفلاین',
  'last seen today at {0}': 'آخرین بازدید امروز ساعت {0}',
  'last seen yesterday at {0}': 'آخرین بازدید دیروز ساعت {0}',
  'last seen {0}': 'آخرین بازدید {0}',
  'just now': 'همین الان',
} as Record<string, string>;
