import svgpath from 'svgpath';

const ALPHABET = 'abcdefghijklmnopqrstuvwxyz';

function parse(source) {
  const root = { name: 'svg', attributes: '', children: [] };
  const open = [root];
  for (const [, closes, name, attributes, empty] of source.matchAll(
    /<(\/?)([a-zA-Z]+)([^>]*?)(\/?)>/g,
  )) {
    if (closes) {
      open.pop();
      continue;
    }
    const node = { name, attributes, children: [] };
    open.at(-1).children.push(node);
    if (!empty) open.push(node);
  }
  return root;
}

const write = ({ name, attributes, children }) =>
  `<${name}${attributes}>${children.map(write).join('')}</${name}>`;

/** The renderer follows a `use` only one step, so each becomes the path that it means. */
function resolveUses(source) {
  let resolved = source;
  for (let previous = ''; previous !== resolved; ) {
    previous = resolved;
    resolved = resolved.replace(/<use href="#(\w+)" id="(\w+)"\/>/g, (use, from, id) => {
      const path = new RegExp(`<path id="${from}" d="([^"]*)"/>`).exec(resolved);
      return path ? `<path id="${id}" d="${path[1]}"/>` : use;
    });
  }
  return resolved;
}

/** The absolute segments of a path, each as its letter and its points. */
function segmentsOf(d) {
  const segments = [];
  svgpath(d)
    .abs()
    .unarc()
    .unshort()
    .iterate(([letter, ...numbers], _, x, y) => {
      if (letter === 'H') segments.push(['L', [numbers[0], y]]);
      else if (letter === 'V') segments.push(['L', [x, numbers[0]]]);
      else {
        const points = [];
        for (let at = 0; at < numbers.length; at += 2) points.push([numbers[at], numbers[at + 1]]);
        segments.push([letter, ...points]);
      }
    });
  return segments;
}

function boxOf(segments) {
  const points = segments.flatMap(([, ...found]) => found);
  const xs = points.map(([x]) => x);
  const ys = points.map(([, y]) => y);
  return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
}

const touch = (a, b) => a[0] <= b[2] && b[0] <= a[2] && a[1] <= b[3] && b[1] <= a[3];

/** One path often holds both eyes and the mouth: what does not touch becomes a piece of its own. */
function piecesOf(d) {
  const outlines = [];
  for (const segment of segmentsOf(d)) {
    if (segment[0] === 'M') outlines.push([]);
    outlines.at(-1).push(segment);
  }
  const pieces = [];
  for (const outline of outlines) {
    let piece = { segments: outline, box: boxOf(outline) };
    for (const other of pieces.filter(({ box }) => touch(box, piece.box))) {
      pieces.splice(pieces.indexOf(other), 1);
      const segments = [...other.segments, ...piece.segments];
      piece = { segments, box: boxOf(segments) };
    }
    pieces.push(piece);
  }
  return pieces.sort((a, b) => a.box[0] - b.box[0] || a.box[1] - b.box[1]);
}

const round = (value) => Math.round(value * 100) / 100;

const writePath = (segments, bend) =>
  segments
    .map(
      ([letter, ...points]) => letter + points.map((point) => bend(...point).map(round)).join(' '),
    )
    .join('');

const stay = (x, y) => [x, y];

/**
 * Takes a vector apart into shapes, numbered from the back to the front. The pieces of one path are called `7a`,
 * `7b` …, from left to right; `7` means them all.
 */
export function takeApart(source) {
  const shapes = [];
  const definitions = [];
  const visit = (node, inherited) => {
    for (const child of node.children) {
      if (child.name === 'defs' || child.name === 'clipPath') definitions.push(write(child));
      else if (child.name === 'g' && !child.attributes.includes('clip-path')) {
        visit(child, `${inherited}${child.attributes}`);
      } else {
        const number = `${shapes.length}`;
        const d = child.name === 'path' ? / d="([^"]*)"/.exec(child.attributes)?.[1] : undefined;
        const pieces = d === undefined ? [] : piecesOf(d);
        const names =
          pieces.length > 1 ? pieces.map((_, at) => `${number}${ALPHABET[at]}`) : [number];
        shapes.push({
          number,
          inherited,
          attributes: child.attributes.replace(/ d="[^"]*"/, ''),
          markup: pieces.length === 0 ? write(child) : undefined,
          pieces: names.map((name, at) => ({ name, ...pieces[at] })),
        });
      }
    }
  };
  visit(parse(resolveUses(source)), '');
  return { shapes, definitions: definitions.join('') };
}

/** One frame of a picture: says how its shapes are moved, and draws them. */
export class Frame {
  #moves = new Map();
  #bends = new Map();
  #bendAll = stay;
  #hidden = new Set();
  #behind = new Map();
  #front = [];

  constructor(vector) {
    this.vector = vector;
  }

  /** Moves shapes; of several moves of one shape the first one is applied first. */
  move(names, { x = 0, y = 0, turn = 0, grow = 1, at = [64, 64], fade = 1 }) {
    const [width, height] = Array.isArray(grow) ? grow : [grow, grow];
    const [cx, cy] = at;
    const transform =
      `translate(${round(x + cx)} ${round(y + cy)})rotate(${round(turn)})` +
      `scale(${round(width * 100) / 100} ${round(height * 100) / 100})translate(${-cx} ${-cy})`;
    for (const name of [names].flat()) {
      const moves = this.#moves.get(`${name}`) ?? [];
      moves.push(`transform="${transform}" opacity="${round(fade)}"`);
      this.#moves.set(`${name}`, moves);
    }
  }

  /** Changes the outline itself: `bend` says where a point goes. Without names it bends the whole picture. */
  bend(bend, names) {
    if (names === undefined) this.#bendAll = bend;
    else for (const name of [names].flat()) this.#bends.set(`${name}`, bend);
  }

  /** Another copy of shapes, in front of everything. */
  copy(numbers, move) {
    const shapes = this.vector.shapes.filter(({ number }) =>
      [numbers].flat().map(String).includes(number),
    );
    const frame = new Frame({ shapes, definitions: '' });
    for (const { number } of shapes) frame.move(number, move);
    this.#front.push(frame.draw());
  }

  /** A piece as it was drawn, to be placed again. */
  plain(name) {
    for (const { attributes, pieces } of this.vector.shapes) {
      const piece = pieces.find((found) => found.name === name);
      if (piece) return `<path${attributes} d="${writePath(piece.segments, stay)}"/>`;
    }
    throw new Error(`There is no piece ${name}.`);
  }

  /** A streak of light that runs over a shape, `progress` from 0 to 1. */
  shine(number, progress, strength = 0.75) {
    if (progress <= 0 || progress >= 1) return;
    const { pieces } = this.vector.shapes[number];
    const outline = pieces.map(({ segments }) => writePath(segments, stay)).join('');
    const x = -50 + progress * 210;
    const markup =
      `<clipPath id="shine${number}"><path d="${outline}"/></clipPath><g clip-path="url(#shine${number})">` +
      `<path d="M${x} -10h16l-30 150h-16zM${x + 22} -10h6l-30 150h-6z" fill="#fff" opacity="${strength}"/></g>`;
    const moves = this.#moves.get(`${number}`) ?? [];
    this.#front.push(moves.reduce((inner, move) => `<g ${move}>${inner}</g>`, markup));
  }

  hide(names) {
    for (const name of [names].flat()) this.#hidden.add(`${name}`);
  }

  /** Adds a drawing in front of everything, or behind the shape with this number. */
  add(markup, behind) {
    if (behind === undefined) this.#front.push(markup);
    else this.#behind.set(`${behind}`, (this.#behind.get(`${behind}`) ?? '') + markup);
  }

  #wrap(markup, name) {
    return (this.#moves.get(name) ?? []).reduce((inner, move) => `<g ${move}>${inner}</g>`, markup);
  }

  #drawShape({ number, inherited, attributes, markup, pieces }) {
    if (this.#hidden.has(number)) return '';
    const drawn = pieces
      .filter(({ name }) => name === number || !this.#hidden.has(name))
      .map(({ name, segments }) => {
        if (segments === undefined) return this.#bendMarkup(markup);
        const bend = this.#bends.get(name) ?? this.#bends.get(number) ?? this.#bendAll;
        const path = `<path${attributes} d="${writePath(segments, bend)}"/>`;
        return name === number ? path : this.#wrap(path, name);
      });
    return this.#wrap(`<g${inherited}>${drawn.join('')}</g>`, number);
  }

  #bendMarkup(markup) {
    if (this.#bendAll === stay) return markup;
    return markup.replace(
      / d="([^"]*)"/g,
      (_, d) => ` d="${writePath(segmentsOf(d), this.#bendAll)}"`,
    );
  }

  draw() {
    const shapes = this.vector.shapes.map(
      (shape) => (this.#behind.get(shape.number) ?? '') + this.#drawShape(shape),
    );
    return this.#bendMarkup(this.vector.definitions) + shapes.join('') + this.#front.join('');
  }
}
