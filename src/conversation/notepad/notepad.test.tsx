import '@/appearance/styles.css';
import '@/conversation/assistant/assistant.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import type { CurrentUser } from '@/contract/users';
import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { scriptNextAnswer, setNextAnswer } from '@/testing/assistant';
import { createTestDialog } from '@/testing/conversations';
import { withFullDisk } from '@/testing/disk';
import { findBarriers } from '@/testing/findBarriers';
import { findCutOff } from '@/testing/findCutOff';
import { watchBodies } from '@/testing/network';
import { openOtherTab } from '@/testing/otherTab';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import type { SavedEntry } from '@/tools/saved/savedEntry';
import { NotepadHost } from './NotepadView';
import { changeNotebook, type NotepadNote, readNotebook } from './notebook';
import { type FieldText, prefixLines, wrapSelection } from './noteFormatting';

let user: CurrentUser;
let userId = 0;
let dialogId = 0;

beforeEach(async () => {
  user = await signInNewAccount();
  userId = user.id;
  dialogId = await createTestDialog(userId);
  queryClient.clear();
  await page.viewport(1000, 700);
});

const note = (id: string, fields: Partial<NotepadNote> = {}): NotepadNote => ({
  id,
  title: id,
  body: '',
  updatedAt: 1,
  ...fields,
});
const store = (...notes: NotepadNote[]) =>
  changeNotebook(userId, new Map(notes.map((each) => [each.id, each])));
const titles = async () => (await readNotebook(userId)).map(({ title }) => title);

const open = (entries: SavedEntry[] = []) =>
  render(
    <QueryClientProvider client={queryClient}>
      <main className="assistant-workspace" style={{ blockSize: '100vh' }}>
        <h1>Osmire</h1>
        <NotepadHost dialogId={dialogId} entries={entries} />
      </main>
    </QueryClientProvider>,
  );
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const tab = (name: string) => page.getByRole('tab', { name });
const body = () => page.getByRole('textbox', { name: 'Note content' });
const saved = () =>
  expect.element(page.getByText('Saved on this device', { exact: true })).toBeVisible();

/** The same account in a tab of its own. */
async function openNotebookElsewhere() {
  const tab = openOtherTab();
  const { useAuthStore } = await tab.load<typeof import('@/session/authStore')>(
    '/src/session/authStore.ts',
  );
  useAuthStore.getState().setAuthenticated(user);
  const notebook = await tab.load<typeof import('./notebook')>(
    '/src/conversation/notepad/notebook.ts',
  );
  return { ...tab, ...notebook };
}

test('what a page that closes had no time to store is there in the next one', async () => {
  await store(note('Tickets', { updatedAt: 5 }), note('Tea'), note('Old'));
  const closing = await openNotebookElsewhere();
  await closing.keepFromClosing(
    new Map([
      ['Tickets', note('Tickets', { body: 'written before', updatedAt: 4 })],
      ['Tea', note('Tea', { body: 'with milk', updatedAt: 4 })],
      ['Old', null],
    ]),
  );
  closing.window.dispatchEvent(new PageTransitionEvent('pagehide'));
  closing.close();
  expect(JSON.stringify(localStorage)).not.toContain('with milk');
  const notes = await readNotebook(userId);
  expect(notes.map(({ id, body: text }) => [id, text])).toEqual([
    ['Tea', 'with milk'],
    ['Tickets', ''],
  ]);
});

test('notes of two tabs are kept side by side', async () => {
  await store(note('Tickets'), note('Tea'));
  const other = await openNotebookElsewhere();
  await open();
  await button('New note').first().click();
  await page.getByRole('textbox', { name: 'Note title' }).fill('Route');
  await Promise.all([
    userEvent.type(body(), 'over the ridge'),
    other.changeNotebook(
      userId,
      new Map([
        ['Map', note('Map')],
        ['Tea', null],
      ]),
    ),
  ]);
  await saved();
  await expect.poll(async () => (await titles()).sort()).toEqual(['Map', 'Route', 'Tickets']);
  expect((await readNotebook(userId)).find(({ title }) => title === 'Route')?.body).toBe(
    'over the ridge',
  );

  await other.changeNotebook(userId, new Map([['Map', note('Map', { title: 'Old map' })]]));
  other.close();
  window.dispatchEvent(new Event('focus'));
  await expect.element(button(/^Old map/)).toBeVisible();
});

test('closing the page asks for a note that could not be saved', async () => {
  const isAsked = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await open();
  await button('New note').first().click();
  await saved();
  await withFullDisk(async () => {
    await body().fill('over the ridge');
    await expect.element(page.getByText(/^Save failed/)).toBeVisible();
  });
  expect(isAsked()).toBe(true);
  await body().fill('over the ridge, then down');
  await saved();
  expect(isAsked()).toBe(false);
});

test('a notebook that cannot be read is left as it is', async () => {
  const damaged = JSON.stringify([{ id: 'a', title: 'Tickets', body: '' }]);
  await setAppSecret(userId, 'notepad-v1', damaged);
  await open();
  await expect.element(page.getByRole('alert')).toHaveTextContent(/could not be loaded/);
  for (const create of [button('New note'), button('Write your first line')]) {
    await expect.element(create.first()).toBeDisabled();
  }
  await expect(store(note('Tea'))).rejects.toThrow();
  expect(await getAppSecret(userId, 'notepad-v1')).toBe(damaged);
});

test('a note is written, found, copied from a saved message and deleted', async () => {
  const entry = { messageId: 1, title: 'Call the hut', body: 'before noon' } as SavedEntry;
  await store(note('Tickets', { body: 'Platform 4', updatedAt: 5 }), note('Tea', { updatedAt: 9 }));
  await open([entry]);
  const rows = () =>
    page
      .getByRole('listitem')
      .elements()
      .map((row) => row.textContent);
  await expect.poll(rows).toEqual([expect.stringMatching(/^Tea/), expect.stringMatching(/^Tick/)]);
  await page.getByRole('searchbox').fill('PLATFORM');
  await expect.poll(rows).toHaveLength(1);
  await page.getByRole('searchbox').fill('');

  await page.getByText('From saved messages').click();
  await button('Call the hut').click();
  await expect.element(body()).toHaveValue('before noon');
  await body().click();
  await userEvent.keyboard('{Control>}a{/Control}{Control>}b{/Control}');
  await expect.element(body()).toHaveValue('**before noon**');
  await tab('Split').click();
  await expect
    .element(page.getByRole('region', { name: 'Markdown preview' }))
    .toHaveTextContent(/^before noon$/);
  await saved();

  await button('Delete note').click();
  await button('Delete').click();
  await expect.poll(titles).toEqual(['Tea', 'Tickets']);
});

test('AI suggests, and the note changes when somebody takes it', async () => {
  useAiSettingsStore.setState({ enabled: false, allowAllDialogs: false, e2eeConsent: {} });
  await store(note('Trip', { body: 'we go thursday' }));
  await open();
  await button(/^Trip/).click();
  await button('Write with AI').click();
  const answer = [{ token: 'We leave ' }, { token: 'on Thursday.' }, { done: true }];
  await scriptNextAnswer({ chunks: answer.map((event) => `data: ${JSON.stringify(event)}\n`) });
  await button('Polish').click();
  await button('Add to note').click();
  const text = 'we go thursday\n\nWe leave on Thursday.';
  await expect.poll(async () => (await readNotebook(userId))[0]?.body).toBe(text);
  expect(useAiSettingsStore.getState()).toMatchObject({
    enabled: true,
    allowAllDialogs: false,
    e2eeConsent: { [dialogId]: true },
  });
  await button('Undo AI edit').click();
  await expect.poll(async () => (await readNotebook(userId))[0]?.body).toBe('we go thursday');

  await button('Write with AI').click();
  const task = page.getByRole('textbox', { name: 'Ask AI about this note' });
  await task.fill('Say who drives');
  await button('Back to notes').click();
  await button(/^Trip/).click();
  await button('Write with AI').click();
  await expect.element(task).toHaveValue('Say who drives');
  await scriptNextAnswer({ chunks: answer.map((event) => `data: ${JSON.stringify(event)}\n`) });
  await button('Polish').click();
  await button('Replace note').click();
  await tab('Write').click();
  await body().fill('We leave on Thursday. I drive.');
  await button('Undo AI edit').click();
  await button('Cancel').click();
  await expect.element(body()).toHaveValue('We leave on Thursday. I drive.');
  await button('Undo AI edit').click();
  await button('Bring it back').click();
  await expect.element(body()).toHaveValue('we go thursday');
  await expect.element(button('Undo AI edit')).not.toBeInTheDocument();

  await tab('Write').click();
  await body().fill('x'.repeat(14_001));
  await button('Write with AI').click();
  await expect.element(button('Polish')).toBeDisabled();
  await expect.element(page.getByText(/up to 14,000 characters/)).toBeVisible();
  await saved();
});

test('AI polishes a note without knowing who is in it', async () => {
  const { id: tom } = await registerTestAccount({ displayName: 'Tom Berg' });
  await controlServer({ actAs: userId });
  await createTestDialog(userId, tom);
  queryClient.clear();
  const sent = watchBodies('/api/advisor/stream');
  await store(note('For Tom', { body: 'i call Tom  at 0912 345 6789 .\n- [ ] tell ms. Berg' }));
  await open();
  await button(/^For Tom/).click();
  await button('Write with AI').click();
  await button('Polish').click();
  await button('Replace note').click();
  const polished = 'I call Tom at 0912 345 6789.\n- [ ] tell ms. Berg';
  await expect.poll(async () => (await readNotebook(userId))[0]?.body).toBe(polished);
  expect(sent[0]).toContain('tell ms.');
  expect(sent[0]).not.toMatch(/Tom|Berg|0912 345/);
  await saved();
});

test('consent taken back while AI writes is no fault', async () => {
  await store(note('Trip', { body: 'we go thursday' }));
  await open();
  await button(/^Trip/).click();
  await button('Write with AI').click();
  await setNextAnswer(['We leave ', 'on ', 'Thursday.'], { pause: 200 });
  await button('Polish').click();
  await expect.element(page.getByText('We leave')).toBeVisible();
  useAiSettingsStore.getState().setEnabled(false);
  await expect.element(button('Polish')).toBeEnabled();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('people of all kinds can use the notepad, on a phone too', async () => {
  await store(note('Trip', { body: '## Saturday\n\n- [ ] Map' }));
  await open([{ messageId: 1, title: 'Call the hut', body: '' } as SavedEntry]);
  expect(await findBarriers()).toEqual([]);
  await page.viewport(390, 844);
  expect(findCutOff()).toEqual([]);
  await button(/^Trip/).click();
  await tab('Split').click();
  await button('Write with AI').click();
  await expect.element(button('Polish')).toBeVisible();
  expect(findCutOff()).toEqual([]);
  expect(await findBarriers()).toEqual([]);
});

/** A text with its selection between brackets. */
function marked(shown: string): FieldText {
  const start = shown.indexOf('⟦');
  return { text: shown.replace(/[⟦⟧]/g, ''), start, end: shown.indexOf('⟧') - 1 };
}

test.for([
  ['a ⟦b⟧ c', 'a **⟦b⟧** c'],
  ['a ⟦⟧', 'a **⟦text⟧**'],
])('%s becomes bold: %s', ([before = '', after = '']) => {
  expect(wrapSelection(marked(before), '**', '**', 'text')).toEqual(marked(after));
});

test.for([
  ['one\ntw⟦o\nthree\nf⟧our', 'one\n- tw⟦o\n- three\n- f⟧our'],
  ['⟦⟧', '- ⟦⟧'],
])('every selected line becomes an item: %s', ([before = '', after = '']) => {
  expect(prefixLines(marked(before), '- ')).toEqual(marked(after));
});
