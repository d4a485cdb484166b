/*
 * Loads the style sheets under src as text and fails when a class is styled by itself in more than
 * one folder, since such rules would stay in force on the next screen. Several sheets of one
 * folder may share a class.
 */
import { expect, test } from 'vitest';

const sheets = import.meta.glob<string>('/src/**/*.css', {
  query: '?raw',
  import: 'default',
  eager: true,
});

/** What stands in a sheet by itself, also under conditions. */
function selectorsOf(rules: CSSRuleList): string[] {
  return [...rules].flatMap((rule) => {
    // Brackets go first, so that the comma in `:is(.a, .b)` does not split a selector.
    if (rule instanceof CSSStyleRule) return rule.selectorText.replace(/\(.*?\)/g, '').split(', ');
    return rule instanceof CSSGroupingRule ? selectorsOf(rule.cssRules) : [];
  });
}

test('no class has the look of another screen that was open before', () => {
  const homes = new Map<string, Set<string>>();
  for (const [path, text] of Object.entries(sheets)) {
    // The one styles everything, the other is a page of its own.
    if (/^\/src\/(appearance|account\/human-check)\//.test(path)) continue;
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(text);
    const folder = path.slice(0, path.lastIndexOf('/'));
    for (const selector of selectorsOf(sheet.cssRules)) {
      // `.row` counts; `.list .row` or `.row:hover` does not.
      if (!/^\.[\w-]+$/.test(selector)) continue;
      homes.set(selector, (homes.get(selector) ?? new Set()).add(folder));
    }
  }
  // Without this, a glob that finds nothing would pass.
  expect(homes.size).toBeGreaterThan(1000);
  expect([...homes].filter(([, folders]) => folders.size > 1)).toEqual([]);
});
