/**
 * A key by its place on the keyboard where its letter is no Latin one: people press Ctrl+K without leaving the
 * Persian keyboard that they write with.
 */
export function shortcutKey({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string {
  const latin = /^[ -~]/.test(key) ? key : /^(?:Key|Digit)(.)$/.exec(code)?.[1];
  return (latin ?? key).toLowerCase();
}
