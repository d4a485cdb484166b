/*
 * Plays the provider of the human check inside the browser, so that a test decides when a token is
 * handed out. Both its configuration and its script are replaced by routes, which have to be in
 * place before the page loads. One test follows the tokens into the sign-in requests, another into
 * the link that leads back to the Android app. The last one leaves the routes out, to see what the
 * page says without a check.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './world.ts';

/**
 * Sixteen hexadecimal digits four times over make 64 characters. The page gets them in its address
 * and must return them unchanged in the deep link.
 */
const state = '0123456789abcdef'.repeat(4);

/** Plays the provider: each widget hands out one token, which the page shows as `token 1`, `token 2` … */
async function offerHumanCheck(page: Page): Promise<void> {
  // The key returns as the first part of each token, which shows that the page passed it on to the
  // widget.
  await page.route('**/api/auth/signup-config', (route) =>
    route.fulfill({ json: { turnstileSiteKey: 'site-key' } }),
  );
  // The answer is a script that runs in the page. Its counter goes up before use, so the tokens
  // are `site-key-1`, `site-key-2` and so on, and it starts again with each load. `reset` and
  // `remove` do nothing, which leaves the button there for another click.
  await page.route('https://challenges.cloudflare.com/**', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: `let tokens = 0;
        window.turnstile = {
          render(container, { sitekey, callback }) {
            const button = document.createElement('button');
            button.type = 'button';
            button.textContent = 'I am human';
            button.onclick = () => callback(sitekey + '-' + ++tokens);
            container.replaceChildren(button);
            return 'widget';
          },
          reset() {},
          remove() {},
        };`,
    }),
  );
}

test('a sign-in waits for the check, and each attempt takes a token of its own', async ({
  page,
  server,
}) => {
  await server.addAccount({ username: 'mina', password: 'open sesame 12' });
  await offerHumanCheck(page);
  const tokens: unknown[] = [];
  // Notes the token of each attempt and lets the request go on to the server, which still judges
  // the password itself.
  await page.route('**/api/auth/login/init', (route) => {
    tokens.push(route.request().postDataJSON().turnstileToken);
    return route.continue();
  });
  await page.goto('/login');
  const submit = page.getByRole('button', { name: 'Enter Osmire' });
  const check = page.getByRole('button', { name: 'I am human' });
  await page.getByLabel('Email address or username').fill('mina');
  await page.getByLabel('Password', { exact: true }).fill('wrong');
  await expect(check).toBeVisible();
  // Sent with the check visible but not done. The page has to stop this attempt itself, so it
  // leaves no entry in `tokens`.
  await submit.click();
  await expect(page.getByRole('alert')).toHaveText('Complete the human check before signing in.');

  await check.click();
  await submit.click();
  await expect(page.getByRole('alert')).toContainText('is not right');
  await page.getByLabel('Password', { exact: true }).fill('open sesame 12');
  // The first token went with the wrong password, so the second attempt needs another click.
  await check.click();
  await submit.click();
  await expect(page).toHaveURL(/\/chat/);
  // Two entries for three clicks on submit: the first attempt was never sent, and no token was
  // used twice.
  expect(tokens).toEqual(['site-key-1', 'site-key-2']);
});

test.describe('the page that the Android app opens', () => {
  test('hands the token back by a deep link for two minutes', async ({ page }) => {
    // Installed before the page loads, so that its timers run on the test's clock from the start.
    await page.clock.install();
    await offerHumanCheck(page);
    await page.goto(`/native-signup-verify.html?platform=native&state=${state}`);
    const status = page.getByRole('status');
    await expect(status).toHaveText('Complete the human check.');
    await page.getByRole('button', { name: 'I am human' }).click();
    await expect(status).toHaveText('Verified. Return to Osmire to finish account creation.');
    const link = page.getByRole('link', { name: 'Return to Osmire' });
    await expect(link).toHaveAttribute(
      'href',
      `osmire://auth/signup-verification?verification_state=${state}&token=site-key-1`,
    );

    // One second past the two minutes. `runFor` fires the timers due in that time without really
    // waiting.
    await page.clock.runFor(121_000);
    await expect(status).toHaveText('Verification expired. Complete a new check.');
    await expect(link).toBeHidden();
    await page.getByRole('button', { name: 'Try again' }).click();
    await page.getByRole('button', { name: 'I am human' }).click();
    await expect(link).toBeVisible();
  });

  test('says what is wrong', async ({ page }) => {
    const status = page.getByRole('status');
    await page.goto('/native-signup-verify.html');
    await expect(status).toHaveText('Open this page from Osmire’s account creation screen.');
    // The address is complete this time, but nothing plays the provider, so the page has no check
    // to offer.
    await page.goto(`/native-signup-verify.html?platform=native&state=${state}`);
    await expect(status).toHaveText(
      'Human verification is not available. Return to Osmire and try again.',
    );
    await expect(page.getByRole('button', { name: 'Try again' })).toBeVisible();
  });
});
