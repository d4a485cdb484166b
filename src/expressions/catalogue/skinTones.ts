// The script that writes emoji.tsv checks both rules against the names and forms of Unicode.

export const skinTones = ['🏻', '🏼', '🏽', '🏾', '🏿'] as const;

const toneNames = ['light', 'medium-light', 'medium', 'medium-dark', 'dark'];
const TONES = /[\u{1f3fb}-\u{1f3ff}]/gu;

/** The tone stands behind the first character, in place of its variation selector. */
export function withTone(emoji: string, tone: string): string {
  return emoji.replace(/^(.)\ufe0f?/u, `$1${tone}`);
}

/** The English name of a form with skin tones, made of the name of its emoji. */
export function toneFormName(name: string, form: string): string {
  const tones = [...new Set(form.match(TONES))].map(
    (tone) => `${toneNames[skinTones.indexOf(tone as '🏻')]} skin tone`,
  );
  const [, subject, detail] = /^(.*): (.* hair|bald|beard|facing right)$/.exec(name) ?? [];
  if (detail !== undefined) return `${subject}: ${[...tones, detail].join(', ')}`;
  // Two tones tell two people apart, whom the name of the plain emoji does not mention.
  const people = tones.length > 1 && form.includes('❤') && !name.includes(':');
  const parts = people ? ['person', 'person', ...tones] : tones;
  return `${name}${name.includes(':') ? ',' : ':'} ${parts.join(', ')}`;
}
