import { cdp } from 'vitest/browser';

/** Gives this browser a device that keeps passkeys and always recognises its owner. */
export async function addVirtualAuthenticator(): Promise<void> {
  // The test file before this one, in the same page, may have left its own; a page can have only one.
  await cdp().send('WebAuthn.disable');
  await cdp().send('WebAuthn.enable');
  await cdp().send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      transport: 'internal',
      hasResidentKey: true,
      hasUserVerification: true,
      isUserVerified: true,
    },
  });
}
