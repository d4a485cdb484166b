import { cdp } from 'vitest/browser';

/** The page of a test file may still have the device of the file before it, which signs in whoever it can. */
export async function removeVirtualAuthenticator(): Promise<void> {
  await cdp().send('WebAuthn.disable');
}

/** Gives this browser a device that keeps passkeys and always recognises its owner. */
export async function addVirtualAuthenticator(): Promise<void> {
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
