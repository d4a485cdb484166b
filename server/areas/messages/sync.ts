/*
 * Lets a client catch up with its own journal: bootstrap gives the cursor to start from, and
 * events returns what came after it, page by page.
 */
import type { JournalPage } from '../../../src/contract/journal.ts';
import { type Api, answer, limitParam, requireUserId } from '../../http.ts';
import { journalAfter, lastSequence } from '../../journal.ts';

export function addSyncRoutes(api: Api): void {
  api.get('/api/sync/bootstrap', (call) => {
    const userId = requireUserId(call);
    return answer(call, { userId, cursor: lastSequence(call.get('world'), userId) });
  });

  api.get('/api/sync/events', (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    // Missing or unreadable input becomes 0, -5 becomes 0 and 7.9 becomes 7.
    const after = Math.max(0, Math.trunc(Number(call.req.query('after'))) || 0);
    const events = journalAfter(world, userId, after, limitParam(call, 200));
    // After 100, a page of 200 events reaches 300; with a last sequence of 350 there is more. An
    // empty page ends the paging.
    const hasMore = events.length > 0 && after + events.length < lastSequence(world, userId);
    return answer<JournalPage>(call, { events, hasMore });
  });
}
