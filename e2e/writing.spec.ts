/*
 * Follows people through writing messages and checks that their words reach the others or stay
 * behind as a draft. One journey uses the keyboard alone, one reloads and closes pages in the
 * middle of writing, one loses the network together with the page, and one runs in a touch browser
 * of phone size. Most results are read twice: in the field of the writer, and in the log on the
 * device of somebody else. The steps of a test build on each other, as focus, drafts and sent
 * messages carry over from one to the next.
 */
import type { Locator, Page } from '@playwright/test';
import { Device, expect, test } from './device.ts';
import { keepRecoveryKey, signIn } from './signIn.ts';

/**
 * Without `exact` the name would also match "Edit message", as names are otherwise compared as
 * substrings without regard to case.
 */
const fieldOf = (page: Page) => page.getByRole('textbox', { name: 'Message', exact: true });
const editFieldOf = (page: Page) => page.getByRole('textbox', { name: 'Edit message' });
/**
 * Looks inside the log alone, so a draft that still stands in the field does not count as said.
 */
const said = (page: Page, words: string | RegExp) => page.getByRole('log').getByText(words);
/**
 * Gives the whole row, so a check on it can also find the quoted message that an answer shows.
 */
const rowOf = (page: Page, words: string): Locator =>
  page.getByRole('log').locator('[data-message-row]', { hasText: words });

async function open(page: Page, dialogId: number): Promise<void> {
  await page.goto(`/chat/${dialogId}`);
  await fieldOf(page).waitFor();
}

test('a day of writing by keyboard alone', async ({ join, server }) => {
  test.setTimeout(240_000);
  const [mina, sara, omid] = await Promise.all([join('mina'), join('sara'), join('omid')]);
  const { page } = mina.device;
  const { keyboard } = page;
  const others = ['reza', 'leila', 'nura'];
  // A map keeps the order of insertion, which puts the group last. The step on formatting relies
  // on that: it types where the last `enter` left the focus.
  const drafts = new Map<string, string>();
  for (const username of others) {
    await server.addAccount({ username, password: 'open sesame 12' });
    await mina.device.meet(username);
    drafts.set(username, `${username}, what I wanted to say`);
  }
  const withSara = await mina.device.meet('sara');
  drafts.set('sara', 'Sara, the tickets');
  const group = await mina.device.createGroup('Weekend hike', ['sara', 'omid']);
  drafts.set('Weekend hike', 'Who brings the thermos?');
  await open(sara.device.page, withSara);
  await open(omid.device.page, group);
  await page.goto('/chat');

  // Opens a conversation from the list without a pointer. It insists on focus in the message
  // field, because the steps go on typing at the page and not at a certain element.
  const enter = async (name: string) => {
    await page.getByRole('link', { name }).first().press('Enter');
    await page.getByRole('region', { name, exact: true }).waitFor();
    await expect(fieldOf(page)).toBeFocused();
  };

  await test.step('five drafts, each in its own conversation', async () => {
    for (const [name, draft] of drafts) {
      await enter(name);
      await keyboard.type(draft);
    }
    // Nothing was sent, so after this the drafts can come only from what was stored.
    await page.reload();
    for (const [name, draft] of drafts) {
      await enter(name);
      await expect(fieldOf(page)).toHaveValue(draft);
    }
  });

  await test.step('somebody is mentioned, and words are formatted', async () => {
    // Selects the draft of the group, so that the next words replace it.
    await keyboard.press('Control+a');
    await keyboard.type('Ask @om');
    await expect(page.getByRole('option', { name: 'omid' })).toBeVisible();
    await keyboard.press('Enter');
    await keyboard.type('about the thermos');
    await expect(fieldOf(page)).toHaveValue('Ask @omid about the thermos');
    // Selects the last word, "thermos", which the two formats then wrap one after the other.
    await keyboard.press('Control+Shift+ArrowLeft');
    await keyboard.press('Control+b');
    await keyboard.press('Shift+Tab');
    await keyboard.press('Shift+Tab');
    await expect(page.getByRole('button', { name: 'Bold' })).toBeFocused();
    // The arrow moves on to the button beside Bold, and Enter applies it: `**thermos**` becomes
    // `**_thermos_**`.
    await keyboard.press('ArrowRight');
    await keyboard.press('Enter');
    await expect(fieldOf(page)).toHaveValue('Ask @omid about the **_thermos_**');
    // One undo takes back one format: the underscores go and the asterisks stay.
    await keyboard.press('Control+z');
    await expect(fieldOf(page)).toHaveValue('Ask @omid about the **thermos**');
    await keyboard.press('Control+Enter');
    await expect(fieldOf(page)).toHaveValue('');
    await expect(said(omid.device.page, 'thermos')).toBeVisible();
  });

  await test.step('a message is corrected, and the draft comes back', async () => {
    await enter('sara');
    // Sends the draft that has been waiting since the first step, without typing it again.
    await keyboard.press('Control+Enter');
    await expect(said(sara.device.page, 'Sara, the tickets')).toBeVisible();
    // In the empty field this opens the last message for editing. The caret must stand at its end,
    // since " are here" is simply typed on.
    await keyboard.press('ArrowUp');
    await expect(editFieldOf(page)).toHaveValue('Sara, the tickets');
    await keyboard.type(' are here');
    await keyboard.press('Control+Enter');
    await expect(said(sara.device.page, 'Sara, the tickets are here')).toBeVisible();
    await expect(fieldOf(page)).toHaveValue('');

    // This draft has to outlive an edit that is given up: the "!" goes with Escape, and "And"
    // stands in the field again.
    await keyboard.type('And');
    await rowOf(page, 'are here').press('Enter');
    await page.getByRole('button', { name: 'Edit', exact: true }).press('Enter');
    await expect(editFieldOf(page)).toBeFocused();
    await keyboard.type('!');
    await keyboard.press('Escape');
    await expect(fieldOf(page)).toHaveValue('And');
    // Clears the draft, or it would stand in front of the answer that is typed in this
    // conversation later.
    await keyboard.press('Control+a');
    await keyboard.press('Delete');
  });

  await test.step('an article', async () => {
    await page.getByRole('button', { name: 'Attach' }).press('Enter');
    await page.getByRole('button', { name: 'Article' }).press('Enter');
    const editor = page.getByRole('dialog', { name: 'New Article' });
    await editor.getByRole('button', { name: 'Markdown' }).press('Enter');
    await editor
      .getByRole('textbox')
      .fill('# The upper trail\n\nWhere to rest, and where the water is.');
    await editor.getByRole('button', { name: 'Publish' }).press('Enter');
    await expect(page.getByText('Article published to chat')).toBeVisible();
    await expect(said(sara.device.page, 'The upper trail')).toBeVisible();
  });

  await test.step('an answer that is written without a connection', async () => {
    await sara.device.page.getByRole('textbox').last().focus();
    await sara.device.page.keyboard.type('Where do we meet?');
    await sara.device.page.keyboard.press('Control+Enter');
    // The message has to be here before the network goes, or there would be nothing to answer.
    await expect(said(page, 'Where do we meet?')).toBeVisible();
    await page.context().setOffline(true);
    await rowOf(page, 'Where do we meet?').press('Enter');
    await page.getByRole('button', { name: 'Reply', exact: true }).press('Enter');
    await expect(page.getByText('Reply to sara')).toBeVisible();
    await expect(fieldOf(page)).toBeFocused();
    // Only the first of the two texts is the answer, as the reply is chosen once.
    await keyboard.type('North gate');
    await keyboard.press('Control+Enter');
    await keyboard.type('At nine');
    await keyboard.press('Control+Enter');
    // Still offline: the writer already sees the message in the log before it can have reached
    // anybody.
    await expect(said(page, 'At nine')).toBeVisible();
    await page.context().setOffline(false);
    await expect(rowOf(sara.device.page, 'North gate')).toContainText('Where do we meet?');
    // An array asks for exactly this many matches in this order, so a message that arrives twice
    // or too early fails here.
    await expect(said(sara.device.page, /^(North gate|At nine)/)).toHaveText([/North/, /At nine/]);
  });

  await test.step('back in the list, at the same place', async () => {
    // Leaving the conversation puts the focus on its link in the list, recognised by the last
    // message, which it shows.
    await keyboard.press('Escape');
    await expect(page.getByRole('link', { name: /At nine/ })).toBeFocused();
  });
});

test('no word is lost with a page', async ({ join, server }) => {
  const [mina, sara] = await Promise.all([join('mina'), join('sara')]);
  const dialog = await mina.device.meet('sara');
  // Changes when the page is closed below; from then on `mina.device.page` is the closed one, and
  // the steps have to use this variable.
  let { page } = mina.device;

  await test.step('reloaded in the middle of a sentence', async () => {
    await open(page, dialog);
    await fieldOf(page).focus();
    // Typed key by key like a person does, and reloaded right after the last key, with no wait for
    // the draft to be stored.
    await page.keyboard.type('I would like to tell you that the', { delay: 30 });
    await page.reload();
    await expect(fieldOf(page)).toHaveValue('I would like to tell you that the');
  });

  await test.step('closed while a message waits for keys', async () => {
    // Holds up to nine requests for keys for a minute each, so the message is still waiting when
    // its page closes.
    await server.breakOn({ path: '/api/e2ee/prekeys/bundle', kind: 'delay', ms: 60_000, times: 9 });
    await fieldOf(page).focus();
    // Continues the restored draft, so the whole message ends in "that the train is late".
    await page.keyboard.type(' train is late');
    await page.keyboard.press('Control+Enter');
    await expect(fieldOf(page)).toHaveValue('');
    await page.keyboard.type('Half an hour');
    await page.waitForTimeout(100);
    // Belongs to the same context and therefore finds what the closed page has stored.
    const next = await page.context().newPage();
    await page.close();
    page = next;
    await server.mend();
    await open(page, dialog);
    await expect(fieldOf(page)).toHaveValue('Half an hour');
    // Sara looks only now. The message must have left without being sent again, since Mina has
    // merely reopened the conversation.
    await open(sara.device.page, dialog);
    await expect(said(sara.device.page, 'that the train is late')).toBeVisible();
  });

  await test.step('reloaded while a message is corrected', async () => {
    // Sends "Half an hour", the draft that came back in the step before, so that there is a
    // message to correct.
    await fieldOf(page).press('Control+Enter');
    await page.keyboard.type('Or');
    await rowOf(page, 'Half an hour').press('Enter');
    await page.getByRole('button', { name: 'Edit', exact: true }).press('Enter');
    await expect(editFieldOf(page)).toBeFocused();
    await page.keyboard.type(' or more', { delay: 30 });
    await page.reload();
    // The reload has to bring back the edit with its unsaved words, and below, once that is saved,
    // the separate draft "Or".
    await expect(editFieldOf(page)).toHaveValue(/Half an hour or more$/);
    await page.getByRole('button', { name: 'Save edit' }).click();
    await expect(said(page, 'Half an hour or more')).toBeVisible();
    await expect(fieldOf(page)).toHaveValue('Or');
  });
});

/** As phones do with pages in the background. */
async function kill(page: Page): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  // Listens before the command is sent, or the crash could be over before anybody waits for it.
  const isKilled = page.waitForEvent('crash');
  // Not awaited, and its failure is ignored: a page that crashes may never answer the command.
  devtools.send('Page.crash').catch(() => undefined);
  await isKilled;
  await page.close();
}

test('what was sent to a group without a connection leaves, whatever becomes of its page', async ({
  join,
}) => {
  test.setTimeout(240_000);
  const [mina, sara, omid] = await Promise.all([join('mina'), join('sara'), join('omid')]);
  const group = await mina.device.createGroup('Weekend hike', ['sara', 'omid']);
  for (const { page } of [sara.device, omid.device]) await open(page, group);
  await sara.device.write('Who brings the thermos?');
  // Kept apart from the device, because `mina.device` is replaced after the crash while the
  // context stays.
  const context = mina.device.page.context();
  // The log that everybody should read in the end. `writeOffline` adds to it as it writes, so its
  // order is the order of writing.
  const lines = ['sara: Who brings the thermos?'];

  /** The second text answers a message. */
  const writeOffline = async (device: Device, answered: string, words: readonly string[]) => {
    await expect(said(device.page, answered)).toBeVisible();
    await context.setOffline(true);
    for (const [i, each] of words.entries()) {
      if (i === 1) await device.choose(answered, 'Reply');
      await device.write(each);
      lines.push(`mina: ${each}`);
    }
  };
  const everybodyReads = async (device: Device, answer: string, answered: string) => {
    for (const each of [sara.device, omid.device, device]) {
      // Compares the whole log, so a lost, doubled or misplaced message fails, on the devices of
      // the others as well as on the writer's.
      await expect.poll(() => each.read(), { timeout: 30_000 }).toEqual(lines);
      await expect(rowOf(each.page, answer)).toContainText(answered);
    }
    await expect(fieldOf(device.page)).toHaveValue('');
  };

  await test.step('killed', async () => {
    await writeOffline(mina.device, 'the thermos?', ['Hello', 'I do', 'And tea']);
    // Opened before the crash, but it loads the app only when the network is back.
    const next = await context.newPage();
    await kill(mina.device.page);
    // The writing page is gone by now, so something else has to send the three messages.
    await context.setOffline(false);
    await open(next, group);
    mina.device = new Device(next, mina.device.say, 'mina');
    await everybodyReads(mina.device, 'I do', 'the thermos?');
  });

  await test.step('closed beside another tab, which has words of its own', async () => {
    // Opened while there is a network, as the app could not be fetched later.
    const tab = await mina.device.openTab();
    await tab.open('Weekend hike');
    await writeOffline(mina.device, 'And tea', ['Cups?', 'Two of them', 'Or three']);
    await tab.write('Four');
    lines.push('mina: Four');
    await mina.device.page.close();
    // Still offline: the other tab must know the words of the closed page before the server does.
    await expect(said(tab.page, 'Or three')).toBeVisible();
    await context.setOffline(false);
    await everybodyReads(tab, 'Two of them', 'And tea');
  });
});

test('writing on a phone', async ({ join, openBrowser, server }) => {
  const { device } = await join('sara');
  const nura = { username: 'nura', password: 'open sesame 12' };
  await server.addAccount(nura);
  const page = await openBrowser({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  });
  await signIn(page, nura);
  await keepRecoveryKey(page);
  const dialog = await device.meet('nura');
  await open(device.page, dialog);
  await page.getByRole('link', { name: 'sara' }).tap();
  const field = fieldOf(page);
  // Opening a conversation by touch must not focus the field, as that would bring up the keyboard
  // of a phone over the messages.
  await expect(field).not.toBeFocused();

  await test.step('the keyboard stays open from message to message', async () => {
    await field.tap();
    // The words go to whatever has the focus. The second message therefore arrives only if sending
    // the first left the focus in the field.
    for (const words of ['Hi', 'I am on the train']) {
      await page.keyboard.type(words);
      await page.getByRole('button', { name: 'Send message' }).tap();
      await expect(field).toHaveValue('');
      await expect(field).toBeFocused();
      await expect(said(device.page, words)).toBeVisible();
    }
  });

  await test.step('an emoji goes in at the caret', async () => {
    await page.keyboard.type('See you');
    // Moves the caret to the start, so an emoji that was merely appended would show up as "See
    // you😀".
    await page.keyboard.press('Home');
    await page.getByRole('button', { name: 'Emoji, stickers, GIFs and gifts' }).tap();
    const search = page.getByPlaceholder('Search emoji');
    await expect(search).toBeVisible();
    await page.getByRole('button', { name: 'Choose grinning face', exact: true }).tap();
    await expect(field).toHaveValue('😀See you');
    // Goes in right behind the emoji, which shows that the caret moved past it and that typing
    // works while the panel is open.
    await page.keyboard.type(' ');
    await expect(field).toHaveValue('😀 See you');
    await field.tap();
    await expect(search).toBeHidden();
  });

  await test.step('a message is corrected, and the draft waits', async () => {
    // A right click raises `contextmenu`, the event that a long press can raise on a touch screen.
    await rowOf(page, 'on the train').click({ button: 'right' });
    await page.getByRole('button', { name: 'Edit', exact: true }).tap();
    await editFieldOf(page).fill('I am on the bus');
    await page.getByRole('button', { name: 'Save edit' }).tap();
    await expect(said(device.page, 'I am on the bus')).toBeVisible();
    await expect(field).toHaveValue('😀 See you');
  });
});
