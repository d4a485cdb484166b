/*
 * Walks the client through lists of screens and runs two checks on them: one for barriers, and one
 * for cut-off content with enlarged letters on a phone-sized page. Each list is one journey on a
 * single page and server, so a step starts from whatever the step before it left open, and the
 * order within a list matters. The loop near the end turns each list into two tests, which add
 * mina's account before the first step. Findings are soft failures reported under the step's name,
 * while a step that cannot be carried out ends its test. A last pair of tests checks directly that
 * messages and controls fit into very small viewports.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { Device } from './device.ts';
import { operationsIn } from './pageOperations.ts';
import { fillSignIn, keepRecoveryKey, signIn } from './signIn.ts';
import { expect, type ServerControl, test } from './world.ts';

/**
 * The tests add this account before the first step. Recovery asks for codes by its email, and the
 * other accounts made here reuse its password.
 */
const mina = { username: 'mina', password: 'open sesame 12', email: 'mina@example.com' };

/** Something to see, and how to get there from what is on the screen before it. */
type Step = [string, (page: Page, server: ServerControl) => Promise<unknown>];

/**
 * The name matches as a part of the button's name, in any case, and a click on two matches throws.
 * Steps that need the whole name therefore spell out the locator with exact: true.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name }).click();

/**
 * Runs signed out: a recovery for mina, then a registration for sara, then two pages opened
 * directly. Both journeys stop before their last button, so neither a new password nor an account
 * for sara comes out of them.
 */
const waysIn: Step[] = [
  ['sign-in', (page) => page.goto('/login')],
  [
    'a refused sign-in',
    async (page) => {
      // The account mina exists, so it is the password that is refused. Without the wait for the
      // alert, the check could run on the plain sign-in screen before the answer arrives.
      await fillSignIn(page, 'mina', 'a wrong one');
      await page.getByRole('alert').waitFor();
    },
  ],
  ['recovery', (page) => press(page, 'Forgot your password?')],
  [
    'the code of a recovery',
    async (page) => {
      await page.getByLabel('Email address').fill(mina.email);
      await press(page, 'Send recovery code');
      await page.getByLabel('Recovery code').waitFor();
    },
  ],
  [
    'a new password',
    async (page, server) => {
      // The code is looked up by the address that the step before typed, so the two steps have to
      // use the same one.
      await page.getByLabel('Recovery code').fill(await server.lastEmailCode(mina.email));
      await press(page, 'Verify code');
      await page.getByLabel('New password').waitFor();
    },
  ],
  ['registration', (page) => page.goto('/register')],
  [
    'the code of a registration',
    async (page) => {
      await page.getByLabel('Email address').fill('sara@example.com');
      await press(page, 'Email me a code');
      await page.getByLabel('Digit 1').waitFor();
    },
  ],
  [
    'the name',
    async (page, server) => {
      // The whole code goes into the first digit field at once. Nothing is pressed afterwards, so
      // the page itself has to spread the digits and move on to the username.
      await page.getByLabel('Digit 1').fill(await server.lastEmailCode('sara@example.com'));
      await page.getByRole('textbox', { name: 'Username' }).fill('sara');
    },
  ],
  ['the protection', (page) => press(page, 'Continue')],
  ['the password', (page) => press(page, 'Continue')],
  ['a direct connection', (page) => page.goto('/direct-connect')],
  ['the human check of the Android app', (page) => page.goto('/native-signup-verify.html')],
];

/**
 * Signs in once and stays signed in. The lost connection has to remain last, because a step after
 * it would start offline.
 */
const frame: Step[] = [
  [
    'the recovery key',
    async (page) => {
      // The dialog stays open on purpose for the check of this step; the next step is the one that
      // deals with it.
      await signIn(page, mina);
      await page.getByRole('dialog').waitFor();
    },
  ],
  ['chats', (page) => keepRecoveryKey(page)],
  ['the menu of the account', (page) => press(page, 'Open account menu')],
  [
    'a notice',
    async (page) => {
      await page.keyboard.press('Escape');
      // Raises the event inside the page, so that no message with a mention is needed. No account
      // is called nobody, which is what brings up the notice.
      await page.evaluate(() => {
        const detail = { handle: 'nobody' };
        window.dispatchEvent(new CustomEvent('osmire:open-mention', { detail }));
      });
      await page.getByText('Could not open @nobody').waitFor();
    },
  ],
  [
    'an offer to install',
    async (page) => {
      // The browser sends this event by its own rules, which a test cannot wait for. A plain Event
      // has no prompt(), so it serves to show the offer but not to accept it.
      await page.evaluate(() => window.dispatchEvent(new Event('beforeinstallprompt')));
      await page.getByRole('region', { name: 'Install Osmire' }).waitFor();
    },
  ],
  [
    'a lost connection',
    async (page, server) => {
      // Offline comes first, then the sockets are dropped. The other way round, the client could
      // connect again between the two calls.
      await page.context().setOffline(true);
      await server.dropSockets();
      await page.getByText('No internet connection').first().waitFor();
    },
  ],
];

const typeInto = async (page: Page, name: string, text: string) => {
  await page.getByRole('textbox', { name, exact: true }).fill(text);
  await page.getByRole('dialog').getByRole('button', { name: /@/ }).first().waitFor();
};
const leave = (page: Page) => page.keyboard.press('Escape');

const people: Step[] = [
  [
    'the question about AI',
    async (page, server) => {
      // The other accounts leave aiConsentVersion out. This one sets it to undefined, and its
      // first sign-in is expected to end in the question about AI.
      const newcomer = { username: 'sara', password: mina.password, aiConsentVersion: undefined };
      await server.addAccount(newcomer);
      await signIn(page, newcomer);
      await keepRecoveryKey(page);
      await page.getByRole('dialog', { name: 'Osmire AI' }).waitFor();
    },
  ],
  [
    'search',
    async (page) => {
      await press(page, 'Keep AI off');
      // The shortcut comes only after the question has gone, so that the keys do not reach a page
      // that is still covered by it.
      await page.getByRole('dialog').waitFor({ state: 'detached' });
      await page.keyboard.press('Control+k');
      await typeInto(page, 'Search people, bots and conversations', 'mi');
    },
  ],
  [
    'a new conversation',
    async (page) => {
      await leave(page);
      await page.getByTitle('New conversation').click();
      await typeInto(page, 'Search people and bots', 'mi');
    },
  ],
  [
    'a new group',
    async (page) => {
      // There is no Escape first, because the button for a group is in the dialog that the step
      // before left open.
      await press(page, 'New group');
      await typeInto(page, 'Add members', 'mi');
      await page.getByRole('button', { name: /@mina/ }).click();
    },
  ],
  [
    'contacts',
    async (page) => {
      await leave(page);
      await page.getByTitle('New conversation').click();
      await page.getByRole('dialog').getByRole('button', { name: 'Contacts' }).click();
      await typeInto(page, 'Enter full name or @username', 'mi');
      await page.getByRole('button', { name: /@mina/ }).click();
      await press(page, 'Rename');
    },
  ],
];

/**
 * Works by keyboard alone: press focuses the first message in the document and sends Enter to it.
 * The wait keeps callers from pressing an action before the dialog is there.
 */
async function openMenu(page: Page): Promise<void> {
  await page.getByRole('article').first().press('Enter');
  await page.getByRole('dialog', { name: 'Message actions' }).waitFor();
}

/**
 * A group with one message serves up to the search. The profile step then moves to a chat with one
 * other person, and the steps after it build on that chat.
 */
const conversation: Step[] = [
  [
    'a conversation',
    async (page) => {
      await signIn(page, mina);
      await keepRecoveryKey(page);
      const device = new Device(page);
      await device.createGroup('Everybody who comes along', []);
      await device.write('Thursday, north gate, at nine');
    },
  ],
  ['what can be done with a message', openMenu],
  ['all emoji', (page) => press(page, 'More emoji')],
  [
    'forwarding',
    async (page) => {
      // No openMenu follows this Escape, so a Forward button still has to be in reach once the
      // emoji are closed.
      await leave(page);
      await press(page, 'Forward');
      // The group's name can belong to more than one button, and last() takes the one that comes
      // latest in the document.
      await page.getByRole('button', { name: 'Everybody who comes along' }).last().waitFor();
    },
  ],
  [
    'a pinned message and an answer',
    async (page) => {
      await leave(page);
      await openMenu(page);
      await press(page, 'Pin');
      // The pin has to be shown before the menu opens again for the reply, so that one check
      // covers both the pinned message and the answer.
      await page.getByText('Pinned message').waitFor();
      await openMenu(page);
      await press(page, 'Reply');
    },
  ],
  [
    'selected messages',
    async (page) => {
      await leave(page);
      await openMenu(page);
      await page.getByRole('button', { name: 'Select', exact: true }).click();
    },
  ],
  [
    'search',
    async (page) => {
      await leave(page);
      await press(page, 'Conversation options');
      await page.getByRole('menuitem', { name: 'Search in conversation' }).click();
      // The keys go to whatever has the focus, so the search has to take it when it opens. The
      // only message, "Thursday, north gate, at nine", holds "north" once, hence 1 / 1.
      await page.keyboard.type('north');
      await page.getByText('1 / 1').waitFor();
    },
  ],
  [
    'a profile',
    async (page, server) => {
      // The long name puts the layout to the test. Loading /chat afterwards also clears away the
      // search that the step before left open.
      await server.addAccount({ username: 'somebody_with_a_long_name', password: mina.password });
      await page.goto('/chat');
      await new Device(page).meet('somebody_with_a_long_name');
      await page.locator('.conversation-who').click();
      await page.getByText('Joined').waitFor();
    },
  ],
  [
    'what two people keep together',
    async (page) => {
      await leave(page);
      await press(page, 'Together in this chat');
      await page.getByRole('menuitem', { name: 'Shared memory' }).click();
      await page.getByText('Start something together').waitFor();
    },
  ],
  [
    'a question to both',
    async (page) => {
      // Needs the shared memory that the step before opened; the two steps after it continue in
      // the same place.
      await page.getByRole('tab', { name: 'Blind agreement' }).click();
      await press(page, 'Create');
      await page.getByRole('checkbox').last().waitFor();
    },
  ],
  [
    'a private answer',
    async (page) => {
      await page.getByRole('textbox', { name: 'What are we deciding?' }).fill('Where on Friday?');
      await page.getByRole('textbox', { name: 'Option 1' }).fill('The lake');
      await page.getByRole('textbox', { name: 'Option 2' }).fill('The opera');
      await press(page, 'Invite private answers');
      await page.getByRole('button', { name: 'Submit my private answer' }).waitFor();
    },
  ],
];

/**
 * Needs an open conversation. The exact name keeps an item from also matching a longer one that
 * contains it.
 */
const choose = async (page: Page, item: string) => {
  await press(page, 'Conversation options');
  await page.getByRole('menuitem', { name: item, exact: true }).click();
};

const groups: Step[] = [
  [
    'members',
    async (page, server) => {
      await signIn(page, mina);
      await keepRecoveryKey(page);
      // Both accounts are created, but only the first joins the group. That leaves sara to be
      // found when "sar" is typed into the member search.
      for (const username of ['somebody_with_a_long_name', 'sara']) {
        await server.addAccount({ username, password: mina.password });
      }
      await new Device(page).createGroup('Everybody who comes along', [
        'somebody_with_a_long_name',
      ]);
      await choose(page, 'Members');
      await page.getByPlaceholder('Enter full name or @username').fill('sar');
      await page.getByRole('button', { name: /@sara/ }).waitFor();
    },
  ],
  ['the rights of members', (page) => page.getByRole('tab', { name: 'Permissions' }).click()],
  [
    'the history of members',
    async (page) => {
      await page.getByRole('tab', { name: 'History' }).click();
      // Waits for the loading status to go, so that the entries are checked and not their
      // placeholder. If no status is there, the wait ends at once.
      await page.getByRole('tabpanel').getByRole('status').waitFor({ state: 'detached' });
    },
  ],
  [
    'what a group tells of itself',
    async (page) => {
      await leave(page);
      await choose(page, 'Group info');
    },
  ],
  ['the same while it is changed', (page) => press(page, 'Edit')],
  [
    'wallpapers',
    async (page) => {
      await leave(page);
      await choose(page, 'Chat appearance');
      // The path is relative to the directory the tests are started from. The blur control is
      // awaited because it belongs to a chosen picture.
      await page.locator('input[type=file]').last().setInputFiles('public/icon-192.png');
      await page.getByRole('slider', { name: 'Blur' }).waitFor();
    },
  ],
  ['the colour of a conversation', (page) => page.getByRole('tab', { name: 'Chat color' }).click()],
];

/**
 * The sections are opened one after another without a reload. Account has to stay the last of
 * them, since the next two steps press Change and Delete on the section that is open then.
 */
const settings: Step[] = [
  [
    'the own profile',
    async (page) => {
      await signIn(page, mina);
      await keepRecoveryKey(page);
      await page.goto('/settings/profile');
      await page.getByText('My QR code').waitFor();
    },
  ],
  ...[
    'AI',
    'Language',
    'Appearance',
    'Performance',
    'Privacy',
    'Notifications',
    'Security',
    'Account',
  ].map(
    (section): Step => [
      section,
      async (page) => {
        // Searches within the menu, because a section's name can also be on a button of the page
        // beside it.
        const menu = page.getByRole('navigation', { name: 'Settings menu' });
        await menu.getByRole('button', { name: section, exact: true }).click();
        // The heading comes first: before the section is there, no Loading status would exist
        // either, and the second wait would pass too early.
        await page.getByRole('heading', { level: 2 }).first().waitFor();
        await page.getByRole('status', { name: 'Loading' }).first().waitFor({ state: 'detached' });
      },
    ],
  ),
  ['a new password', (page) => page.getByRole('button', { name: 'Change', exact: true }).click()],
  [
    'the end of an account',
    async (page) => {
      await leave(page);
      // Goes no further than what this button opens, as the steps after it still need the account.
      await page.getByRole('button', { name: 'Delete', exact: true }).click();
    },
  ],
  [
    'a look from somebody else',
    async (page) => {
      await leave(page);
      await page.getByRole('button', { name: 'Appearance', exact: true }).click();
      await press(page, 'Import theme');
      await page.getByRole('dialog', { name: 'Import theme' }).waitFor();
    },
  ],
  [
    'all of them in Simple Mode',
    async (page) => {
      // Belongs at the end: this mode brings a navigation called All settings, while the section
      // steps look for one called Settings menu.
      await leave(page);
      await page.getByRole('button', { name: 'Simple Mode', exact: true }).click();
      await page.getByRole('switch', { name: 'Use Simple Mode' }).click();
      await page.getByRole('navigation', { name: 'All settings' }).waitFor();
    },
  ],
];

const bots: Step[] = [
  [
    'a bot that nobody has talked to',
    async (page) => {
      await signIn(page, mina);
      await keepRecoveryKey(page);
      // The command is only started here. It is sent once the next step agrees, so this step shows
      // the screen that asks.
      await page.goto('/chat/bots/talk/memory_bot');
      await press(page, 'Run /note');
    },
  ],
  [
    'its answer',
    async (page) => {
      await press(page, 'Agree and send');
      // Looks inside the log, because the command's name is also on buttons outside it.
      await page.getByRole('log', { name: 'Bot conversation' }).getByText('/note').waitFor();
    },
  ],
  ['its commands', (page) => press(page, 'Bot commands')],
  [
    'who it is',
    async (page) => {
      await leave(page);
      await press(page, 'View bot profile');
    },
  ],
  [
    'sources',
    async (page) => {
      // Agreeing for the first bot does not cover this one, so the step has to agree again before
      // sources can appear.
      await page.goto('/chat/bots/talk/search_bot');
      const field = page.getByRole('textbox', { name: 'Message bot' });
      await field.fill('how do I learn Python');
      await field.press('Enter');
      await press(page, 'Agree and send');
      await page.getByText('Sources').waitFor();
    },
  ],
];

/** The gallery of keys and trust, whose dialogs and banners belong to conversations. */
const trust: Step[] = [
  'verify',
  'changed',
  'verified',
  'directory',
  'incomplete',
  'group',
  'banners',
  'privacy',
  'privacy-off',
  'restore',
  'create',
  'error',
  'finish',
].map((view) => [
  view,
  (page) => page.goto(`/src/conversation/trust/gallery/index.html?view=${view}`),
]);

// The variable names become part of the test titles, so renaming a list renames its two tests.
for (const [place, steps] of Object.entries({
  waysIn,
  frame,
  people,
  conversation,
  groups,
  settings,
  bots,
  trust,
})) {
  test(`everybody can use what there is to see: ${place}`, async ({ page, server }) => {
    await server.addAccount(mina);
    for (const [name, open] of steps) {
      await open(page, server);
      // A blank page has nothing to find and would pass. This wait is a weak one, since a button
      // of the previous screen satisfies it too; steps that load something wait for it themselves.
      await page.locator('h1, button').filter({ visible: true }).first().waitFor();
      expect.soft(await operationsIn(page).findBarriers(), name).toEqual([]);
    }
  });

  test(`large letters find room on a phone: ${place}`, async ({ page, server }) => {
    await page.setViewportSize({ width: 390, height: 844 });
    const devtools = await page.context().newCDPSession(page);
    // Twice the usual 16 pixels, set before the first page loads. Only text sized relative to the
    // browser's setting grows with it. The CDP session ties this to Chromium.
    await devtools.send('Page.setFontSizes', { fontSizes: { standard: 32 } });
    await server.addAccount(mina);
    for (const [name, open] of steps) {
      await open(page, server);
      await page.locator('h1, button').filter({ visible: true }).first().waitFor();
      expect.soft(await operationsIn(page).findCutOff(), name).toEqual([]);
    }
  });
}

// A window of 1280 by 1024 at 400 % leaves 1280 / 4 = 320 by 1024 / 4 = 256 CSS pixels, with
// letters still at 16. The phone instead gets letters of one and a half times that size.
for (const [what, viewport, letters] of [
  ['a desktop at 400 %', { width: 320, height: 256 }, 16],
  ['large letters on a phone', { width: 360, height: 740 }, 24],
] as const) {
  test(`conversations, messages and what sends a photo are in sight with ${what}`, async ({
    page,
    server,
  }) => {
    await page.setViewportSize(viewport);
    const devtools = await page.context().newCDPSession(page);
    await devtools.send('Page.setFontSizes', { fontSizes: { standard: letters } });
    await server.addAccount(mina);
    await signIn(page, mina);
    await keepRecoveryKey(page);
    const device = new Device(page);
    await device.createGroup('Alps', []);
    await device.write('At nine');
    // A ratio of 1 demands the whole element. The expectation does not scroll, so the page itself
    // has to have brought the message into view.
    await expect(device.message('At nine')).toBeInViewport({ ratio: 1 });
    const photo = {
      name: 'a.png',
      mimeType: 'image/png',
      buffer: readFileSync('public/icon-192.png'),
    };
    await device.pickFiles('Gallery', [photo]);
    const send = page.getByRole('dialog').getByRole('button', { name: /^Send/ });
    await expect(send).toBeInViewport({ ratio: 1 });
    await send.click();
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await device.attach('Poll');
    // Tab moves to the control after the question, whichever that is, and the next line demands
    // that the focus is never left out of sight.
    await page.getByRole('textbox', { name: 'Question' }).press('Tab');
    await expect(page.locator(':focus')).toBeInViewport({ ratio: 1 });
    await page.keyboard.press('Escape');
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await page.getByRole('button', { name: 'Back' }).click();
    await device.listed('Alps').focus();
    await expect(device.listed('Alps')).toBeInViewport({ ratio: 1 });
  });
}
