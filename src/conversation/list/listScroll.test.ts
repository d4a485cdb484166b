import { afterEach, expect, test } from 'vitest';
import { ListScroll, type ScrollState } from './listScroll';

afterEach(() => document.body.replaceChildren());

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
    onChange: (next) => {
      state = next;
    },
    onNearStart: () => undefined,
    onDay: () => undefined,
    onPlace: () => undefined,
  });
  scroll.settle();
  expect(list.scrollTop).toBe(600);

  above?.style.setProperty('height', '200px');
  newest?.style.setProperty('height', '400px');
  list.scrollTop = 200;
  scroll.onScroll();
  expect(state.follows).toBe(true);
  scroll.settle();
  expect(list.scrollTop).toBe(300);

  list.scrollTop -= 50;
  scroll.onScroll();
  expect(state.follows).toBe(false);
});
