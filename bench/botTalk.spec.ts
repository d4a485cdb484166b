/*
 * Measures what the page of a bot conversation does when a poll is answered. The route handler
 * stands in for the server: it keeps the messages, counts the polls and decides from that count
 * what each answer brings. While one answer takes effect, the handler reads the work of the page
 * and counts the changes of its elements. The test itself only waits until enough replies have
 * been measured.
 */
import type { BotConversationPage, BotMessage } from '../src/contract/bots.ts';
import { test } from './release.ts';
import { ownWork, workOf } from './workOf.ts';

const MESSAGES = 1000;
const PAGE = 60;
const REPLIES = 8;
/** Long enough for all that an answer sets off. */
const SETTLED_MS = 400;

function messageAt(n: number): BotMessage {
  const isOwn = n % 2 === 0;
  return {
    id: `m${String(n).padStart(6, '0')}`,
    role: isOwn ? 'user' : 'bot',
    text: isOwn
      ? `What is still missing? ${n}`
      : `**${n} things** are packed.\n\n- gloves\n- the \`thin\` shell\n\nWhat shall we do?`,
    createdAt: new Date(Date.UTC(2026, 0, 1) + n * 600_000).toISOString(),
    buttons: isOwn ? [] : [{ label: 'Add both', value: '/add' }],
  };
}

test('talking to a bot', async ({ context, benchPage, report }) => {
  await benchPage.evaluate(() => window.fillConversation(1));
  await benchPage.close();
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  // Its own time: on a busy machine the page waits as well.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });

  const messages = Array.from({ length: MESSAGES }, (_, n) => messageAt(n));
  const replies: number[] = [];
  const changes: number[] = [];
  // Drives the whole course, so the handler raises it before its first await.
  let polls = 0;
  await page.route('**/api/bots/talk/welcome_bot/messages?*', async (route) => {
    // In turn: a question arrives and the bot begins to work, nothing is new, the reply arrives.
    const turn = polls % 3;
    const isFirst = polls === 0;
    polls += 1;
    // The length of the list is the number of the next message: poll 1 adds 1,000, which is even
    // and so a question, poll 2 adds nothing, and poll 3 adds 1,001, the reply of the bot.
    if (!isFirst && turn !== 2) messages.push(messageAt(messages.length));
    const answer: BotConversationPage = {
      messages: isFirst ? messages : messages.slice(-PAGE),
      hasMore: !isFirst,
      consentVersion: 1,
      activeRun: { id: 'run', status: turn === 0 ? 'succeeded' : 'running' },
    };
    // Started before the answer is given and awaited after it, so that the changes it causes fall
    // into the time watched. That wait also sets how long the work is counted.
    const watched = page.evaluate((ms) => {
      let count = 0;
      const observer = new MutationObserver((records) => {
        count += records.length;
      });
      const screen = document.querySelector('.bot-talk') ?? document.body;
      observer.observe(screen, { subtree: true, childList: true, attributes: true });
      return new Promise<number>((resolve) => setTimeout(() => resolve(count), ms));
    }, SETTLED_MS);
    const before = await workOf(devtools, ownWork);
    await route.fulfill({ json: answer });
    const changed = await watched;
    const work = (await workOf(devtools, ownWork)) - before;
    // Poll 0 has the same turn as a reply but brings the whole conversation, so it is left out.
    if (turn === 0 && !isFirst) replies.push(work);
    if (turn === 2) changes.push(changed);
  });
  await page.goto('/chat/bots/talk/welcome_bot');
  while (replies.length < REPLIES) await page.waitForTimeout(500);
  // The page goes on polling, so a handler may still be at work here; its errors must not fail the
  // test.
  await page.unrouteAll({ behavior: 'ignoreErrors' });

  // With eight replies, the value at place 4 is the fifth smallest, which a single slow reply
  // cannot move far.
  const sorted = replies.sort((a, b) => a - b);
  await report([
    {
      name: 'A reply of a bot arrives among 1,000 messages',
      value: sorted[REPLIES >> 1] ?? Number.NaN,
      unit: 'ms',
      limit: 16,
    },
    {
      name: '… nothing new arrives: changes of the page',
      value: Math.max(...changes),
      unit: '',
      limit: 0,
    },
  ]);
});
