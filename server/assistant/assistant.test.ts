/*
 * Pins what the assistant's functions return for fixed English and Persian input, from reading a
 * due time to quoting messages, sorting them and answering the advisor. Expected dates rest on one
 * fixed clock, and the conversation and category tests share one list of messages, so a change to
 * either shifts expected values in several places. Two tests also measure real time, to keep huge
 * input from taking a second or more.
 */
import { expect, test } from 'vitest';
import { analyzeAction } from './actions';
import { answerAdvisor } from './advisorAnswers';
import { planBoard } from './boardPlans';
import { categorize } from './categories';
import { answerAboutConversation } from './conversationAnswers';
import { findMoment } from './language/moments';
import { rewriteNote } from './notes';
import { suggestTexts } from './suggestions';
import { summarizeUnread } from './summaries';

// A Friday, 12:00 in Tehran.
const now = Date.parse('2027-01-01T08:30:00Z');
/**
 * A text without a moment gives undefined here, because the optional chain turns the null of
 * findMoment into it.
 */
const inTehran = (text: string) => findMoment(text, now, 'Asia/Tehran')?.dueAt;

// Tehran is 3:30 ahead of UTC, so 05:30Z is 9:00 there, the hour expected when a text names a day
// and no time. “at 9” moves to the next day because the clock already stands at noon. A time in
// the past, a text without a time and a number too large for a date must give no moment.
test.each([
  ['Send it tomorrow', '2027-01-02T05:30:00.000Z'],
  ['tomorrow at 5 pm', '2027-01-02T13:30:00.000Z'],
  ['Monday 10:15', '2027-01-04T06:45:00.000Z'],
  ['in 20 minutes', '2027-01-01T08:50:00.000Z'],
  // Past for today.
  ['at 9', '2027-01-02T05:30:00.000Z'],
  ['فردا ساعت ۱۰ بفرست', '2027-01-02T06:30:00.000Z'],
  ['پنج‌شنبه عصر', '2027-01-07T05:30:00.000Z'],
  ['دو ساعت پیش', undefined],
  ['The report is finished', undefined],
  ['in 9999999999999999999 hours', undefined],
])('%s is due at %s', (text, dueAt) => expect(inTehran(text)).toBe(dueAt));

/**
 * The ids run from 1 to 8 in the order of the list, and the tests below expect them by number; a
 * message put in the middle would shift those after it.
 */
const messages = [
  'Hi!',
  'Shall we meet on Thursday at the harbour?',
  'We decided to take the early train',
  'Please bring the tickets',
  'The train leaves at nine',
  'تصمیم گرفتیم جمعه برویم',
  'لطفاً کلیدها را بیاور',
  'کلید خانه زیر گلدان است',
].map((text, place) => ({ id: place + 1, text }));

// In “missed”, message 2 is the question, 4 and 7 are the requests, and of the remaining 1, 3, 5,
// 6 and 8 just the last three are quoted. That is why the expected ids are not in ascending order
// there.
test.each([
  ['ask', 'When does the train leave?', [3, 5]],
  ['find', 'کلیدها کجاست؟', [7, 8]],
  ['decisions', 'Which decisions were made?', [3, 6]],
  ['tasks', '', [4, 7]],
  ['missed', '', [2, 4, 7, 5, 6, 8]],
  ['ask', 'Who won the match?', []],
] as const)('%s "%s" quotes the messages %j', (mode, question, ids) => {
  const answer = answerAboutConversation(mode, question, messages);
  // Reads the ids back out of the [m…] marks, so the test holds the choice and order of the
  // messages and leaves the wording of headings free.
  expect([...answer.matchAll(/\[m(\d+)\]/g)].map((match) => Number(match[1]))).toEqual(ids);
});

test('a Persian summary names photos and calls in Persian', () => {
  const texts = ['کلید خانه زیر گلدان است', '[photo]', '[voice message]', '[call]'];
  const excerpts = texts.map((text, id) => ({ id, text }));
  // The ids start at 0 here. None of the four texts is a question or a request, so they share the
  // “latest” section, which keeps three and drops message 0.
  expect(answerAboutConversation('missed', 'چه خبر؟', excerpts)).toBe(
    '**تازه‌ترین‌ها**\n\n- [عکس] [m1]\n- [پیام صوتی] [m2]\n- [تماس] [m3]',
  );
});

test('a summary puts first what presses', () => {
  const texts = ['lunch was nice', 'Can you call me? It is urgent!', 'Where is Ali?'];
  const summary = summarizeUnread(
    texts.map((text, messageId) => ({ messageId, text })),
    false,
  );
  expect(summary.category).toBe('urgent');
  // The urgent message comes before the question although both are questions, and just its first
  // sentence is quoted.
  expect(summary.text).toMatch(
    /^3 new messages\. Urgent: “Can you call me\?” Asked: “Where is Ali\?”/,
  );
  // The text is 2000 characters long, so this holds the upper limit of a summary.
  const long = summarizeUnread([{ messageId: 1, text: 'word '.repeat(400) }], true);
  expect(long.text?.length).toBeLessThanOrEqual(220);
});

test('suggestions are distinct, in the language of the conversation, and start from its last message', () => {
  const ask = { dialogId: 1, tone: 'normal', level: 3, count: 4, draft: '' } as const;
  const answers = suggestTexts({
    ...ask,
    mode: 'reply',
    context: [{ role: 'them', text: 'Shall we meet on Thursday?' }],
  });
  // The day is taken over from the last message, which shows that the reply is not a fixed phrase.
  expect(answers[0]).toBe('Yes, Thursday works for me.');
  expect(new Set(answers).size).toBe(4);
  const persian = suggestTexts({ ...ask, mode: 'rewrite', draft: 'سلام ، خوبی', context: [] });
  // Rewriting removes the space before the Persian comma and closes the sentence with a full stop.
  expect(persian[0]).toBe('سلام، خوبی.');
  // The draft ends in words that the earlier message also has, “at the”, so the expected
  // continuation is what follows them there, without the words already typed.
  const [ghost] = suggestTexts({
    ...ask,
    mode: 'continue',
    draft: 'see you at the',
    context: [{ role: 'me', text: 'We wait at the harbour gate' }],
  });
  expect(ghost).toBe('harbour gate');
});

test('categories that exist are filled before new ones are made', () => {
  const sorted = categorize(
    messages.map((message) => ({ ...message, fromMe: false })),
    [{ name: 'Harbour', summary: 'Where we meet' }],
  );
  // Message 2 also has signs of the topic “Plans” (“meet”, “Thursday”), yet the existing category
  // wins through the keyword in its name.
  expect(sorted.find(({ name }) => name === 'Harbour')?.messageIds).toEqual([2]);
  expect(sorted.find(({ name }) => name === 'Travel')?.messageIds).toEqual([3, 4, 5]);
  // No message may land in two categories, so the joined ids must hold no duplicates.
  const ids = sorted.flatMap(({ messageIds }) => messageIds);
  expect(new Set(ids).size).toBe(ids.length);
});

test('an action keeps the tokens that stand for names', () => {
  // Has the form of a placeholder for a name: 0x and 32 hexadecimal digits. It must come through
  // unchanged in the title, or the name could not be put back.
  const token = `[ENTITY_0x${'ab'.repeat(16)}]`;
  const found = analyzeAction(`Hello. Please call ${token} tomorrow.`, now, 'UTC');
  // The greeting and “Please” fall away from the title. Only the day is named, so 9:00 is assumed
  // and the time is marked as needing confirmation.
  expect(found).toMatchObject({
    hasAction: true,
    title: `call ${token} tomorrow.`,
    dueAt: '2027-01-02T09:00:00.000Z',
    needsTimeConfirmation: true,
  });
  // Each of these holds a word that often opens a request, but asks for nothing that could be
  // done.
  for (const text of ['I never forget a face', 'Oh please, tomorrow!', 'لطفاً آرام باش']) {
    expect(analyzeAction(text, now, 'UTC')).toEqual({ hasAction: false });
  }
});

// The context covers three sources: commitments, a board card and a conversation. The clock stands
// at 08:30 UTC on January 1, so the card and the rent are overdue while the call at 18:00 is still
// to come.
test('the advisor answers from its context, and proposes what the app can read', () => {
  const context = JSON.stringify({
    preferredLanguage: 'en',
    activeCommitments: [
      { title: 'Call Ali', dueAt: '2027-01-01T18:00:00Z', priority: 'normal' },
      { title: 'Pay rent', dueAt: '2026-12-31T09:00:00Z', priority: 'urgent' },
    ],
    boardMemories: [
      {
        board: 'Trip',
        url: '/chat/boards/7',
        source: 'board_card',
        dueAt: '2026-12-30T12:00:00.000Z',
        isDone: false,
        excerpt: 'Buy a tent; Status: Open',
      },
    ],
    recentConversationsHistory: [
      {
        dialog: 'Harbour club',
        recentMessages: [
          '[2026-12-30T10:00:00.000Z] Ali: The boat leaves at noon [source: /chat/4?message=9]',
        ],
      },
    ],
  });
  const ask = (prompt: string) =>
    answerAdvisor({ prompt, context, history: [], timezone: 'UTC' }, now);
  expect(ask('When does the boat leave?')).toBe(
    '**Harbour club**\n\n- Ali: The boat leaves at noon [↗](/chat/4?message=9)',
  );
  // Earliest first across both sources: the card of December 30 precedes the rent of December 31.
  // The exclamation mark stands for the urgent priority, and the commitment has no link because it
  // has no address.
  const late = [
    '- Buy a tent: Dec 30, 2026 (overdue) [↗](/chat/boards/7)',
    '- Pay rent: Dec 31, 2026, 9:00 AM (overdue) ❗',
  ];
  expect(ask('Which tasks are overdue?')).toBe(`**What is due**\n\n${late.join('\n')}`);
  // What is overdue still counts as due today and stays ahead of what is to come.
  expect(ask('What is due today?')).toContain(`${late[1]}\n- Call Ali: Jan 1, 2027`);
  // Reminder words inside a quoted decision are material to summarize, so they must not lead to a
  // proposed action.
  expect(
    ask('Summarize the decision "Remind me to call Ali tomorrow". Cite sources.'),
  ).not.toContain('ACTION');
  expect(ask('Please write a formal letter')).toContain('I cannot write letters');
  // The pattern reads up to the first closing brace, so a brace inside the title would cut the
  // JSON short. That is why “{call}” is expected back as “{call)”.
  const [, reminder] =
    /ACTION:CREATE_REMINDER:(\{[^}]*\})/.exec(ask('Remind me to {call} Ali tomorrow at 9')) ?? [];
  expect(JSON.parse(reminder ?? '')).toEqual({
    title: '{call) Ali tomorrow at 9',
    dueAt: '2027-01-02T09:00:00.000Z',
    priority: 'normal',
  });
});

test('a note is rewritten as its task says', () => {
  // Puts the task into the surrounding prompt, so both cases rewrite the same note and differ by
  // the task line alone.
  const note = (task: string) =>
    rewriteNote(`Rules\nTask: ${task}\nTitle: Trip\n<note>\nbook the hotel. call Ali.\n</note>`);
  expect(note('Turn this note into an actionable Markdown checklist.')).toBe(
    '- [ ] book the hotel.\n- [ ] call Ali.',
  );
  expect(note('Improve clarity, grammar and flow')).toBe('Book the hotel. Call Ali.');
});

test.each(['\n', '\r', '1', '- '])('100 KB of %j hold nobody up', (sign) => {
  // Dividing by the length of the sign keeps the input at 100,000 characters for “- ” too, which
  // is repeated 50,000 times.
  const excerpt = sign.repeat(100_000 / sign.length);
  const lists = [{ id: 'todo', title: 'To do', archived: false }];
  const frame = { title: 'Home', description: '', color: 'teal', archived: false } as const;
  const start = performance.now();
  expect(
    planBoard({ ...frame, lists, cards: [] }, { prompt: 'Plan', excerpt, now }).operations,
  ).toEqual([]);
  // A pattern that backtracks over repeated signs would take time that grows with the square of
  // the length, and would break this limit.
  expect(performance.now() - start).toBeLessThan(1000);
});

test('thousands of opening quotes are read at once, and what is quoted asks for nothing', () => {
  const ask = (prompt: string) =>
    answerAdvisor({ prompt, context: '{}', history: [], timezone: 'UTC' }, Date.now());
  const start = performance.now();
  // None of these quotes is ever closed, so a search for the closing one could run to the end from
  // each of them.
  ask('“'.repeat(100_000));
  expect(performance.now() - start).toBeLessThan(1000);
  // Quoted words are expected to count as a mere “this”: the reminder inside the quotes must not
  // change the answer.
  expect(ask('What about “remind me” now?')).toBe(ask('What about this now?'));
});
