/*
 * Plays the browser's part in installing: it dispatches a made-up beforeinstallprompt event,
 * disguises the navigator, and watches what the card does. Whether the component took an offer is
 * read from defaultPrevented, as its listener cancels each offer that it receives. Storage, the
 * signed-in user and the disguise are reset before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { setInstallPlace } from '@/page/installPlace';
import { useAuthStore } from '@/session/authStore';
import { signInNewAccount } from '@/testing/people';
import { InstallPrompt } from './InstallPrompt';

/**
 * Must equal the key in InstallPrompt.tsx, which does not export it.
 */
const DISMISSED_KEY = 'osmire.install-dismissed-at';
/**
 * A day in milliseconds: 24 × 60 × 60 × 1000.
 */
const DAY = 86_400_000;

/** The browser offers to install the page, and the person answers its question so. */
function offerInstallation(outcome: 'accepted' | 'dismissed') {
  // Without cancelable, preventDefault() would have no effect and defaultPrevented would stay
  // false in every test.
  const offer = new Event('beforeinstallprompt', { cancelable: true });
  const userChoice = Promise.resolve({ outcome });
  window.dispatchEvent(Object.assign(offer, { prompt: () => userChoice, userChoice }));
  return offer;
}

function pretendToBe(device: object): void {
  for (const [name, value] of Object.entries(device)) {
    // An own property hides the getter on the prototype. It has to be configurable, or beforeEach
    // could not delete it again.
    Object.defineProperty(navigator, name, { value, configurable: true });
  }
}

beforeEach(() => {
  localStorage.clear();
  useAuthStore.setState({ user: null });
  // Deleting the own property brings the browser's real value back; where there is none, nothing
  // happens.
  for (const name of ['userAgent', 'standalone']) Reflect.deleteProperty(navigator, name);
});

test.each([
  ['accepted', false],
  ['dismissed', true],
] as const)('an offer that is %s is taken from the screen', async (outcome, isSnoozed) => {
  const screen = await render(<InstallPrompt />);
  const card = screen.getByRole('region', { name: 'Install Osmire' });
  expect(offerInstallation(outcome).defaultPrevented).toBe(true);
  await screen.getByRole('button', { name: 'Install' }).click();
  await expect.element(card).not.toBeInTheDocument();
  // Accepting leaves no timestamp behind; declining the browser's question is stored just like a
  // click on "Not now".
  expect(localStorage.getItem(DISMISSED_KEY) !== null).toBe(isSnoozed);
});

// The snooze lasts 30 days, so 29 days is too early and 31 is late enough. 'yesterday' becomes
// NaN, which fails the comparison with 0 and counts as no dismissal.
test.each([
  [String(Date.now() - 29 * DAY), false],
  [String(Date.now() - 31 * DAY), true],
  ['yesterday', true],
])('after a dismissal at %s the offer counts: %s', async (dismissedAt, counts) => {
  localStorage.setItem(DISMISSED_KEY, dismissedAt);
  await render(<InstallPrompt />);
  expect(offerInstallation('accepted').defaultPrevented).toBe(counts);
});

test('on an iPhone the card explains the steps, and stays away once it was dismissed', async () => {
  pretendToBe({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X)' });
  const screen = await render(<InstallPrompt />);
  await screen.getByRole('button', { name: 'How' }).click();
  const steps = screen.getByRole('listitem');
  await expect
    .poll(() => steps.elements().map((step) => step.textContent.replace(/\s+/g, ' ')))
    .toEqual([
      "Tap Share in Safari's toolbar",
      'Choose Add to Home Screen',
      'Keep Open as Web App enabled if shown, tap Add, then launch Osmire from your Home Screen.',
    ]);
  await screen.getByRole('button', { name: 'Not now' }).click();
  await screen.unmount();
  const later = await render(<InstallPrompt />);
  // The card is imported on demand. Without this pause the container would be empty even if the
  // card were still on its way.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(later.container.childElementCount).toBe(0);
});

test('the installed app has nothing to offer', async () => {
  pretendToBe({ standalone: true });
  await render(<InstallPrompt />);
  // An installed app never gets as far as adding the listener, so nobody cancels the event.
  expect(offerInstallation('accepted').defaultPrevented).toBe(false);
});

test('whoever is signed in sees the offer only where a screen has room for it', async () => {
  await signInNewAccount();
  const screen = await render(<InstallPrompt />);
  const card = screen.getByRole('region', { name: 'Install Osmire' });
  offerInstallation('accepted');
  await new Promise((resolve) => setTimeout(resolve, 100));
  await expect.element(card).not.toBeInTheDocument();
  // The offer came before there was a place and must have been kept: the card appears as soon as
  // the ref hands over an element, and goes when unmounting takes that element away.
  const list = await render(<div data-testid="place" ref={setInstallPlace} />);
  await expect.element(list.getByTestId('place').getByText('Install Osmire')).toBeVisible();
  await list.unmount();
  await expect.element(card).not.toBeInTheDocument();
});
