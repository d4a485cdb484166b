/*
 * Changes boards through the HTTP API alone, without a page. All calls go through `send`, which
 * adds the token and unwraps the JSON answer. `makeBoard` creates a board, fills up its lists and
 * then adds cards in batches through `change`, carrying the board of the latest answer along,
 * since each update names the version it builds on.
 */
import type { APIRequestContext } from '@playwright/test';
import type { Board, BoardOperation } from '../src/contract/boards.ts';

const LISTS = 10;
const CARDS = 100;

/** Talks to the server as another device of the account that is signed in, with `bench` as its CSRF token. */
export class OtherDevice {
  constructor(private readonly request: APIRequestContext) {}

  private async send(method: string, path: string, data?: object) {
    const headers = { 'X-CSRF-Token': 'bench' };
    const answer = await this.request.fetch(path, { method, headers, data });
    return (await answer.json()) as { board: Board };
  }

  async change(boardId: string, ...operations: BoardOperation[]): Promise<Board> {
    const path = `/api/boards/${boardId}`;
    // Reads the version afresh, so a caller needs only the id and may have missed changes made
    // elsewhere. All operations then travel as one plan in a single request.
    const { version } = (await this.send('GET', path)).board;
    const operation: BoardOperation = { type: 'applyPlan', operations };
    return (await this.send('PATCH', path, { version, operation })).board;
  }

  async enter(): Promise<void> {
    const account = { username: 'ada', password: 'ada keeps this', aiConsentVersion: 99 };
    await this.send('POST', '/api/_control', { account });
  }

  /** 1,000 cards, as a large team keeps them. */
  async makeBoard(): Promise<Board> {
    const details = { title: 'Year', color: 'teal', template: 'simple', language: 'en' };
    let { board } = await this.send('POST', '/api/boards', details);
    // Counts the lists the board already has, so only the missing ones are added, one per request
    // with the version from the answer before.
    while (board.lists.length < LISTS) {
      const path = `/api/boards/${board.id}`;
      const operation = { type: 'addList', title: 'Later' };
      ({ board } = await this.send('PATCH', path, { version: board.version, operation }));
    }
    for (const { id: listId } of board.lists) {
      // The remainders vary the cards in a repeatable way. Card 7 gets a title of 12 + 2 × 9 = 30
      // characters, no labels, no due date, its description sentence seven times and no cover.
      const cards = Array.from(
        { length: CARDS },
        (_, place): BoardOperation => ({
          type: 'addCard',
          listId,
          title: 'A task with as many words as people need for it'.slice(0, 12 + (place % 5) * 9),
          labels: place % 3 === 0 ? ['red', 'blue'] : [],
          dueDate: place % 2 === 0 ? '2030-05-01' : null,
          description: 'All that has to be known about it. '.repeat(place % 8),
          cover: place % 10 === 0 ? 'amber' : null,
        }),
      );
      for (let at = 0; at < CARDS; at += 20) {
        board = await this.change(board.id, ...cards.slice(at, at + 20));
      }
    }
    return board;
  }
}
