/*
 * Takes people through registration, sign-in, passkeys and recovery on the real screens, largely
 * by keyboard. Keys go to whatever has the focus, so an expectation of focus is both a check and
 * the wait that makes the typing after it land in the right field. Codes are read from the server
 * control after the page has asked for them. Sara is the one who registers, while mina stands for
 * somebody with an account, which each test adds when it needs it. The later tests cover
 * interruptions and failures, and check that entries survive them.
 */
import type { Page } from '@playwright/test';
import { inPersian } from './language.ts';
import { fillSignIn, keepRecoveryKey, signIn, signOut } from './signIn.ts';
import { expect, test } from './world.ts';

const mina = {
  username: 'mina',
  password: 'open sesame 12',
  email: 'mina@example.com',
  displayName: 'Mina',
};

/**
 * Stops with both passwords typed and the box ticked, so that each caller submits in its own way.
 * The code is passed as a function because it does not exist until the address has been sent.
 */
async function registerUpToPassword(page: Page, readCode: () => Promise<string>): Promise<void> {
  await page.goto('/register');
  await page.getByLabel('Email address').fill(' Sara@Example.com ');
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Digit 1')).toBeFocused();
  await page.keyboard.type(await readCode());
  await expect(page.getByRole('textbox', { name: 'Username' })).toBeFocused();
  await page.keyboard.type('sara');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('button', { name: 'Continue' })).toBeFocused();
  await page.keyboard.press('Enter');
  // Without exact, the label would also match Confirm password.
  await expect(page.getByLabel('Password', { exact: true })).toBeFocused();
  await page.keyboard.type('correct horse 9');
  await page.getByLabel('Confirm password').fill('correct horse 9');
  await page.getByRole('checkbox').check();
}

test('register by keyboard alone, sign out, sign in again', async ({ page, server }) => {
  await registerUpToPassword(page, () => server.lastEmailCode('sara@example.com'));
  // The focus is still on the checkbox, from where Enter submits the form.
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/\/chat/);
  await keepRecoveryKey(page);

  await signOut(page);
  // The reload shows that signing out outlasts the page, and is not just a change of screen.
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Welcome back' })).toBeVisible();

  await fillSignIn(page, 'SARA@example.com', 'correct horse 9');
  await expect(page).toHaveURL(/\/chat/);
});

test('a taken name leads back to its field, and another one finishes the registration', async ({
  page,
  server,
}) => {
  // The address stays mina's, so only the name collides. It does so despite the capital: "Sara" is
  // taken when "sara" is typed.
  await server.addAccount({ ...mina, username: 'Sara' });
  await registerUpToPassword(page, () => server.lastEmailCode('sara@example.com'));
  await page.getByRole('button', { name: 'Create my account' }).click();
  await expect(page.getByRole('alert')).toContainText('That username is taken.');
  const name = page.getByRole('textbox', { name: 'Username' });
  await expect(name).toBeFocused();
  await name.fill('sara_k');
  await page.getByRole('button', { name: 'Continue' }).click();
  // The password was kept while the name was corrected, so the second attempt needs neither new
  // typing nor another code.
  await expect(page.getByLabel('Password', { exact: true })).toHaveValue('correct horse 9');
  await page.getByRole('button', { name: 'Create my account' }).click();
  await expect(page).toHaveURL(/\/chat/);
});

test('back leads to the step before, not out of a registration or recovery', async ({
  page,
  server,
}) => {
  const heading = (name: string) => page.getByRole('heading', { name });
  await page.goto('/login');
  await page.getByRole('link', { name: 'Create an account' }).click();
  await page.getByLabel('Email address', { exact: true }).fill('sara@example.com');
  await page.keyboard.press('Enter');
  await page.getByLabel('Digit 1').click();
  await page.keyboard.type(await server.lastEmailCode('sara@example.com'));
  await page.getByRole('textbox', { name: 'Username' }).fill('sara');
  await page.keyboard.press('Enter');
  // The next step has to be on screen before going back, or the history would be left from the
  // wrong place.
  await expect(page.getByRole('textbox', { name: 'Username' })).toBeHidden();
  // From the step after the name, back leads to the name, then the code, then the address, and
  // only the fourth time to the sign-in page that the registration was opened from.
  await page.goBack();
  await expect(page.getByRole('textbox', { name: 'Username' })).toHaveValue('sara');
  for (const earlier of ['Enter your code', 'Confirm your email']) {
    await page.goBack();
    await expect(heading(earlier)).toBeVisible();
  }
  await page.goBack();
  await expect(heading('Welcome back')).toBeVisible();

  await page.getByRole('button', { name: 'Forgot your password?' }).click();
  // Nobody has this address, and the code field appears all the same. Escape then does for the
  // recovery what back did for the registration, and the typed address is kept.
  await page.getByLabel('Email address', { exact: true }).fill('sarah@example.com');
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Recovery code')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByLabel('Email address')).toHaveValue('sarah@example.com');
  await page.keyboard.press('Escape');
  await expect(heading('Welcome back')).toBeVisible();
});

test('sign in with a passkey, by its button and from the auto-fill', async ({ page, server }) => {
  await server.addAccount(mina);
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('WebAuthn.enable');
  // Takes the place of a fingerprint reader: it stores passkeys on the device, counts the user as
  // verified and confirms each request without a touch.
  await devtools.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      transport: 'internal',
      hasResidentKey: true,
      hasUserVerification: true,
      isUserVerified: true,
      automaticPresenceSimulation: true,
    },
  });
  // This device takes every offer at once, so that the auto-fill would be faster than the button.
  await page.addInitScript(() => {
    // Runs in every newly loaded document, and the flag is looked up at each call. Auto-fill is
    // therefore off until the test sets autofill on the window, with no reload needed.
    PublicKeyCredential.isConditionalMediationAvailable = async () => 'autofill' in window;
  });
  await signIn(page, mina);
  await keepRecoveryKey(page);
  await page.goto('/settings/security');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  const confirmation = page.getByRole('dialog', { name: 'Confirm passkey setup' });
  await confirmation.getByLabel('Password', { exact: true }).fill(mina.password);
  await confirmation.getByRole('button', { name: 'Confirm' }).click();
  await expect(page.getByText('Passkey saved')).toBeVisible();
  await page.goto('/chat');

  await signOut(page);
  await page.getByRole('button', { name: 'Sign in with fingerprint or face' }).click();
  await expect(page).toHaveURL(/\/chat/);

  // The flag is lost when a page loads, so the way from here to the sign-in screen must not
  // include a load.
  await page.evaluate(() => Object.assign(window, { autofill: true }));
  // Starts listening before the sign-out, because the auto-fill can answer at once. Awaiting it
  // matters: the address is /chat before signing out too, so the last expectation alone could pass
  // without any sign-in.
  const signedIn = page.waitForResponse('**/api/auth/passkeys/login');
  await page.getByRole('button', { name: 'Open account menu' }).click();
  await page.getByRole('menuitem', { name: 'Sign out' }).click();
  await signedIn;
  await expect(page).toHaveURL(/\/chat/);
});

test('recover by e-mail code', async ({ page, server }) => {
  await server.addAccount(mina);
  await page.goto('/login');
  await page.getByRole('button', { name: 'Forgot your password?' }).click();
  await page.getByLabel('Email address').fill(mina.email);
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Recovery code')).toBeFocused();
  // A wrong code first, to show that a refused attempt does not spoil the real one. The fill below
  // replaces these digits, while typing would add to them.
  await page.keyboard.type('000000');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('That code is wrong or has expired.');
  await page.getByLabel('Recovery code').fill(await server.lastEmailCode(mina.email));
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('New password')).toBeFocused();
  await page.keyboard.type('a new password');
  await page.getByLabel('Type it again').fill('a new password');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Sign in with the new password' }).click();
  await fillSignIn(page, mina.email, 'a new password');
  await expect(page).toHaveURL(/\/chat/);
});

test('a page that a phone has closed while its owner read the mail still takes the code', async ({
  page,
  server,
}) => {
  // Leaving a half-finished form may raise a question from the browser, and accepting it lets the
  // reload go on.
  page.on('dialog', (dialog) => dialog.accept());
  await page.goto('/register');
  await page.getByLabel('Email address').fill('sara@example.com');
  await page.keyboard.press('Enter');
  await page.getByLabel('Digit 1').waitFor();
  // A reload throws away everything the page held in memory, as a phone does when it closes one.
  // The step has to come back from what was stored, and with the code still valid.
  await page.reload();
  await expect(page.getByLabel('Digit 1')).toBeFocused();
  await page.keyboard.type(await server.lastEmailCode('sara@example.com'));
  await expect(page.getByRole('textbox', { name: 'Username' })).toBeFocused();

  await server.addAccount(mina);
  await page.goto('/login');
  await page.getByRole('button', { name: 'Forgot your password?' }).click();
  await page.getByLabel('Email address', { exact: true }).fill(mina.email);
  await page.keyboard.press('Enter');
  await page.getByLabel('Recovery code').waitFor();
  await page.reload();
  await page.getByLabel('Recovery code').fill(await server.lastEmailCode(mina.email));
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('New password')).toBeFocused();
  // After the code has been accepted the rule is another: the step for the new password does not
  // survive a reload, and the person starts again at the sign-in.
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Welcome back' })).toBeVisible();
});

test('whoever cannot read what went wrong changes the language, and reads it then', async ({
  page,
}) => {
  await page.goto('/login');
  await fillSignIn(page, 'nobody', 'open sesame 12');
  const alert = page.getByRole('alert');
  await expect(alert).toHaveText('That email address, username or password is not right.');
  await page.getByRole('button', { name: 'فارسی' }).click();
  // No second attempt is made. The message already on screen has to change its language, and the
  // name typed before has to stay.
  await expect(alert).toHaveText(
    inPersian('That email address, username or password is not right.'),
  );
  await expect(page.getByLabel(inPersian('Email address or username'))).toHaveValue('nobody');
});

test.describe('what goes wrong leaves the person on the screen, with their entries', () => {
  test.beforeEach(async ({ page, server }) => {
    await server.addAccount(mina);
    await page.goto('/login');
  });

  test('a wrong password', async ({ page }) => {
    await fillSignIn(page, 'mina', 'open sesame 13');
    await expect(page.getByRole('alert')).toHaveText(
      'That email address, username or password is not right.',
    );
    await expect(page.getByLabel('Email address or username')).toHaveValue('mina');
    // Selected, so that typing replaces it.
    await expect(page.getByLabel('Password', { exact: true })).toBeFocused();
    // Nothing is cleared first. If the old entry were not selected, the field would hold "open
    // sesame 13open sesame 12" and the sign-in would fail.
    await page.keyboard.type(mina.password);
    await page.keyboard.press('Enter');
    await expect(page).toHaveURL(/\/chat/);
  });

  test('a lost network', async ({ page, context }) => {
    // The page has to be loaded and ready before the network goes, or there would be no form to
    // fill in.
    await expect(page.getByLabel('Email address or username')).toBeFocused();
    await context.setOffline(true);
    await fillSignIn(page, 'mina', mina.password);
    await expect(page.getByRole('alert')).toHaveText(
      'You appear to be offline. Check your connection and try again.',
    );
    await context.setOffline(false);
    // Only the button is pressed, so this passes only if name and password are still in their
    // fields.
    await page.getByRole('button', { name: 'Enter Osmire' }).click();
    await expect(page).toHaveURL(/\/chat/);
  });

  test('a server that answers 500', async ({ page, server }) => {
    // With times: 1 the first request alone gets the 500, and the second press reaches the working
    // server.
    await server.breakOn({ path: '/api/auth/login', kind: 'refuse', status: 500, times: 1 });
    await fillSignIn(page, 'mina', mina.password);
    await expect(page.getByRole('alert')).toHaveText(
      'Something went wrong on our end. Please try again in a moment.',
    );
    await page.getByRole('button', { name: 'Enter Osmire' }).click();
    await expect(page).toHaveURL(/\/chat/);
  });
});
