/*
 * Opens the app in the two surroundings that Telegram gives it: inside its Android app, and in a
 * frame on a web page. The first test answers the request for Telegram's script with the one below
 * and reads back the calls collected in `told`. The second watches which paths are requested while
 * the app is framed.
 */
import { expect, test } from './world.ts';

/** Does what the app needs of Telegram's script, and keeps what it is told. */
const script = `
  const told = (window.told = []);
  const tell = (name) => (value) => told.push([name, value].filter(Boolean).join(' '));
  window.Telegram = { WebApp: {
    initData: 'user=1', platform: 'android', viewportHeight: 640, viewportStableHeight: 600,
    contentSafeAreaInset: { top: 46 },
    isVersionAtLeast: () => true, onEvent: () => {},
    ready: tell('ready'), expand: tell('expand'), close: tell('close'),
    setHeaderColor: tell('header'), setBackgroundColor: tell('background'),
    BackButton: { show: tell('show'), hide: tell('hide'), onClick: () => {} },
  } };`;

test('inside the Telegram app, Osmire fits its header, insets and colours', async ({ page }) => {
  // Has to be in place before the page is opened, or the first load would ask the network for the
  // script.
  await page.route('**/assets/telegram-web-app.js', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: script }),
  );
  await page.goto('/login#tgWebAppVersion=8.0');
  await expect(page.locator('html')).toHaveAttribute('data-telegram-platform', 'android');
  await expect(page.getByRole('heading', { name: 'Welcome back' })).toBeVisible();
  // Comes from `contentSafeAreaInset.top`, which the script sets to 46.
  await expect(page.locator('html')).toHaveCSS('--osmire-safe-top', '46px');
  const told = () => page.evaluate(() => (window as unknown as { told: string[] }).told);
  expect(await told()).toEqual(expect.arrayContaining(['ready', 'expand', 'hide']));

  const colours = async () => (await told()).filter((call) => call.startsWith('header'));
  const before = await colours();
  // Whichever theme the page began with, one of these two settings is a change, so a new header
  // colour is due.
  await page.evaluate(() => document.documentElement.setAttribute('data-theme', 'light'));
  await page.evaluate(() => document.documentElement.setAttribute('data-theme', 'dark'));
  await expect.poll(colours).not.toEqual(before);
});

test("in the frame of Telegram's web client there is only the way out", async ({
  page,
  context,
}) => {
  const requests: string[] = [];
  // Hears the requests of the frame too, but not those of the page that the link opens, which is a
  // `Page` of its own.
  page.on('request', (request) => requests.push(new URL(request.url()).pathname));
  await page.route('**/web-client', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: '<iframe src="/chat#tgWebAppVersion=8.0" width="600" height="700"></iframe>',
    }),
  );
  await page.goto('/web-client');
  const frame = page.frameLocator('iframe');
  await expect(frame.getByRole('heading', { name: 'Open Osmire in your browser' })).toBeVisible();
  const [opened] = await Promise.all([
    context.waitForEvent('page'),
    frame.getByRole('link', { name: 'Open Osmire' }).click(),
  ]);
  await expect(opened.getByRole('heading', { name: 'Welcome back' })).toBeVisible();
  expect(requests.filter((path) => path.startsWith('/api'))).toEqual([]);
});
