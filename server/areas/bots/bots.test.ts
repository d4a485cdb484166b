/*
 * Drives the bots area through its HTTP API, as a client would, and checks the answers and the
 * codes of refusals. Each test starts in a fresh world, registers the accounts it needs and then
 * talks to the server's bots or publishes one of its own. Registering makes the new account the
 * acting one, so tests with several people switch back through controlServer, which also moves the
 * server's clock. The helpers at the top wrap the calls that tests share; node and edge, further
 * down, build small workflows by hand.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiDelete, apiGet, apiPatch, apiPost, apiPut } from '@/api/client';
import { createStep } from '@/bots/workflow/graph';
import { botTemplates } from '@/bots/workflow/templates';
import type { Board, BoardSummary } from '@/contract/boards';
import type {
  BotBuildProgress,
  BotCollectedRecord,
  BotConversationPage,
  BotDetail,
  BotInboxEntry,
  BotPreviewResult,
  BotProfile,
  BotRun,
  BotSummary,
  BotWebhookToken,
} from '@/contract/bots';
import type { WorkflowDefinition } from '@/contract/botWorkflow';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

// Without this, a second test could not take the handle my_helper again, and the count of bots in
// the directory would depend on the order of tests.
beforeEach(enterFreshWorld);

const HOUR = 3_600_000;
/**
 * Picks from the English templates. The cast hides the undefined that an unknown id would give, so
 * the id must exist.
 */
const flowOf = (id: string) =>
  botTemplates(false).find((template) => template.id === id)?.flow as WorkflowDefinition;

/**
 * Version 1 is what a freshly published bot has, so most calls need not name it. The operation id
 * is new for each call; a test that wants a repeat must pass the same one twice.
 */
const say = (handle: string, text: string, consentVersion = 1, operationId = crypto.randomUUID()) =>
  apiPost(`/api/bots/talk/${handle}/messages`, { text, consentVersion, operationId });

/**
 * Throws on an empty answer, so that callers can read the page without checking for undefined.
 */
async function pageOf(handle: string, query = ''): Promise<BotConversationPage> {
  const page = await apiGet<BotConversationPage>(`/api/bots/talk/${handle}/messages${query}`);
  if (page === undefined) throw new Error('No page');
  return page;
}

/**
 * Relies on a page listing its messages from oldest to newest.
 */
async function lastWordOf(handle: string): Promise<string | undefined> {
  return (await pageOf(handle)).messages.at(-1)?.text;
}

async function inbox(): Promise<BotInboxEntry[]> {
  const answer = await apiGet<{ conversations: BotInboxEntry[] }>('/api/bots/conversations');
  return answer?.conversations ?? [];
}

/**
 * The handle is fixed by default, so two calls in one test collide unless the second names
 * another.
 */
async function ownBot(definition: WorkflowDefinition, handle = 'my_helper'): Promise<BotDetail> {
  const request = { name: 'Helper', handle, definition, language: 'en' };
  const answer = await apiPost<{ bot: BotDetail }>('/api/bots', request);
  return (answer as { bot: BotDetail }).bot;
}

/**
 * Sends the draft version held in the given detail. After a later save, the caller has to pass a
 * detail with the new number.
 */
const publish = (bot: BotDetail, visibility = 'public') =>
  apiPost(`/api/bots/${bot.id}/publish`, { version: bot.draftVersion, visibility });

test('every template stands in the directory in both languages, and answers as it says', async () => {
  await registerTestAccount({ username: 'mary', displayName: 'Mary' });
  const find = async (q: string) =>
    (await apiGet<{ bots: BotSummary[] }>(`/api/bots/directory?q=${encodeURIComponent(q)}`))?.bots;
  // The server adds each template once per language, so twenty bots stand for ten templates.
  expect(await find('')).toHaveLength(20);
  // The search takes the @ and ignores case. The Persian bot is found too because its handle
  // contains the same words.
  expect((await find('@WELCOME_BOT'))?.map(({ handle }) => handle)).toEqual([
    'welcome_bot',
    'welcome_bot_fa',
  ]);
  // The order matters for memory_bot: /note can only give back what /save stored before it.
  const talks: [handle: string, text: string, answer: RegExp][] = [
    ['welcome_bot', '/start', /^Hello Mary! Welcome\.$/],
    // What a person writes may look like a placeholder, and stays as it is.
    ['welcome_bot', '{{user.username}}', /^You said: \{\{user\.username\}\}$/],
    ['welcome_bot_fa', 'سلام', /^پیام شما: سلام$/],
    ['faq_bot', 'What PRICE is it?', /current pricing/],
    ['ai_bot', 'The meeting is over. We went home.', /^In short: The meeting is over\.$/],
    ['search_bot', 'how do I learn Python', /The Python Tutorial/],
    ['research_bot', 'which food is healthy', /Healthy diet/],
    ['memory_bot', '/save buy milk', /^Note saved\.$/],
    ['memory_bot', '/note', /^buy milk$/],
  ];
  // One at a time, since each check reads the newest message of the talk, and two rows for the
  // same bot would otherwise mix.
  for (const [handle, text, answer] of talks) {
    await say(handle, text);
    expect(await lastWordOf(handle)).toMatch(answer);
  }
  expect((await pageOf('search_bot')).messages.at(-1)?.sources?.[0]?.url).toMatch(/^https:/);
  // This bot listens to commands only, so plain text finds no trigger. Its profile tells the same
  // through acceptsMessages.
  await expect(say('memory_bot', 'hello')).rejects.toMatchObject({
    serverCode: 'BOT_TRIGGER_NOT_FOUND',
  });
  const profile = await apiGet<{ bot: BotProfile }>('/api/bots/talk/memory_bot');
  expect(profile?.bot).toMatchObject({ acceptsMessages: false, canEdit: false });
  expect(profile?.bot.commands.map(({ command }) => command)).toEqual(['save', 'note']);
});

test('a message counts once, and only for the version that was agreed to', async () => {
  await registerTestAccount();
  // The published version is 1, so consent to version 0 does not cover it.
  await expect(say('welcome_bot', 'Hi', 0)).rejects.toMatchObject({
    serverCode: 'BOT_CONSENT_REQUIRED',
  });
  const operationId = crypto.randomUUID();
  await say('welcome_bot', 'Hi', 1, operationId);
  // The same operation again is accepted but does nothing more: one message and one reply remain,
  // not two of each.
  await say('welcome_bot', 'Hi', 1, operationId);
  const page = await pageOf('welcome_bot');
  expect(page.messages.map(({ role }) => role)).toEqual(['user', 'bot']);
  expect(page).toMatchObject({ consentVersion: 1, activeRun: { status: 'succeeded' } });
});

test('the inbox shows what is new, and keeps pins and archive apart for each person', async () => {
  await registerTestAccount();
  expect(await inbox()).toEqual([]);
  await say('welcome_bot', 'One');
  await say('welcome_bot', 'Two');
  const path = '/api/bots/talk/welcome_bot';
  // Two separate requests show that a change of one preference leaves the other as it was: the
  // entry below is both pinned and archived.
  await apiPatch(`${path}/preferences`, { pinned: true });
  await apiPatch(`${path}/preferences`, { archived: true });
  // Each of the two messages got a reply. Only those replies count as unread, so the number is 2
  // and not 4.
  const [entry] = await inbox();
  expect(entry).toMatchObject({
    ...{ handle: 'welcome_bot', unreadCount: 2, archived: true, pinnedAt: expect.any(String) },
    lastMessage: { role: 'bot', text: 'You said: Two' },
  });
  // The talk holds four messages: One, its reply, Two, its reply. A limit of 2 gives the newest
  // pair, still in the order of time.
  const { messages } = await pageOf('welcome_bot', '?limit=2');
  expect(messages.map(({ text }) => text)).toEqual(['Two', 'You said: Two']);
  // The message named by before is itself left out, so this page holds the first pair and nothing
  // is older. The empty object only says that a second message is there.
  const older = await pageOf('welcome_bot', `?limit=2&before=${messages[0]?.id}`);
  expect(older).toMatchObject({ hasMore: false, messages: [{ text: 'One' }, {}] });
  // Reading up to the first reply leaves the second one unread.
  await apiPost(`${path}/read`, { messageId: older.messages[1]?.id });
  expect((await inbox())[0]?.unreadCount).toBe(1);
  await apiDelete(`${path}/messages`);
  // Clearing the talk takes the consent with it, so the person has to agree again before writing.
  expect(await pageOf('welcome_bot')).toMatchObject({ messages: [], consentVersion: null });
  // The new account is now the acting one and must see nothing of the talk above.
  await registerTestAccount();
  expect(await inbox()).toEqual([]);
});

test('questions are answered one after another, and a command begins anew', async () => {
  const mary = await registerTestAccount();
  const bot = await ownBot(flowOf('lead'));
  // This workflow saves records, and the bot has no grant for that yet. Publishing works once the
  // owner has given it.
  await expect(publish(bot)).rejects.toMatchObject({ serverCode: 'BOT_CAPABILITIES_NOT_GRANTED' });
  await apiPut(`/api/bots/${bot.id}/grants`, { ...bot.grants, records: true });
  await publish(bot);
  await registerTestAccount();
  await say('my_helper', '/start');
  // The run stops at the question and goes on with the next message, which it takes as the answer.
  expect((await pageOf('my_helper')).activeRun?.status).toBe('awaiting');
  await say('my_helper', 'Peter');
  expect(await lastWordOf('my_helper')).toBe('What is your email?');
  // Sent while the bot waits for an email. The command is not taken as the answer; it cancels the
  // waiting run and starts another at the first question.
  await say('my_helper', '/start');
  expect(await lastWordOf('my_helper')).toBe('What is your name?');
  await say('my_helper', 'Paul');
  await say('my_helper', 'paul@example.org');
  expect(await lastWordOf('my_helper')).toBe('Thank you Paul! We have your details.');
  // Records and runs are for the team, and the visitor is the acting account until here.
  await controlServer({ actAs: mary.id });
  const found = await apiGet<{ records: BotCollectedRecord[] }>(`/api/bots/${bot.id}/records`);
  // Peter's run was cancelled before its end, so it left no record.
  expect(found?.records.map(({ data }) => data)).toEqual([
    { name: 'Paul', email: 'paul@example.org' },
  ]);
  const runs = await apiGet<{ runs: BotRun[] }>(`/api/bots/${bot.id}/runs`);
  // The newest run comes first: Paul's, then the one that the second /start cut off.
  expect(runs?.runs.map(({ status }) => status)).toEqual(['succeeded', 'cancelled']);
});

test('waits and schedules do their work at its time, however late somebody asks', async () => {
  await registerTestAccount();
  // The steps are edited in place below, so the test works on a copy.
  const schedule = structuredClone(flowOf('schedule'));
  const [trigger, reply] = schedule.nodes;
  Object.assign(trigger?.config ?? {}, { minutes: 60 });
  // Half an hour, put between the trigger and the reply. It is shorter than the hour between two
  // firings, so the runs do not overlap.
  const wait = { ...createStep('delay', 2), id: 'wait', config: { seconds: 1800 } };
  schedule.nodes.push(wait);
  schedule.edges = [
    { from: trigger?.id ?? '', to: 'wait', branch: 'next' },
    { from: 'wait', to: reply?.id ?? '', branch: 'next' },
  ];
  await publish(await ownBot(schedule));
  // Opening the talk makes this person somebody the schedule can write to.
  await apiPost('/api/bots/talk/my_helper/open', {});
  // In one leap to 3:01. The trigger fires at 1:00, 2:00 and 3:00, and the replies are due at
  // 1:30, 2:30 and 3:30. So two messages are there and the third run still sleeps.
  await controlServer({ moveClock: 3 * HOUR + 60_000 });
  const { messages, activeRun } = await pageOf('my_helper');
  expect(activeRun?.status).toBe('sleeping');
  expect(messages).toHaveLength(2);
  const [first, second] = messages.map(({ createdAt }) => Date.parse(createdAt));
  // Messages carry the time at which they were due. If they carried the time of the request, the
  // difference would be near zero.
  expect((second ?? 0) - (first ?? 0)).toBe(HOUR);
});

test('cards land on a board that everybody who talks to the bot can read', async () => {
  await registerTestAccount();
  // The line break and the blank after it become a single space in the title of the card.
  await say('board_bot', 'Fix the\n lamp');
  expect(await lastWordOf('board_bot')).toBe('Your card was added to the board.');
  // The person has made no board, so the first one listed is the bot's, shared with them as a
  // viewer through the talk.
  const [summary] = (await apiGet<{ boards: BoardSummary[] }>('/api/boards'))?.boards ?? [];
  const answer = await apiGet<{ board: Board }>(`/api/boards/${summary?.id}`);
  expect(answer?.board).toMatchObject({ role: 'viewer', cards: [{ title: 'Fix the lamp' }] });
});

test('a bot does not say that it has added a card to an archived list', async () => {
  await registerTestAccount();
  const request = { title: 'Repairs', color: 'teal', template: 'simple', language: 'en' };
  const { board } = (await apiPost<{ board: Board }>('/api/boards', request)) as { board: Board };
  const listId = board.lists[0]?.id;
  const flow = structuredClone(flowOf('board'));
  const step = flow.nodes.find(({ type }) => type === 'board');
  // The step has to name a real board and list, which exist only since the request above.
  Object.assign(step?.config ?? {}, { boardId: board.id, listId });
  const bot = await ownBot(flow);
  await apiPut(`/api/bots/${bot.id}/grants`, { ...bot.grants, boards: [board.id] });
  await publish(bot);
  // Done after publishing, so that the list was still open when the workflow was checked and the
  // trouble shows up only in the run.
  const operation = { type: 'updateList', id: listId, archived: true };
  await apiPatch(`/api/boards/${board.id}`, { version: board.version, operation });
  await say('my_helper', 'Fix the lamp');
  const { messages, activeRun } = await pageOf('my_helper');
  // The run ends at the board step, so the reply that would confirm the card is never sent.
  expect(messages.map(({ text }) => text)).toEqual(['Fix the lamp']);
  expect(activeRun?.status).toBe('failed');
});

test('a draft is written by one device at a time, and by nobody without the right', async () => {
  const mary = await registerTestAccount();
  const peter = await registerTestAccount({ username: 'peter' });
  // Peter was registered last and is the acting account; the bot has to belong to Mary.
  await controlServer({ actAs: mary.id });
  const bot = await ownBot(flowOf('welcome'));
  const path = `/api/bots/${bot.id}`;
  // A handle belongs to one bot, even when the same owner asks again.
  await expect(ownBot(flowOf('welcome'))).rejects.toMatchObject({ serverCode: 'BOT_HANDLE_TAKEN' });
  const { definition, name } = bot;
  const save = (version: number) => apiPatch(path, { version, definition, name, description: '' });
  // The draft begins at version 1 and this save makes it 2. A second device that still holds 1 is
  // then refused and cannot overwrite the change.
  await save(1);
  await expect(save(1)).rejects.toMatchObject({ status: 409, serverCode: 'BOT_DRAFT_CHANGED' });
  await apiPost(`${path}/members`, { username: '@peter', role: 'viewer' });
  await controlServer({ actAs: peter.id });
  // Version 2 is the current one, so the refusal comes from Peter's role and not from a stale
  // number.
  await expect(save(2)).rejects.toMatchObject({ serverCode: 'BOT_READ_ONLY' });
  await expect(publish({ ...bot, draftVersion: 2 })).rejects.toMatchObject({
    serverCode: 'BOT_OWNER_REQUIRED',
  });
  await registerTestAccount();
  // To a stranger, the bot looks as if it did not exist, which gives away less than a refusal for
  // lack of rights.
  await expect(apiGet(path)).rejects.toMatchObject({ serverCode: 'BOT_NOT_FOUND' });
});

/**
 * Fixed ids let the edges name their steps. The given config is laid over the defaults of the
 * type, so a case spells out only what matters to it.
 */
const node = (id: string, type: Parameters<typeof createStep>[0], config: object = {}) => {
  const step = createStep(type, 0);
  return { ...step, id, config: { ...step.config, ...config } };
};
const edge = (from: string, to: string, branch = 'next') => ({ from, to, branch });

// Each row gives the expected code, the steps and the edges. Several rows have no trigger at all
// and still expect another code, so they also pin down which problem is reported first. The
// condition has its true branch connected and the other one open.
test.each([
  ['BOT_TRIGGER_NOT_CONNECTED', [node('a', 'trigger')], []],
  [
    'BOT_NODE_NOT_CONNECTED',
    [node('a', 'trigger'), node('b', 'reply'), node('c', 'reply')],
    [edge('a', 'b')],
  ],
  [
    'BOT_BRANCH_NOT_CONNECTED',
    [node('a', 'trigger'), node('b', 'condition'), node('c', 'reply')],
    [edge('a', 'b'), edge('b', 'c', 'true')],
  ],
  [
    'BOT_WORKFLOW_CYCLE',
    [node('a', 'reply'), node('b', 'reply')],
    [edge('a', 'b'), edge('b', 'a')],
  ],
  ['INVALID_BOT_CONNECTION', [node('a', 'reply'), node('b', 'trigger')], [edge('a', 'b')]],
  ['INVALID_BOT_VARIABLE', [node('a', 'reply', { text: '{{memory.gone}}' })], []],
  ['INVALID_BOT_TEMPLATE', [node('a', 'reply', { text: 'Hello {{user.name' })], []],
  ['INVALID_BOT_SCHEDULE', [node('a', 'trigger', { kind: 'schedule', minutes: 4 })], []],
  ['INVALID_BOT_BOARD', [node('a', 'trigger'), node('b', 'board')], [edge('a', 'b')]],
  [
    'BOT_HTTP_HOST_NOT_APPROVED',
    [node('a', 'trigger'), node('b', 'http', { url: 'https://example.org' })],
    [edge('a', 'b')],
  ],
])('a workflow with %s cannot be tried', async (serverCode, nodes, edges) => {
  await registerTestAccount();
  // The stored bot has a workflow that works; the broken one travels only in the preview request,
  // which brings its own definition.
  const bot = await ownBot(flowOf('welcome'));
  const preview = { definition: { v: 1, nodes, edges }, text: 'Hi', trigger: 'message' };
  await expect(apiPost(`/api/bots/${bot.id}/preview`, preview)).rejects.toMatchObject({
    serverCode,
  });
});

test('a preview answers without leaving a trace, and an idea becomes a workflow that runs', async () => {
  await registerTestAccount();
  const bot = await ownBot(flowOf('welcome'));
  const preview = (definition: WorkflowDefinition, text: string) =>
    apiPost<BotPreviewResult>(`/api/bots/${bot.id}/preview`, {
      ...{ definition, text, trigger: 'message' },
    });
  // A preview does not wait for answers: the one text serves for each question, so the name
  // becomes "/start". Empty objects hold the length of the lists without fixing their content.
  expect(await preview(flowOf('lead'), '/start')).toMatchObject({
    replies: [{}, {}, { text: 'Thank you /start! We have your details.' }],
    trace: [{ status: 'succeeded' }, { status: 'simulated' }, {}, { status: 'simulated' }, {}],
  });
  // The preview has opened no talk.
  expect(await inbox()).toEqual([]);
  const build = async (prompt: string) => {
    const request = { prompt, definition: bot.definition, consent: true };
    const { buildId } = (await apiPost<{ buildId: string }>(
      `/api/bots/${bot.id}/generate`,
      request,
    )) as { buildId: string };
    const poll = () => apiGet<BotBuildProgress>(`/api/bots/${bot.id}/builds/${buildId}`);
    // The clock has not moved yet, so the build must still be running. The five seconds that
    // follow are more than it takes.
    expect(await poll()).toEqual({ status: 'running' });
    await controlServer({ moveClock: 5000 });
    return poll();
  };
  const idea = 'A bot that asks customers for their name and phone, and saves a record';
  const built = (await build(idea))?.result?.definition as WorkflowDefinition;
  expect(built.nodes.map(({ type }) => type)).toEqual([
    ...['trigger', 'question', 'question', 'record', 'reply'],
  ]);
  // Texts in quotation marks become the questions, in their order. The braces are dropped, so that
  // they cannot be read as a placeholder.
  const quoted = (await build('Ask “Which {size}?” and “How many?”, then save it'))?.result;
  // Steps without a prompt give undefined here and are filtered out.
  expect(quoted?.definition.nodes.map(({ config }) => config.prompt).filter(Boolean)).toEqual([
    'Which size?',
    'How many?',
  ]);
  // No workflow can be made from this text. The build is accepted all the same and reports its
  // failure only when polled.
  expect(await build('???')).toEqual({ status: 'failed', errorCode: 'BOT_AI_PLAN_INVALID' });
  // The generated workflow is run as well, because a list of the right step types does not prove
  // that they are connected.
  expect((await preview(built, '/start'))?.replies[1]?.text).toBe('What is your phone number?');
});

test('a webhook needs its newest token, and counts each operation once', async () => {
  await registerTestAccount();
  const bot = await ownBot(flowOf('webhook'));
  // Publishing would be refused without this grant, as the workflow stores what it receives.
  await apiPut(`/api/bots/${bot.id}/grants`, { ...bot.grants, records: true });
  await publish(bot);
  const newToken = () =>
    apiPost<BotWebhookToken>(`/api/bots/${bot.id}/webhook`, {}) as Promise<BotWebhookToken>;
  const old = await newToken();
  // Asking again replaces the token, so the old one must stop working.
  const { path, token } = await newToken();
  const call = async (key: string) => {
    // Plain fetch instead of the API client: the caller is an outside service that has nothing but
    // the token.
    const headers = { 'x-osmire-bot-token': key, 'Content-Type': 'application/json' };
    const body = JSON.stringify({ operationId: 'order-7', text: 'Paid' });
    return (await fetch(path, { method: 'POST', headers, body })).status;
  };
  // Old token, new token, then the same operation repeated. The repeat also gets 200, so a sender
  // that tries again sees success, but the talk below holds one message.
  expect([await call(old.token), await call(token), await call(token)]).toEqual([401, 200, 200]);
  expect((await pageOf('my_helper')).messages.map(({ text }) => text)).toEqual(['Event recorded.']);
});

test('a bot does not use AI for somebody who keeps it off, and says why', async () => {
  await registerTestAccount();
  await apiPut('/api/ai/account-preferences', { enabled: false });
  await say('ai_bot', 'Hello there');
  const { messages, activeRun } = await pageOf('ai_bot');
  // The person's message stays in the talk, and no reply follows it.
  expect(messages).toHaveLength(1);
  expect(activeRun?.status).toBe('failed');
});

test('Python runs apart from the machine, where the machine can do that', async ({ skip }) => {
  await registerTestAccount();
  const catalog = () => apiGet<{ pythonAvailable: boolean }>('/api/bots/catalog');
  // Python is off until the server is told otherwise.
  expect(await catalog()).toEqual({ pythonAvailable: false });
  await controlServer({ allowPython: true });
  // Allowing it is not enough: the machine also needs bwrap. Without it the rest is skipped, not
  // failed.
  if ((await catalog())?.pythonAvailable !== true) skip('There is no bwrap.');
  const bot = await ownBot(flowOf('welcome'));
  const run = async (body: string) => {
    // The body lands on a single indented line, so several statements have to be joined with
    // semicolons.
    const code = `import os, socket\ndef main(data):\n    ${body}`;
    const nodes = [
      node('a', 'trigger'),
      node('b', 'python', { code }),
      node('c', 'reply', { text: '{{steps.b.value}}' }),
    ];
    const definition = { v: 1, nodes, edges: [edge('a', 'b'), edge('b', 'c')] };
    const preview = { definition, text: 'Hi', trigger: 'message' };
    const path = `/api/bots/${bot.id}/preview`;
    return (await apiPost<BotPreviewResult>(path, preview))?.replies[0]?.text;
  };
  // Printed output must not mix with the returned value, and a dict comes back as JSON text.
  expect(await run('print("noise"); return {"said": data["value"]}')).toBe('{"said": "Hi"}');
  // The sum is 0 only if PATH is empty or unset and /home does not exist; either one seen from
  // inside would make it larger.
  expect(await run('return len(os.environ.get("PATH", "")) + os.path.exists("/home")')).toBe('0');
  // The code must not reach the network, and a loop without end must be stopped with a code of its
  // own.
  await expect(run('socket.create_connection(("1.1.1.1", 53), 1)')).rejects.toMatchObject({
    serverCode: 'BOT_PYTHON_FAILED',
  });
  await expect(run('while True: pass')).rejects.toMatchObject({ serverCode: 'BOT_PYTHON_TIMEOUT' });
});

test('a draft full of blanks between braces is refused at once, and holds nobody else up', async () => {
  await registerTestAccount();
  const step = {
    ...createStep('reply', 0),
    config: { text: `{{${' '.repeat(3900)}`, buttons: [] },
  };
  const start = performance.now();
  await expect(ownBot({ v: 1, nodes: [step], edges: [] })).rejects.toMatchObject({
    serverCode: 'INVALID_BOT_TEMPLATE',
  });
  // The server handles requests on one thread, so a slow check would stop everybody else. The
  // limit is wide enough for a slow machine.
  expect(performance.now() - start).toBeLessThan(2000);
});
