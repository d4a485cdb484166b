/*
 * Checks the popup client against a fake of Google's library, and the Android hand-off against a
 * fake `fetch`. `openCodeClient` keeps the options that the client registers, so a test plays
 * Google's part by calling `callback` or `error_callback` itself, and decides when and how often
 * an answer comes.
 */
import { expect, test, vi } from 'vitest';
import { requestGoogleAndroidHandoff } from './googleApi';
import { createGoogleCodeClient, GoogleCancelled } from './googleIdentity';

/**
 * Takes the options' type from the global `Window`, as the interface itself is not exported; each
 * `NonNullable` strips one optional level.
 */
type Options = Parameters<
  NonNullable<NonNullable<NonNullable<Window['google']>['accounts']>['oauth2']>['initCodeClient']
>[0];

async function openCodeClient() {
  let google: Options | undefined;
  const initCodeClient = (options: Options) => {
    google = options;
    return { requestCode: () => undefined };
  };
  // Has to be in place before the client is created, which would otherwise load Google's script.
  window.google = { accounts: { oauth2: { initCodeClient } } };
  const client = await createGoogleCodeClient('client-id');
  return { client, google: google as unknown as Options };
}

test('a second press cancels the first, and each answer counts once', async () => {
  const { client, google } = await openCodeClient();
  const first = client.requestCode();
  const second = client.requestCode();
  await expect(first).rejects.toBeInstanceOf(GoogleCancelled);
  google.callback({ code: 'a' });
  // By now no request is waiting, so this answer must be dropped without disturbing the second
  // promise.
  google.callback({ code: 'b' });
  expect(await second).toBe('a');
});

test('closing the popup is no failure; anything else says what Google says', async () => {
  const { client, google } = await openCodeClient();
  const outcome = async (answer: () => void) => {
    // Catching before the answer is given turns the rejection into a value that the expectations
    // can inspect, and leaves no rejection unhandled.
    const request = client.requestCode().catch((error: Error) => error);
    answer();
    return request;
  };
  expect(await outcome(() => google.error_callback({ type: 'popup_closed' }))).toBeInstanceOf(
    GoogleCancelled,
  );
  expect(await outcome(() => google.callback({ error: 'access_denied' }))).toBeInstanceOf(
    GoogleCancelled,
  );
  expect(
    await outcome(() => google.callback({ error: 'x', error_description: 'Not today' })),
  ).toMatchObject({ message: 'Not today' });
  expect(await outcome(() => google.error_callback({}))).toMatchObject({
    message: 'Google sign-in could not be opened',
  });
});

test('the Android app is opened only with a hand-off that looks like one', async () => {
  const handOff = (handoff: unknown) => {
    vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ handoff }));
    return requestGoogleAndroidHandoff('code', 'c'.repeat(43));
  };
  // Exactly the shortest accepted form. The wrong ones below have 39 characters after the dot,
  // another digit, a character outside the set, and no string at all.
  const valid = `abc1.${'x'.repeat(40)}`;
  expect(await handOff(valid)).toBe(valid);
  for (const wrong of [valid.slice(0, -1), valid.replace('1', '2'), `${valid}#`, null]) {
    await expect(handOff(wrong)).rejects.toMatchObject({ code: 'GOOGLE_INVALID_HANDOFF' });
  }
  vi.restoreAllMocks();
});
