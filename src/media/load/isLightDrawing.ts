// A drawing of a thousand letters can ask for any amount of work: a group that is used ten times in a group that is used
// ten times, and so on. Browsers have no limit for that, and the page stands still for good.

const MAX_BYTES = 10_000_000;
/** Elements that are drawn once more because something refers to them. */
const MAX_COPIES = 10_000;

/** Drawings within drawings, and ways of writing a reference that are not looked through here. */
const hidden = /data:(?!image\/(png|jpe?g|gif|webp)[;,])[^,]{0,99},|\\|var\(/i;

/** The attributes with the values of an animation. */
const animated = /^(to|from|by|values)$/;

/** What a declaration or attribute refers to. */
interface References {
  /** Drawn once for the element. */
  once: string[];
  /** Handed down to everything inside, and drawn for each of it. */
  each: string[];
}

function readReferences(declarations: string): References {
  const found: References = { once: [], each: [] };
  for (const declaration of declarations.split(';')) {
    const ids = [...declaration.matchAll(/#([^\s'")#;,]+)/g)].map(([, id = '']) => id);
    const isHandedDown =
      declaration.includes('url(') && !/^\s*(clip-path|mask|filter)\s*:/.test(declaration);
    found[isHandedDown ? 'each' : 'once'].push(...ids);
  }
  return found;
}

/** What style sheets refer to, by the class, id or tag to which they apply it; null when that is hard to tell. */
function readStyles(drawing: Document): Map<string, References[]> | null {
  const found = new Map<string, References[]>();
  for (const { textContent } of drawing.querySelectorAll('style')) {
    const rules = (textContent ?? '').replace(/\/\*.*?\*\//gs, '');
    if (!rules.includes('url(')) continue;
    if (rules.includes('@')) return null;
    for (const [, selectors = '', body = ''] of rules.matchAll(/([^{}]*)\{([^{}]*)\}/g)) {
      if (!body.includes('url(')) continue;
      for (const selector of selectors.split(',').map((part) => part.trim())) {
        if (!/^[.#]?[\w-]+$/.test(selector)) return null;
        found.set(selector, [...(found.get(selector) ?? []), readReferences(body)]);
      }
    }
  }
  return found;
}

/** How many elements are drawn, with every use of each; infinite when something contains itself. */
function countDrawn(drawing: Document, styles: Map<string, References[]>): number {
  const byId = new Map<string, Element>();
  for (const element of drawing.querySelectorAll('[id]')) {
    if (!byId.has(element.id)) byId.set(element.id, element);
  }
  const counted = new Map<Element, number>();

  const sum = (ids: readonly string[]) =>
    ids.reduce((total, id) => {
      const target = byId.get(id);
      // Colours cost nothing, however many things have them.
      return target && !target.localName.endsWith('Gradient') ? total + count(target) : total;
    }, 0);

  const count = (element: Element): number => {
    const known = counted.get(element);
    if (known !== undefined) return known;
    // Stands while its own parts are counted: whoever meets it there contains itself.
    counted.set(element, Number.POSITIVE_INFINITY);
    const { id, classList, localName, attributes } = element;
    // An animation would hand it down from the element around it.
    if ([...attributes].some(({ name, value }) => animated.test(name) && value.includes('url('))) {
      return Number.POSITIVE_INFINITY;
    }
    const selectors = [localName, `#${id}`, ...[...classList].map((name) => `.${name}`)];
    const references = [
      ...selectors.flatMap((selector) => styles.get(selector) ?? []),
      ...[...attributes].map(({ name, value }) =>
        readReferences(name === 'style' ? value : `${name}:${value}`),
      ),
    ];
    let drawn = 1 + sum(references.flatMap(({ once }) => once));
    for (const child of element.children) drawn += count(child);
    drawn *= 1 + sum(references.flatMap(({ each }) => each));
    counted.set(element, drawn);
    return drawn;
  };
  return count(drawing.documentElement);
}

/** Whether a drawing (SVG) can be shown without holding up the page. */
export async function isLightDrawing(file: Blob): Promise<boolean> {
  if (file.size > MAX_BYTES) return false;
  const source = await file.text();
  if (hidden.test(source)) return false;
  const drawing = new DOMParser().parseFromString(source, 'image/svg+xml');
  const styles = readStyles(drawing);
  if (styles === null) return false;
  try {
    const elements = drawing.querySelectorAll('*').length;
    return countDrawn(drawing, styles) <= elements + MAX_COPIES;
  } catch {
    // Nested too deeply even for counting.
    return false;
  }
}
