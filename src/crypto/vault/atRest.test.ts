/*
 * Sends known texts, private keys and seeds through the code that stores them, then searches a
 * dump of the device's storage for each. A row in the old readable form goes in first and is
 * sealed by the scan; the rest is written by its own module. `storedForm` gives a value the shape
 * it would have in the dump, both where something must be found and where nothing may be.
 */
import { expect, test } from 'vitest';
import { saveIdentity } from '@/crypto/identity/keystore';
import { stagePrekeys, storeStagedPrekeys } from '@/crypto/prekeys/privatePrekeys';
import { generateIdentity, importPrivateKey } from '@/crypto/protocol/envelopes/identityKeys';
import { createSigningKeyPair, generatePrekeySet } from '@/crypto/protocol/prekeys';
import { base64Decode, decodeBase64Url } from '@/lib/bytes';
import { persistComposerDraft } from '@/messaging/drafts/draftRecords';
import { writeEncryptedMediaCache } from '@/messaging/store/mediaCache';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { dumpStorage, storedForm } from '@/testing/storageDump';
import { setAppSecret } from './appSecrets';
import { protectLegacyPlaintextRows, writePlaintext } from './plaintextStore';

const ME = 7;

test('no secret and no text lies readable on the device', async () => {
  const texts = {
    message: 'We meet at the old harbour — ساعت پنج',
    earlierMessage: 'Written by an earlier version',
    draft: 'What I have not sent yet',
    media: 'the picture of the harbour',
    appSecret: 'the key to the attic',
  };
  const identity = await generateIdentity();
  const signing = await createSigningKeyPair();
  const prekeys = await generatePrekeySet(signing.privateJwk, 1, 1);

  // With `text` added and no `ciphertext`, this is what `isLegacyRow` takes for a row that still
  // has to be sealed.
  const legacy = { id: `${ME}:2`, userId: ME, dialogId: 3, messageId: 2, storedAt: 1 };
  await vaultRequest(vaultStores.messagePlaintext, 'readwrite', (store) =>
    store.put({ ...legacy, text: texts.earlierMessage }),
  );
  // Proves that the search can find a readable text, without which the empty result at the end
  // would say little. It has to run before the scan takes that text away.
  expect(await dumpStorage()).toContain(storedForm(texts.earlierMessage));
  await protectLegacyPlaintextRows();
  await writePlaintext(ME, 3, 1, texts.message, 'cipher');
  await persistComposerDraft(ME, 3, texts.draft);
  await setAppSecret(ME, 'attic', texts.appSecret);
  const source = 'https://files.example/1';
  const reference = { userId: ME, dialogId: 3, messageId: 1, source };
  await writeEncryptedMediaCache(reference, new Blob([texts.media]));
  await saveIdentity({
    userId: ME,
    privateKey: await importPrivateKey(identity.privateJwk),
    privateJwk: identity.privateJwk,
    pqSeedB64: identity.pqSeedB64,
    publicKeyB64: identity.publicKeyB64,
    keyVersion: 1,
    createdAt: new Date().toISOString(),
    signingJwk: signing.privateJwk,
    signingPublicKeyB64: signing.publicKeyB64,
  });
  await stagePrekeys(ME, prekeys, { rotatesSigned: true, replacesPool: false });
  await storeStagedPrekeys(ME, () => true);

  const dump = await dumpStorage();
  // The search reaches what is stored: public keys and addresses are there.
  expect(dump).toContain(identity.publicKeyB64);
  expect(dump).toContain('__osmire_encrypted_media_cache__');
  // In a JWK, `d` is the private part, as base64url text.
  const privateParts = [
    identity.privateJwk,
    signing.privateJwk,
    prekeys.signedPreKey.privateJwk,
    prekeys.oneTimePreKeys[0]?.privateJwk,
  ].map((jwk) => jwk?.d ?? 'missing');
  const seeds = [identity.pqSeedB64, prekeys.kemPreKey.seed];
  // Keys and seeds are looked for twice, as encoded text and as the bytes behind it: a key stored
  // raw would not match its base64 form.
  const secrets = [
    ...Object.values(texts),
    ...privateParts,
    ...privateParts.map(decodeBase64Url),
    ...seeds,
    ...seeds.map(base64Decode),
  ];
  // Comparing the hits with an empty list makes a failure show what was found.
  expect(secrets.filter((secret) => dump.includes(storedForm(secret)))).toEqual([]);
});
