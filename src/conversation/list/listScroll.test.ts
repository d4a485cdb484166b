/*
 * Puts ListScroll over small hand-made lists and measures, in a real layout, where the rows end
 * up. No component stands in between: a test changes the DOM and then calls settle, onScroll,
 * holdRow or release itself. Where a scroll listener is attached, the browser's own scroll events
 * reach the class too, so a correction that is undone or made twice by them shows in the measured
 * place.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { ListScroll, type ScrollState } from './listScroll';

// The tests find their list by its position in the body, so one left behind would be measured in
// place of the next.
afterEach(() => document.body.replaceChildren());

const nothing = {
  onChange: () => undefined,
  onNearStart: () => undefined,
  onDay: () => undefined,
  onPlace: () => undefined,
};

test('what is read stays where it is when the bars over the list change', async () => {
  document.body.innerHTML = `
    <div style="height: 300px; overflow: auto; scroll-padding-top: 117px">
      <div style="padding-top: 117px">
        <div data-mid="1" style="height: 600px"></div>
        <div data-mid="2" style="height: 600px"></div>
      </div>
    </div>`;
  const list = document.body.firstElementChild as HTMLElement;
  // Row 2 begins at 117 + 600 = 717, so 40 pixels below the edge of the list means a scrollTop of
  // 677.
  const scroll = new ListScroll(list, { id: '2', offset: 40 }, nothing);
  list.addEventListener('scroll', () => scroll.onScroll());
  const place = () =>
    (list.querySelector('[data-mid="2"]')?.getBoundingClientRect().top ?? 0) -
    list.getBoundingClientRect().top;
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  scroll.settle();
  await painted();
  for (const room of ['73px', '150px']) {
    list.style.scrollPaddingTop = room;
    (list.firstElementChild as HTMLElement).style.paddingTop = room;
    await painted();
    // Row 2 begins at 673 now, and at 750 the next time, so settle has to end at a scrollTop of
    // 633, then 710.
    scroll.settle();
    expect(place()).toBe(40);
    // The correction causes a scroll event of its own, which must not be taken for the reader's.
    await painted();
    expect(place()).toBe(40);
  }
});

test.each([
  ['the browser keeps no place', 'none'],
  ['the browser lets go of the place', 'auto'],
])('whoever turns the phone goes on in the same line: %s', async (_, anchoring) => {
  // With the width, the rows get other margins.
  document.body.innerHTML = `
    <style>
      [data-mid] { font: 20px/20px monospace; overflow-wrap: anywhere }
      [data-wide] [data-mid] { padding-inline: 10px; margin-block-end: 3px }
    </style>
    <div style="inline-size: 200px; block-size: 300px; overflow: auto; overflow-anchor: ${anchoring}">
      ${[1, 2, 3, 4, 5, 6].map((id) => `<div data-mid="${id}">${'word '.repeat(200)}</div>`).join('')}
    </div>`;
  const list = document.querySelector('div') as HTMLElement;
  const scroll = new ListScroll(list, { id: '1', offset: 0 }, nothing);
  list.addEventListener('scroll', () => scroll.onScroll());
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  // The share of row 4 that has gone past the upper edge. Pixels would not do, as the text wraps
  // to another height with another width.
  const readPart = () => {
    const { top, height } = (
      list.querySelector('[data-mid="4"]') as HTMLElement
    ).getBoundingClientRect();
    return (list.getBoundingClientRect().top - top) / height;
  };
  scroll.settle();
  await painted();
  const row = list.querySelector('[data-mid="4"]') as HTMLElement;
  list.scrollTop += row.getBoundingClientRect().top - list.getBoundingClientRect().top;
  list.scrollTop += row.offsetHeight / 2;
  // The scroll event has to reach onScroll, which captures the new place, before the width
  // changes.
  await painted();
  await painted();
  for (const width of ['600px', '200px', '600px']) {
    list.style.inlineSize = width;
    list.toggleAttribute('data-wide', width === '600px');
    await painted();
    scroll.settle();
    await painted();
    await painted();
    expect(readPart()).toBeCloseTo(0.5, 1);
  }
});

test('what comes in above a held row moves it neither once nor twice, however late it is drawn', async () => {
  document.body.innerHTML = `
    <div style="height: 300px; overflow: auto">
      <div data-mid="1" style="height: 600px"></div>
      <div data-mid="3" style="height: 40px"></div>
      <div data-mid="4" style="height: 900px"></div>
    </div>`;
  const list = document.body.firstElementChild as HTMLElement;
  const row = list.querySelector('[data-mid="3"]') as HTMLElement;
  const scroll = new ListScroll(list, { id: '3', offset: 0 }, nothing);
  list.addEventListener('scroll', () => scroll.onScroll());
  const place = () => row.getBoundingClientRect().top - list.getBoundingClientRect().top;
  const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  scroll.settle();
  await painted();
  await painted();
  // From here the browser's own anchoring is off until the next scroll event; otherwise both it
  // and settle could make up for the 500 pixels. Row 3 moves from 600 to 1100, and scrollTop has
  // to follow once.
  scroll.holdRow(3);
  row.insertAdjacentHTML('beforebegin', '<div data-mid="2" style="height: 500px"></div>');
  await painted();
  scroll.settle();
  await painted();
  expect(place()).toBe(0);
});

test('rows that get other heights take nobody away from the newest message; the reader may leave it', () => {
  document.body.innerHTML = `
    <div style="height: 300px; overflow: auto">
      <div data-mid="1" style="height: 600px"></div>
      <div data-mid="2" data-message-row style="height: 300px"></div>
    </div>`;
  const list = document.body.firstElementChild as HTMLElement;
  const [above, newest] = [...list.children] as HTMLElement[];
  let state: ScrollState = { follows: true, seesNewest: true };
  const scroll = new ListScroll(list, null, {
    ...nothing,
    onChange: (next) => {
      state = next;
    },
  });
  scroll.settle();
  expect(list.scrollTop).toBe(600);

  above?.style.setProperty('height', '200px');
  newest?.style.setProperty('height', '400px');
  // 900 pixels of rows have become 600. The list moves up to 200, but as its height changed too,
  // onScroll does not take that for the reader; settle then goes to 600 - 300 = 300.
  list.scrollTop = 200;
  scroll.onScroll();
  expect(state.follows).toBe(true);
  scroll.settle();
  expect(list.scrollTop).toBe(300);

  // The height is the same as at the last scroll now, so these 50 pixels are the reader's.
  list.scrollTop -= 50;
  scroll.onScroll();
  expect(state.follows).toBe(false);
});

describe('where a quick scroll ends before the rows there are drawn', () => {
  let asked = 0;
  let list: HTMLElement;
  let scroll: ListScroll;

  // The upper 900 pixels have no data-mid, like rows not drawn yet. The list goes from its end at
  // 1500 to 0, finds no row to remember, and asks once for what is before message 3.
  beforeEach(() => {
    document.body.innerHTML = `
      <div style="height: 300px">
        <section style="height: 300px; overflow: auto">
          <div style="height: 900px"></div>
          <div data-mid="3" style="height: 900px"></div>
        </section>
      </div>`;
    list = document.querySelector('section') as HTMLElement;
    asked = 0;
    const onNearStart = () => {
      asked += 1;
    };
    scroll = new ListScroll(list, null, { ...nothing, onNearStart });
    scroll.settle();
    list.scrollTop = 0;
    scroll.onScroll();
  });

  const addPage = () => {
    list.insertAdjacentHTML('afterbegin', '<div data-mid="1" style="height: 900px"></div>');
    scroll.settle();
  };

  test('another pull asks for older messages, though the list is at its very top', () => {
    expect(asked).toBe(1);
    addPage();
    expect(list.scrollTop).toBe(0);
    // The first row is now 1 and not 3, so the pause between two requests from the same first row
    // does not apply.
    scroll.release(true);
    expect(asked).toBe(2);
  });

  test('the place is known as soon as they are drawn, and kept', () => {
    expect(scroll.currentPlace()).toBeNull();
    list.firstElementChild?.setAttribute('data-mid', '2');
    scroll.onRowsDrawn();
    expect(scroll.currentPlace()).toMatchObject({ id: '2', offset: 0 });
    addPage();
    // Browsers do not anchor at scrollTop 0, so keepPlace has to add the 900 pixels itself.
    expect(list.scrollTop).toBe(900);
  });
});
