/** The console of those who run the server. */
export default {
  Administration: 'مدیریت',
  'Loading administration…': 'در حال بارگذاری مدیریت…',
  'This area is only available to platform staff.': 'این بخش فقط برای گردانندگان سرور است.',
} as Record<string, string>;
