/*
 * Tests the bot editor in a real browser against the test server, through the buttons, fields and
 * dialogs a person would use. `flowOf` makes a workflow, `open` creates a bot with it, and `show`
 * mounts the workspace behind a link and waits for the saved draft. Most tests then change
 * something on the screen and compare it with what `botsApi` reads from the server. Faults, held
 * requests and replaced answers stand in for slow networks, lost answers and other devices. Each
 * test starts with a new account, and the address, the query cache and the faults are reset
 * afterwards.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { BrowserRouter, Link, Route, Routes, useNavigate } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { botsApi } from '@/bots/botsApi';
import { BotWorkspace } from '@/bots/home/BotWorkspace';
import { connectSteps, createStep } from '@/bots/workflow/graph';
import { stepTypes } from '@/bots/workflow/steps';
import type { BotDetail } from '@/contract/bots';
import type { StepType, WorkflowDefinition, WorkflowStep } from '@/contract/botWorkflow';
import type { CurrentUser } from '@/contract/users';
import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { leaveThen, runBack } from '@/page/backNavigation';
import { isBusy } from '@/page/busy';
import { currentUserId, useAuthStore } from '@/session/authStore';
import { leaveAccount } from '@/session/leaveAccount';
import { holdRequests, serve } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { createBotEditor } from './state/botEditor';
import { followLeftDraft } from './state/leftDraft';

/**
 * The address of the test page itself. `show` changes it, so it is put back after each test.
 */
const startedAt = location.pathname + location.search;

beforeEach(async () => {
  // Wide enough for the layout that has the workflow menu and the AI button in the header, where
  // the tests look for them.
  await page.viewport(1100, 800);
  await signInNewAccount();
});
afterEach(async () => {
  history.replaceState(null, '', startedAt);
  // Otherwise a bot cached by one test could still be there in the next.
  queryClient.clear();
  await controlServer({ clear: true });
  vi.restoreAllMocks();
});

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Locators search anew at each use, so they can be defined before anything is rendered.
 */
const name = page.getByRole('textbox', { name: 'Step name' });
const saved = page.getByText('Saved draft');
const unsaved = page.getByText('Unsaved changes');
const leaving = page.getByRole('dialog', { name: 'Leave without saving?' });

/**
 * Makes a chain in the given order: 'trigger', 'reply', 'question' become three steps with the
 * connections trigger to reply and reply to question. The last step has no next one and passes the
 * flow on unchanged.
 */
function flowOf(...types: StepType[]): WorkflowDefinition {
  const nodes = types.map((type, place) => createStep(type, place));
  const empty: WorkflowDefinition = { v: 1, nodes, edges: [] };
  return nodes.reduce((flow, { id }, place) => {
    const next = nodes[place + 1];
    return next ? connectSteps(flow, id, next.id) : flow;
  }, empty);
}

/**
 * Stands for the rest of the app. Its button shows that the editor has really been left.
 */
function Elsewhere() {
  const navigate = useNavigate();
  return (
    <button type="button" onClick={() => navigate(-1)}>
      Go back
    </button>
  );
}

/** Opens the editor as the app does, with another screen before it. */
async function open(definition: WorkflowDefinition): Promise<BotDetail> {
  // The random part keeps the handles of different tests apart.
  const bot = await botsApi.create(
    'Helper',
    `bot_${crypto.randomUUID().slice(0, 8)}`,
    definition,
    'en',
  );
  await show(bot);
  return bot;
}

async function show(bot: BotDetail): Promise<void> {
  // Puts an entry before the editor into the history, which gives `history.back()` in the tests a
  // place to go.
  history.pushState(null, '', '/elsewhere');
  await render(
    <QueryClientProvider client={queryClient}>
      <BrowserRouter>
        <Link to={`/chat/7?tab=bots&bot=${bot.id}`}>Open bot</Link>
        <Link to="/elsewhere">Leave</Link>
        <div style={{ display: 'flex', flexDirection: 'column', height: 700 }}>
          <Routes>
            <Route path="/chat/7" element={<BotWorkspace dialogId={7} />} />
            <Route path="*" element={<Elsewhere />} />
          </Routes>
        </div>
      </BrowserRouter>
    </QueryClientProvider>,
  );
  await page.getByRole('link', { name: 'Open bot' }).click();
  // The tests begin with an editor that has loaded the bot and has nothing unsaved.
  await expect.element(saved).toBeVisible();
}

/**
 * The name of a card contains its title twice. Asking for both tells the card from buttons such as
 * 'Connect Send message output', which have it once.
 */
const cardOf = (title: string) =>
  page.getByRole('button', { name: new RegExp(`${title}.*${title}`) });

test('what is changed while a save is on its way stays, unsaved, and can still be undone', async () => {
  const bot = await open(flowOf('trigger', 'reply'));
  await cardOf('Send message').click();
  await name.fill('Greet');
  // Keeps the save on its way until `release` is called, so that the next words are typed in
  // between.
  const release = holdRequests(`/api/bots/${bot.id}`);
  await button('Save').click();
  await name.fill('Greet everybody');
  release();
  await expect.element(page.getByText('Draft saved.')).toBeVisible();
  await expect.element(unsaved).toBeVisible();
  await expect.element(name).toHaveValue('Greet everybody');
  // The server has the title from the moment of the save, not the one typed while it was held.
  expect((await botsApi.detail(bot.id)).definition.nodes[1]?.title).toBe('Greet');

  await button('Save').click();
  await expect.element(saved).toBeVisible();
  // The history reaches back past a save. 'Greet' now differs from the stored 'Greet everybody',
  // so the draft counts as unsaved again.
  await button('Undo').click();
  await expect.element(name).toHaveValue('Greet');
  await expect.element(unsaved).toBeVisible();
});

test('a bot that has lost its name cannot be saved, and its steps are not to blame', async () => {
  const flow = flowOf('trigger', 'reply');
  const bot = await botsApi.create('Helper', `bot_${crypto.randomUUID().slice(0, 8)}`, flow, 'en');
  // No screen is needed here: the editor is made directly and its state is read from the store.
  const { changeDraft, save, store } = createBotEditor(currentUserId() ?? 0, bot);
  // A single space counts as no name.
  changeDraft({ name: ' ' });
  await save();
  expect(store.getState()).toMatchObject({ error: 'Give the bot a name first.', isDirty: true });
});

test('a save whose answer is lost is not taken for another device', async () => {
  const bot = await open(flowOf('trigger', 'reply'));
  await cardOf('Send message').click();
  await name.fill('Greet');
  const path = `/api/bots/${bot.id}`;
  // Loses the answer to one PATCH. The editor has to find out by itself that its draft was stored.
  const lose = { path, method: 'PATCH', times: 1, kind: 'lose-answer' } as const;
  await controlServer({ fault: lose });
  await button('Save').click();
  await expect.element(saved).toBeVisible();
  // Now nothing at all is heard of it.
  await name.fill('Greet them');
  await controlServer({ fault: lose });
  // Here the read that could clear things up is refused too, so the editor cannot know whether
  // 'Greet them' was stored.
  await controlServer({ fault: { path, method: 'GET', times: 1, kind: 'refuse', status: 503 } });
  await button('Save').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Check your connection');
  await name.fill('Greet everybody');
  // Has to succeed whether or not the save before it arrived, and must not report a conflict with
  // another device.
  await button('Save').click();
  await expect.element(saved).toBeVisible();
  expect((await botsApi.detail(bot.id)).definition.nodes[1]?.title).toBe('Greet everybody');
});

test('what a refused session left unsaved is back when the same account opens the bot', async () => {
  const bot = await open(flowOf('trigger', 'reply'));
  await cardOf('Send message').click();
  await name.fill('Greet');
  // Kept from before the account is left, so that the very same user can be signed in again below.
  const { user, setAuthenticated, setUnauthenticated } = useAuthStore.getState();
  const left = leaveAccount('refused');
  setUnauthenticated();
  await left;
  // Without an account the editor is gone from the screen, so what comes back later cannot be its
  // old state.
  await expect.element(unsaved).not.toBeInTheDocument();

  setAuthenticated(user as CurrentUser);
  await expect.element(page.getByText('Your unsaved changes are back.')).toBeVisible();
  await button('Save').click();
  await expect.element(saved).toBeVisible();
  expect((await botsApi.detail(bot.id)).definition.nodes[1]?.title).toBe('Greet');
});

test('what was left unsaved outlives an editor that is closed before it is read', async () => {
  const bot = await open(flowOf('trigger', 'reply'));
  const userId = currentUserId() ?? 0;
  // Based on the bot's current `draftVersion`, but with one step instead of two, so there is
  // something to bring back.
  const left = { version: bot.draftVersion, draft: { ...bot, definition: flowOf('trigger') } };
  const secret = `bot-draft.${bot.id.toLowerCase()}`;
  await setAppSecret(userId, secret, JSON.stringify(left));
  // The second pair of brackets calls the clean-up at once, which closes the editor before the
  // stored draft can have been read.
  followLeftDraft(createBotEditor(userId, bot))();
  // That something is not removed cannot be waited for, so a late read gets 200 ms in which it
  // would show.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(await getAppSecret(userId, secret)).not.toBeNull();
});

test('a draft that another device has changed is not overwritten, and can be exported before it goes', async () => {
  const bot = await open(flowOf('trigger', 'reply'));
  await cardOf('Send message').click();
  await name.fill('Mine');
  // Three steps against the two on the screen, which later tells whose draft is shown.
  const theirs = flowOf('trigger', 'question', 'reply');
  const { name: botName, description } = bot;
  // Saved past the open editor, as another device would. The editor still holds version 1 and is
  // out of date from here on.
  await botsApi.save(bot.id, { version: 1, definition: theirs, name: botName, description });

  await button('Save').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('changed on another device');
  // Publishing must not be a way round the conflict: it is refused as well.
  await button('Publish').click();
  const publishing = page.getByRole('dialog', { name: 'Publish your bot' });
  await publishing.getByRole('button', { name: 'Publish bot' }).click();
  await expect.element(publishing.getByRole('alert')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Neither the save nor the attempt to publish has replaced the other draft.
  expect((await botsApi.detail(bot.id)).definition).toEqual(theirs);

  let exported: Blob | undefined;
  // Keeps the exported file for the test, while the muted click on the link prevents a real
  // download.
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    exported = blob as Blob;
    return 'blob:none';
  });
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => undefined);
  await button('Reload latest draft').click();
  await button('Export workflow').click();
  // The export holds the user's own title, although the server has the other draft.
  expect(await exported?.text()).toContain('"Mine"');
  await button('Reload draft').click();
  await expect.element(page.getByText('3 steps')).toBeVisible();
  await expect.element(saved).toBeVisible();
  // The steps before the reload belong to a draft that has been given up, so there is nothing to
  // undo.
  await expect.element(button('Undo')).toBeDisabled();
});

test('a version can be restored although another device has changed the draft meanwhile', async () => {
  const bot = await open(flowOf('trigger', 'reply'));
  await button('Publish').click();
  await button('Publish bot').click();
  await expect.element(page.getByText('Your bot is published.')).toBeVisible();
  const { name: botName, description } = bot;
  const definition = flowOf('trigger', 'question', 'reply');
  // Publishing has left the draft at version 1, so this save is accepted and the editor falls
  // behind.
  await botsApi.save(bot.id, { version: 1, definition, name: botName, description });

  await page.getByRole('tab', { name: 'Permissions' }).click();
  // Refused, because it names a draft version that is no longer current.
  await button('Restore draft').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('changed on another device');
  await page.getByRole('tab', { name: 'Workflow' }).click();
  // The refusal has brought the other draft into the editor, which now knows its version.
  await expect.element(page.getByText('3 steps')).toBeVisible();
  await page.getByRole('tab', { name: 'Permissions' }).click();
  // The same button works this time and brings back the two published steps.
  await button('Restore draft').click();
  await page.getByRole('tab', { name: 'Workflow' }).click();
  await expect.element(page.getByText('2 steps')).toBeVisible();
});

test('nobody leaves an unsaved bot without being asked', async () => {
  await open(flowOf('trigger', 'reply'));
  const address = location.href;
  await cardOf('Send message').click();
  await name.fill('Greet');
  expect(isBusy()).toBe(true);
  // Has to be cancelable; otherwise `preventDefault` has no effect and `defaultPrevented` stays
  // false.
  const closing = new Event('beforeunload', { cancelable: true });
  window.dispatchEvent(closing);
  expect(closing.defaultPrevented).toBe(true);

  // A link, the editor's own button, the browser's way back and the app's helper for leaving: each
  // has to end at the same question.
  const ways = [
    () => page.getByRole('link', { name: 'Leave' }).click(),
    () => button('Back to bots').click(),
    () => history.back(),
    () => leaveThen(() => history.back()),
  ];
  for (const leave of ways) {
    await leave();
    await expect.element(leaving).toBeVisible();
    // The address must not change while the question is open, not even after a step back in the
    // history.
    expect(location.href).toBe(address);
    await button('Keep editing').click();
    await expect.element(leaving).not.toBeInTheDocument();
    await expect.element(name).toHaveValue('Greet');
  }
  history.back();
  await button('Discard changes').click();
  await expect.element(button('Go back')).toBeVisible();
  // Once the changes are discarded, nothing holds the page any more.
  expect(isBusy()).toBe(false);
});

test('a card is dragged in one step that can be undone, and the release neither connects nor hides it', async () => {
  await open(flowOf('trigger', 'reply', 'question'));
  // Taken once, so that the position is measured on the same element before and after the drag.
  const card = cardOf('Ask a question').element() as HTMLElement;
  // Without this, a browser would take a finger's movement on the card for scrolling.
  expect(getComputedStyle(card).touchAction).toBe('none');
  const place = () => card.getBoundingClientRect().y;
  const before = place();
  // Begins a connection first, because the release over a card could otherwise be taken for the
  // choice of its destination.
  await button('Connect Send message output').click();
  // From (30, 30) to (60, 90) within the card moves the pointer 30 across and 60 down, in five
  // moves.
  await userEvent.dragAndDrop(card, card, {
    sourcePosition: { x: 30, y: 30 },
    targetPosition: { x: 60, y: 90 },
    steps: 5,
  });
  await expect.poll(() => place() - before).toBeGreaterThan(40);
  // Dragging a card also selects it.
  await expect.element(name).toHaveValue('Ask a question');
  // The output still waits for its destination.
  await expect.element(page.getByText('Choose a destination step')).toBeVisible();
  await button('Undo').click();
  await expect.poll(() => Math.abs(place() - before)).toBeLessThan(1);
  // One undo was enough: the five moves are a single step of the history.
  await expect.element(button('Undo')).toBeDisabled();
});

test('connections are made from output to input, and never in a circle', async () => {
  await open(flowOf('trigger', 'reply', 'question', 'condition'));
  await button('Connect Yes output').click();
  // Going back while a connection is being made gives it up and returns the focus to the output it
  // started from.
  (button('Connect to Send message').element() as HTMLElement).focus();
  runBack();
  await expect.element(button('Connect Yes output')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // The chain already leads from Send message over the question to the condition, so this
  // connection would close a circle.
  await button('Connect to Send message').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Connections cannot create a loop.');
  // A refused connection leaves no step in the history.
  await expect.element(button('Undo')).toBeDisabled();

  await cardOf('Send message').click();
  const next = page.getByRole('combobox', { name: 'Continue to' });
  // Neither the trigger nor the step itself is offered as a destination.
  expect([...(next.element() as HTMLSelectElement).options].map(({ text }) => text)).toEqual([
    'End workflow',
    'Ask a question',
    'Condition',
  ]);
  // Cuts the chain after Send message. The connection refused before no longer closes a circle and
  // is accepted now.
  await next.selectOptions('End workflow');
  await button('Connect Yes output').click();
  await button('Connect to Send message').click();
  await button('Step list').click();
  await expect.element(page.getByText('Yes · Send message')).toBeVisible();
});

test('a new step tells how to join it, and the keyboard alone can do it', async () => {
  await open(flowOf('trigger', 'reply'));
  (button('Add step').element() as HTMLElement).focus();
  // Enter opens the picker, the letters go into its search, Tab moves on to the match and Enter
  // adds it, without any click.
  await userEvent.keyboard('{Enter}ask{Tab}{Enter}');
  const hint = page.getByText(/^Nothing leads here yet/);
  await expect.element(hint).toBeVisible();
  // A step that nothing leads to keeps the bot from being published.
  await button('Publish').click();
  await button('Publish bot').click();
  await expect.element(page.getByRole('dialog').getByRole('alert')).toBeVisible();
  // What is to be mended can still be read when the dialog is gone.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Connect every step');

  // Enter on an output and then on an input makes the connection, as two clicks would.
  for (const port of ['Connect Send message output', 'Connect to Ask a question']) {
    (button(port).element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
  }
  await expect.element(hint).not.toBeInTheDocument();
  // The focus goes on to the step just joined and is not lost with the button that was pressed.
  expect(document.activeElement).toHaveTextContent('Ask a question');
});

test('an emptied number shows its default, which the next figure replaces', async () => {
  await open(flowOf('trigger', 'delay'));
  await cardOf('Wait').click();
  const seconds = page.getByRole('textbox', { name: 'Wait (seconds)' });
  await seconds.click();
  // Two presses delete both figures of 60. The field then shows the default again, and a 3 has to
  // give 3, not 603.
  await userEvent.keyboard('{End}{Backspace}{Backspace}');
  await expect.element(seconds).toHaveValue('60');
  await userEvent.keyboard('3');
  await expect.element(seconds).toHaveValue('3');
});

/** The next file dialog is answered with this workflow. */
function chooseWorkflow(definition: object): void {
  // Kept so that inputs other than file fields are still clicked as usual.
  const click = HTMLInputElement.prototype.click;
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLElement) {
    const field = this as HTMLInputElement;
    if (field.type !== 'file') return click.call(field);
    // A `FileList` cannot be constructed; a `DataTransfer` supplies one.
    const transfer = new DataTransfer();
    transfer.items.add(new File([JSON.stringify(definition)], 'flow.json'));
    field.files = transfer.files;
    // Setting `files` from a script raises no event, so the choice has to be announced by hand.
    field.dispatchEvent(new Event('change'));
  });
}

test('steps of a file may lack every text: they can be seen, set and taken back', async () => {
  await open(flowOf('trigger', 'reply'));
  // Each text that a step may hold is present but null, as a file made elsewhere could have it.
  const nothing = Object.fromEntries(
    ['text', 'prompt', 'key', 'kind', 'field', 'operator', 'value', 'url', 'code', 'title'].map(
      (key) => [key, null],
    ),
  );
  // One step of each known type, so that each form of the inspector is opened once.
  const nodes = (Object.keys(stepTypes) as StepType[]).map((type, place): WorkflowStep => {
    const step = createStep(type, place);
    // Lists are null at even places and hold one empty object at odd ones, which covers both kinds
    // of gap.
    const lists =
      place % 2 === 0 ? { buttons: null, fields: null } : { buttons: [{}], fields: [{}] };
    return { ...step, config: { ...nothing, ...lists } };
  });
  chooseWorkflow({ v: 1, nodes, edges: [] });
  await button('Workflow options').click();
  await page.getByRole('menuitem', { name: 'Import workflow' }).click();
  await expect.element(page.getByText('13 steps')).toBeVisible();
  await button('Step list').click();
  // The titles lie outside `config` and are intact, so each step can be found by its title and its
  // form has to show it.
  for (const { title } of nodes) {
    await button(`Edit ${title}`).click();
    await expect.element(name).toHaveValue(title);
  }
  // The whole import is one step of the history.
  await button('Undo').click();
  await expect.element(page.getByText('2 steps')).toBeVisible();
});

test('a step whose boards could not be read does not look as if none were chosen', async () => {
  await open(flowOf('trigger', 'board'));
  // Refuses the first read of the boards; the one that 'Try again' starts gets through.
  const fault = { path: '/api/boards', kind: 'refuse', status: 400, times: 1 } as const;
  await controlServer({ fault });
  await button('Step list').click();
  await button('Edit Add board card').click();
  const board = page.getByRole('combobox', { name: 'Destination board' });
  await expect.element(button('Try again')).toBeVisible();
  // No list may appear while the boards are unknown, since an empty one would look like a choice
  // of none.
  await expect.element(board).not.toBeInTheDocument();
  await button('Try again').click();
  await expect.element(board).toBeVisible();
});

test('a step that only a newer release knows can be seen and named', async () => {
  const flow = flowOf('trigger', 'reply');
  // Borrows the shape of a reply, but has a type that `stepTypes` does not know.
  const newer = { ...createStep('reply', 2), type: 'hologram', title: 'Wave' };
  const bot = await botsApi.create('Helper', `bot_${crypto.randomUUID().slice(0, 8)}`, flow, 'en');
  const path = `/api/bots/${bot.id}`;
  // The bot is stored with known steps, and the unknown one is added to the answer on its way to
  // the editor.
  serve<{ bot: BotDetail }>(path, (answer) => ({
    bot: { ...answer.bot, definition: { ...flow, nodes: [...flow.nodes, newer] } },
  }));
  await show(bot);
  await button('Step list').click();
  await button('Edit Wave').click();
  await expect.element(page.getByRole('heading', { name: 'Unknown step' })).toBeVisible();
  await name.fill('Wave back');
  await expect.element(button('Edit Wave back')).toBeVisible();
  serve(path);
});

test('a step of a file that leads to itself can be taken off itself', async () => {
  await open(flowOf('trigger', 'reply'));
  const { nodes } = flowOf('trigger', 'reply');
  const { id = '', title = '' } = nodes[1] ?? {};
  // The editor refuses circles itself, so such a connection is brought in by a file.
  chooseWorkflow({ v: 1, nodes, edges: [{ from: id, to: id, branch: 'next' }] });
  await button('Workflow options').click();
  await page.getByRole('menuitem', { name: 'Import workflow' }).click();
  await cardOf(title).click();
  const next = page.getByRole('combobox', { name: 'Continue to' });
  // A step is normally not among its own destinations, but here the list has to show it, or the
  // connection could not be seen.
  await expect.element(next).toHaveDisplayValue(title);
  await userEvent.selectOptions(next, 'End workflow');
  await expect.element(next).toHaveDisplayValue('End workflow');
});

test('a bot is published once everything that it needs is allowed', async () => {
  const bot = await open(flowOf('trigger', 'web', 'record'));
  await button('Publish').click();
  const publish = button('Publish bot');
  // The two steps need one permission each, and the button waits for both.
  await expect.element(publish).toBeDisabled();
  await page.getByRole('checkbox', { name: 'Search and read public websites' }).click();
  await expect.element(publish).toBeDisabled();
  await page.getByRole('checkbox', { name: 'Collect records' }).click();
  const path = `/api/bots/${bot.id}/publish`;
  // The answer to the publishing is lost, and the editor still has to report success.
  await controlServer({ fault: { path, method: 'POST', times: 1, kind: 'lose-answer' } });
  await publish.click();
  await expect.element(page.getByText('Your bot is published.')).toBeVisible();
  await expect.element(page.getByText('Live')).toBeVisible();
  const { grants, publishedVersion } = await botsApi.detail(bot.id);
  expect(grants).toMatchObject({ web: true, records: true, ai: false });
  // Version 1, not 2: the lost answer has not led to a second publication.
  expect(publishedVersion).toBe(1);
});

test('AI builds a workflow from an idea, which changes the draft only when it is applied', async () => {
  await open(flowOf('trigger', 'reply'));
  await button('Build with AI').click();
  await page
    .getByRole('textbox', { name: 'What should your bot do?' })
    .fill('Ask for the name and the email, and save a record.');
  // An idea alone is not enough; the consent has to be given first.
  await expect.element(button('Generate workflow')).toBeDisabled();
  await page.getByRole('checkbox').click();
  await button('Generate workflow').click();
  await expect
    .element(page.getByRole('region', { name: 'Your workflow is ready to review' }))
    .toHaveFocus();
  // The result waits in the dialog, while the draft still has its two steps.
  await expect.element(page.getByText('2 steps')).toBeInTheDocument();
  await button('Apply to draft').click();
  await expect.element(page.getByText(/AI draft applied/)).toBeVisible();
  await expect.element(unsaved).toBeVisible();
  // Applying is one step of the history. Undone, the draft equals the stored one and counts as
  // saved.
  await button('Undo').click();
  await expect.element(saved).toBeVisible();
});
