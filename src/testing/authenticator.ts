import { cdp } from 'vitest/browser';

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
