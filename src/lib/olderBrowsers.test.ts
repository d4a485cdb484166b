/*
 * Puts the same questions to this window and to another tab whose newer methods were deleted and
 * then filled in by `olderBrowsers.ts`. Both sets of answers have to be equal, so the browser's
 * own methods are the measure.
 */
import { expect, test } from 'vitest';
import { openOtherTab } from '@/testing/otherTab';

function answers({ AbortController, AbortSignal, URL, document }: Window & typeof globalThis) {
  const [first, second, ended] = [0, 0, 0].map(() => new AbortController());
  ended?.abort('before');
  const signals = [first, second].flatMap((each) => (each ? [each.signal] : []));
  const any = AbortSignal.any(signals);
  const wasAborted = any.aborted;
  // The second goes first: the joined signal has to keep the reason "second" when the other one
  // follows.
  second?.abort('second');
  first?.abort('first');
  const place = document.createElement('div');
  place.innerHTML =
    '<p>seen</p><p hidden><b>in hidden</b></p><p style="visibility: hidden">invisible</p>';
  document.body.append(place);
  const elements = [...place.querySelectorAll('*')];
  return {
    any: [wasAborted, any.aborted, any.reason],
    anyOfEnded: ended && AbortSignal.any([ended.signal, ...signals]).reason,
    addresses: [['/a', 'https://x.example/b'], ['/a'], ['https://x.example']].map(
      ([url = '', base]) => [URL.canParse(url, base), URL.parse(url, base)?.href],
    ),
    seen: elements.map((each) => [
      each.checkVisibility(),
      each.checkVisibility({ visibilityProperty: true }),
    ]),
  };
}

test('an older browser answers as this one does', async () => {
  const tab = openOtherTab();
  const { AbortSignal, URL, Element } = tab.window;
  const lacking: [object, string][] = [
    [AbortSignal, 'any'],
    [URL, 'parse'],
    [URL, 'canParse'],
    [Element.prototype, 'checkVisibility'],
  ];
  // The replacements are assigned with `??=`, so they take effect only where nothing is left.
  for (const [owner, name] of lacking) Reflect.deleteProperty(owner, name);
  // Shows that the methods are really gone; otherwise the comparison below would test the browser
  // against itself.
  expect(() => answers(tab.window)).toThrow();
  await tab.load('/src/lib/olderBrowsers.ts');
  expect(answers(tab.window)).toEqual(answers(window));
  tab.close();
});
