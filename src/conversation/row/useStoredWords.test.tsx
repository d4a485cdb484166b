import { afterAll, beforeAll, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { encodePrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { forgetTexts } from '@/messaging/store/forgetMessages';
import { meetPeople, part } from '@/testing/device';
import type { Person } from '@/testing/people';
import { useStoredWords } from './useStoredWords';

let ada: Person;

beforeAll(async () => {
  [ada] = await meetPeople();
});
afterAll(part);

function Quote({ dialogId, id }: { dialogId: number; id: number }) {
  return <q>{useStoredWords(dialogId, id) || 'nothing'}</q>;
}

test('what was read of a message is shown in its own conversation alone, until it is deleted', async () => {
  const photo = {
    v: 2,
    k: btoa('k'.repeat(32)),
    iv: btoa('i'.repeat(12)),
    meta: { mime: 'image/png', name: 'tent.png', size: 9 },
  };
  const texts = [encodePrivateTextPayload({ body: '**Meet** at the hut' }), JSON.stringify(photo)];
  for (const [n, text] of texts.entries()) {
    await writePlaintext(ada.userId, 7, 41 + n, text, 'cipher');
  }
  const screen = await render(
    <>
      <Quote dialogId={7} id={41} />
      <Quote dialogId={7} id={42} />
      <Quote dialogId={8} id={41} />
    </>,
  );
  const shown = () => [...screen.container.querySelectorAll('q')].map((quote) => quote.textContent);
  await expect.poll(shown).toEqual(['Meet at the hut', '📷 Photo', 'nothing']);
  forgetTexts([41]);
  await expect.poll(shown).toEqual(['nothing', '📷 Photo', 'nothing']);
});
