/*
 * Makes a board through the API with the cookies of a signed-in page and gives back a function
 * that asks the server afresh at each call, so that a test can check what the interface has really
 * stored.
 */
import type { Page } from '@playwright/test';
import type { Board } from '../src/contract/boards.ts';

/** Gives what reads the titles of its cards. */
export async function createBoard(page: Page, title: string) {
  const cookies = await page.context().cookies();
  const token = cookies.find(({ name }) => name === 'csrf_token')?.value ?? '';
  const answer = await page.request.post('/api/boards', {
    data: { title, color: 'teal', template: 'simple', language: 'en' },
    headers: { 'X-CSRF-Token': token },
  });
  const { board } = (await answer.json()) as { board: Board };
  return async () => {
    const now = await page.request.get(`/api/boards/${board.id}`);
    return ((await now.json()) as { board: Board }).board.cards.map((card) => card.title);
  };
}
