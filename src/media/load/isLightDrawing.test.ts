/*
 * Checks `isLightDrawing` with SVG files put together from strings. The first table holds drawings
 * that must pass although they are large or refer to something many times; the second holds those
 * whose references multiply, never end or cannot be followed.
 */
import { expect, test } from 'vitest';
import { isLightDrawing } from './isLightDrawing';

const draw = (content: string) =>
  new Blob([`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9">${content}</svg>`]);

/** Each level shows the one below it ten times. */
const nested = (show: (id: string) => string, wrap: string, levels: number) =>
  Array.from(
    { length: levels },
    (_, level) => `<${wrap} id="a${level + 1}">${show(`a${level}`).repeat(10)}</${wrap}>`,
  ).join('');

/**
 * The lowest level, on which `nested` builds. It counts as 2 elements; with `use`, 'a1' comes to 1
 * + 10 × (1 + 2) = 31 and 'a2' to 321, so nine levels reach billions.
 */
const dot = '<g id="a0"><rect width="5" height="5"/></g>';
const gradient = '<linearGradient id="sky"><stop stop-color="#fff"/></linearGradient>';
const use = (id: string) => `<use href="#${id}"/>`;
/**
 * Unlike `use`, a fill is handed down to everything inside, so its cost multiplies with the
 * content of the element.
 */
const fill = (id: string) => `<rect fill="url(#${id})"/>`;

// Size alone is no reason to refuse: the limit is the number of elements in the file plus 10,000
// copies. The 500 uses of 'a0' add 1,500 to the count, well within it.
test.each([
  ['a plain drawing', '<path d="M0 0h9"/>'.repeat(20_000)],
  ['a symbol that is used again', dot + use('a0').repeat(500)],
  ['a gradient', `${gradient}${fill('sky').repeat(500)}`],
  ['a gradient by class', `<style>.a,.b{fill:url(#sky)}</style>${gradient}<rect class="a"/>`],
  [
    'a large drawing in one colour and one frame',
    `${gradient}<clipPath id="frame"><rect/></clipPath>
     <g fill="url(#sky)" clip-path="url(#frame)">${'<path d="M0 0h9"/>'.repeat(20_000)}</g>`,
  ],
  ['a photo within', '<image href="data:image/png;base64,AA=="/>'],
])('%s is shown', async (_, content) => {
  expect(await isLightDrawing(draw(content))).toBe(true);
});

// The last two are refused by their text alone, before anything is parsed.
test.each([
  ['groups in groups', dot + nested(use, 'g', 9) + use('a9')],
  ['patterns in patterns', dot + nested(fill, 'pattern', 9) + fill('a9')],
  [
    'patterns that a group hands down',
    `${dot}${nested((id) => `<g fill="url(#${id})">${'<rect/>'.repeat(9)}</g>`, 'pattern', 4)}`,
  ],
  [
    'patterns by class',
    `<style>${Array.from({ length: 9 }, (_, at) => `.a${at}{fill:url(#a${at})}`).join('')}</style>
     ${dot}${nested((id) => `<rect class="${id}"/>`, 'pattern', 9)}`,
  ],
  [
    'references that an animation puts in',
    `${dot}${nested((id) => `<use><set attributeName="href" to="#${id}"/></use>`, 'g', 9)}`,
  ],
  ['a pattern that an animation puts in', '<g><set attributeName="fill" to="url(#a9)"/></g>'],
  ['a group that contains itself', `<g id="a">${use('a')}</g>`],
  ['a drawing within', '<image href="data:image/svg+xml,%3Csvg/%3E"/>'],
  ['a reference in disguise', '<rect style="fill:u\\72l(#a9)"/>'],
])('%s would hold up the page', async (_, content) => {
  expect(await isLightDrawing(draw(content))).toBe(false);
});
