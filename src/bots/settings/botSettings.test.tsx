/*
 * Runs the bot settings, the photo preparation and the identity editor in a real browser against a
 * controllable test server. Before each test a fresh world, account and bot are made, and most of
 * the tests mount the settings through `open`. Tests then act through the page, push newer bots in
 * with `takeBot`, or make the server refuse a request or lose its answer. What was really stored
 * is read back through `botsApi`, not from the screen.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { botsApi } from '@/bots/botsApi';
import { botTemplates } from '@/bots/workflow/templates';
import type { BotAppearance, BotDetail } from '@/contract/bots';
import type { WorkflowDefinition } from '@/contract/botWorkflow';
import { defaultBotAppearance } from '@/messaging/bots/BotAvatar';
import { useAuthStore } from '@/session/authStore';
import { findBarriers } from '@/testing/findBarriers';
import { signInNewAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { BotIdentityEditor } from './BotIdentityEditor';
import { BotSettingsPanel } from './BotSettingsPanel';
import { prepareBotPhoto } from './prepareBotPhoto';

/**
 * Made anew before each test; tests spread it into variants instead of changing it.
 */
let bot: BotDetail;

beforeEach(async () => {
  // The world has to be fresh before anybody signs in, since the account and the bot below are
  // made inside it.
  enterFreshWorld();
  await signInNewAccount();
  // The query client is one object for the whole module, so answers cached by one test would
  // otherwise be found by the next.
  queryClient.clear();
  // The index may give undefined to the type checker; the cast states that there is a first
  // template.
  const flow = botTemplates(false)[0]?.flow as WorkflowDefinition;
  bot = await botsApi.create('Helper', 'my_helper', flow, 'en');
});

const onDelete = vi.fn();
/**
 * Usable once `open` has rendered a Panel: it then sets that panel's bot, as if a newer one had
 * come from the server.
 */
let takeBot: (bot: BotDetail) => void;

/**
 * Plays the parent of the settings: what the panel reports through `onUpdate` and what a test
 * pushes in end up in the same state.
 */
function Panel({ first }: { first: BotDetail }) {
  const [shown, setShown] = useState(first);
  takeBot = setShown;
  return (
    <main className="grid gap-3 bg-canvas p-4">
      <h1>Helper</h1>
      <BotSettingsPanel bot={shown} onUpdate={setShown} onDelete={onDelete} isDirty={false} />
    </main>
  );
}

const open = (first: BotDetail) =>
  render(
    <QueryClientProvider client={queryClient}>
      <Panel first={first} />
    </QueryClientProvider>,
  );

/**
 * Names match exactly because 'Add' would otherwise find 'Add credential' too.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name: string) => page.getByRole('checkbox', { name });
/**
 * The refusal holds for one request, so a second try at the same path gets through.
 */
const refuse = (path: string, method: string) =>
  controlServer({ fault: { path, method, kind: 'refuse', status: 400, times: 1 } });

test('permissions follow the server until somebody edits them', async () => {
  await open(bot);
  // Nothing has been edited yet, so the checkbox has to follow this newer bot.
  takeBot({ ...bot, grants: { ...bot.grants, web: true } });
  await expect.element(box('Search and read')).toBeChecked();
  await box('Collect records').click();
  await expect.element(page.getByText('not saved yet')).toBeVisible();
  // Arrives after an edit, so the edited set must stay as it is, and the `ai` grant in this bot
  // must not slip into it.
  takeBot({ ...bot, draftVersion: 5, grants: { ...bot.grants, ai: true } });
  await expect.element(box('Collect records')).toBeChecked();
  await button('Save permissions').click();
  await expect.element(page.getByText('not saved yet')).not.toBeInTheDocument();
  // `ai` is false although the last bot pushed in had it true: what is saved is the set begun from
  // the first push, plus the records box that was clicked.
  expect((await botsApi.detail(bot.id)).grants).toMatchObject({
    web: true,
    ai: false,
    records: true,
  });
});

test('a token leaves its field for the server alone', async () => {
  const hosts = ['api.example.com'];
  // The host is approved and granted in the props alone; the server knows nothing of it and
  // refuses the first try.
  await open({ ...bot, approvedHosts: hosts, grants: { ...bot.grants, hosts } });
  expect(await findBarriers()).toEqual([]);
  const name = page.getByRole('textbox', { name: 'Credential name' });
  const token = page.getByLabelText('Bearer token');
  await name.fill('Weather');
  await token.fill('secret-token');
  await button('Add credential').click();
  // The test server approves no host.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Grant access to this service');
  // A failed try keeps the token in its field, so it need not be typed again.
  await expect.element(token).toHaveValue('secret-token');
  // A mutation keeps its variables in its state, so a token handed over as a variable would show
  // up in this text.
  const kept = JSON.stringify(
    queryClient
      .getMutationCache()
      .getAll()
      .map(({ state }) => state),
  );
  expect(kept).not.toContain('secret-token');

  // The real server would refuse again, so success is played here with a bot that already lists
  // the credential.
  const answer = vi.spyOn(botsApi, 'credential').mockResolvedValue({
    ...bot,
    approvedHosts: hosts,
    grants: { ...bot.grants, hosts },
    credentials: [{ id: 'one', name: 'Weather', host: 'api.example.com' }],
  });
  await button('Add credential').click();
  await expect.element(button('Delete credential')).toBeVisible();
  await expect.element(name).toHaveValue('');
  await expect.element(token).toHaveValue('');
  // Success empties the name and the token, while the chosen host stays for the next credential.
  await expect.element(page.getByLabelText('Service host')).toHaveValue('api.example.com');
  answer.mockRestore();
});

test('what has been done though no answer came is not done twice, nor called a failure', async () => {
  // Restoring needs a published version to go back to.
  const published = await botsApi.publish(bot.id, bot.draftVersion, 'private');
  const notices: string[] = [];
  // Notices are collected in a list instead of being displayed, until the null at the end of the
  // test.
  setNoticeDisplay(({ title }) => notices.push(title));
  await open(published);
  // The server carries out the restore, but its answer is dropped, so the page has to find out by
  // itself that it worked.
  await controlServer({
    fault: { path: `/api/bots/${bot.id}/restore`, times: 1, kind: 'lose-answer' },
  });
  await button('Restore draft').click();
  await expect.poll(() => notices).toEqual(['Version 1 is your draft now']);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();

  const hosts = ['api.example.com'];
  const weather = { id: 'one', name: 'Weather', host: 'api.example.com' };
  const withHost = { ...published, approvedHosts: hosts, grants: { ...bot.grants, hosts } };
  takeBot(withHost);
  // Both the write and the read that could settle its outcome fail, so the first click can only
  // end in an alert.
  const adding = vi.spyOn(botsApi, 'credential').mockRejectedValue(new ApiError(0));
  const reading = vi.spyOn(botsApi, 'detail').mockRejectedValue(new ApiError(500));
  await page.getByRole('textbox', { name: 'Credential name' }).fill('Weather');
  await page.getByLabelText('Service host').selectOptions('api.example.com');
  await page.getByLabelText('Bearer token').fill('secret-token');
  await button('Add credential').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // From now on a read shows the credential in place, so the second click can be settled without
  // another write.
  reading.mockResolvedValue({ ...withHost, credentials: [weather] });
  await button('Add credential').click();
  await expect.element(button('Delete credential')).toBeVisible();
  // Two clicks, one write: a second call would have added the credential twice.
  expect(adding).toHaveBeenCalledTimes(1);
  vi.restoreAllMocks();
  setNoticeDisplay(null);
});

test('a refused deletion is told where it was asked for', async () => {
  await open(bot);
  await refuse(`/api/bots/${bot.id}`, 'DELETE');
  await button('Delete bot').click();
  const dialog = page.getByRole('dialog');
  const confirm = dialog.getByRole('button', { name: 'Delete bot' });
  await confirm.click();
  // The alert is looked for inside the dialog; one elsewhere on the page would not do.
  await expect.element(dialog.getByRole('alert')).toBeVisible();
  expect(onDelete).not.toHaveBeenCalled();
  // The next try arrives, but its answer does not.
  const path = `/api/bots/${bot.id}`;
  await controlServer({ fault: { path, method: 'DELETE', times: 1, kind: 'lose-answer' } });
  await confirm.click();
  await expect.poll(() => onDelete.mock.calls).toHaveLength(1);
  // The list is asked of the server itself: it is empty, so the deletion did happen though its
  // answer was lost.
  expect(await botsApi.list()).toEqual([]);
});

test('a team says whom it cannot take', async () => {
  await open(bot);
  for (const [name, reason] of [
    ['nobody_here', 'No Osmire account has that username.'],
    [`@${useAuthStore.getState().user?.username.toUpperCase()}`, 'That is your own username.'],
  ] as const) {
    await page.getByRole('textbox', { name: 'Username' }).fill(name);
    await button('Add').click();
    await expect.element(page.getByRole('alert')).toHaveTextContent(reason);
  }
});

test('a viewer can read everything and change nothing', async () => {
  // A published version gives the panel a restore button, which must be there and be disabled for
  // a viewer.
  const versions = [{ version: 1, created_at: new Date().toISOString() }];
  await open({ ...bot, role: 'viewer', publishedVersion: 1, versions });
  await expect.element(button('Restore draft')).toBeDisabled();
  const controls = document.querySelectorAll('main :is(button, input, select)');
  // `:enabled` also respects a disabled fieldset around a control, which its own attribute would
  // not show. Comparing with an empty list names the offenders when the test fails.
  expect([...controls].filter((control) => control.matches(':enabled'))).toEqual([]);
});

/** A picture with red edges at both ends of its longer side, and clear in the middle. */
async function picture(width: number, height: number, type = 'image/png'): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  // For 1000 × 500 this is 250: red covers 0 to 250 and 750 to 1000, and the clear middle is
  // exactly the 500 × 500 square that should be kept.
  const edge = Math.abs(width - height) / 2;
  context.fillStyle = '#ff0000';
  if (width > height) {
    context.fillRect(0, 0, edge, height);
    context.fillRect(width - edge, 0, edge, height);
  } else {
    context.fillRect(0, 0, width, edge);
    context.fillRect(0, height - edge, width, edge);
  }
  return new File([await canvas.convertToBlob({ type })], 'photo', { type });
}

test.for([
  [1000, 500],
  [500, 1000],
] as const)('a photo of %d × %d keeps its middle, on white', async ([width, height]) => {
  const photo = await prepareBotPhoto(await picture(width, height));
  // Fetching the data URL turns it back into a blob, which can be decoded and measured.
  const shown = await createImageBitmap(await (await fetch(photo)).blob());
  expect([shown.width, shown.height]).toEqual([256, 256]);
  const context = new OffscreenCanvas(256, 256).getContext(
    '2d',
  ) as OffscreenCanvasRenderingContext2D;
  // The points from 4 to 251 are read both ways. Clear parts turned black would give values of 0,
  // and so would the green and blue of a red edge.
  context.drawImage(shown, 0, 0);
  // Only the outermost points may have taken on some of the edge.
  expect(context.getImageData(4, 4, 248, 248).data.every((value) => value > 245)).toBe(true);
});

test('a photo is refused for its kind and its size', async () => {
  const small = await picture(20, 10);
  // The first file is refused for its type alone, the second for being one byte over 10 × 1024 ×
  // 1024.
  const files = [
    new File([small], 'a.gif', { type: 'image/gif' }),
    new File([small, new Uint8Array(10_485_761 - small.size)], 'a', { type: 'image/png' }),
  ];
  for (const file of files) {
    await expect(prepareBotPhoto(file)).rejects.toMatchObject({ code: 'UNFIT_FILE' });
  }
  // Exactly at the limit a file is still taken. The zero bytes after the end of the PNG do not
  // keep it from being decoded.
  const whole = new File([small, new Uint8Array(10_485_760 - small.size)], 'a', {
    type: 'image/png',
  });
  await expect(prepareBotPhoto(whole)).resolves.toMatch(/^data:image\/jpeg/);
});

/**
 * The state of the mounted Identity as of its last render, so that a test can check it outside
 * React.
 */
let appearance: BotAppearance;

function Identity() {
  const [shown, setShown] = useState<BotAppearance>(defaultBotAppearance);
  appearance = shown;
  const ignore = () => {};
  return (
    <BotIdentityEditor
      name="Helper"
      description=""
      appearance={shown}
      onNameChange={ignore}
      onDescriptionChange={ignore}
      onAppearanceChange={setShown}
      readOnly={false}
    />
  );
}

test('a colour chosen while a photo is prepared stays', async () => {
  const { container } = await render(<Identity />);
  const chooser = container.querySelector<HTMLInputElement>('[type="file"]') as HTMLInputElement;
  // A script cannot build a FileList directly; a DataTransfer supplies one that the input accepts.
  const chosen = new DataTransfer();
  chosen.items.add(await picture(20, 10));
  chooser.files = chosen.files;
  // Setting `files` fires no event, so it is sent by hand. It must bubble, because React listens
  // at the root.
  chooser.dispatchEvent(new Event('change', { bubbles: true }));
  // A direct click on the element happens at once, while the photo is still in the making; a click
  // through the page would wait first.
  (button('Rose').element() as HTMLElement).click();
  await expect.element(button('Change photo')).toBeEnabled();
  // A photo stored over a copy of the appearance taken before the click would have undone the
  // colour.
  expect(appearance).toMatchObject({ color: 'rose', avatar: expect.stringMatching(/^data:/) });
  // An emptied chooser fires `change` again even when the same file is picked twice.
  expect(chooser.value).toBe('');
});
