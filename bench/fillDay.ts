/*
 * Extends the device that fillMemory leaves: its channels get 300 older messages each, and a
 * friend sends twelve albums of files. The texts of the album messages are stored as already read
 * on this device. The result adds the album's id and the reader's public keys to what fillMemory
 * gave.
 */
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { getMessages } from '../src/messaging/api/messages';
import { fillFiles } from './fillFiles';
import { fillMemory } from './fillMemory';

const PAST = 300;
/** Each time other ones: files that are the same would be loaded once. */
const ALBUMS = 12;

/** Leaves the device of somebody with channels, files and a memory, all of whose keys are in use. */
export async function fillDay() {
  const memory = await fillMemory();
  const { userId } = memory;
  const texts = Array.from({ length: PAST }, (_, n) => `Yesterday ${n}: the upper trail is open. `);
  for (const dialogId of memory.channelIds) {
    await addTestMessages(dialogId, memory.senderId, texts);
  }

  // Can be read here because fillMemory has already signed the account in and resolved its keys.
  const { publicKeyB64, pqPublicKeyB64 } = useE2eeStore.getState();
  if (!publicKeyB64 || !pqPublicKeyB64) throw new Error('The account has no keys.');
  const { id: friendId } = await registerTestAccount({ displayName: 'Photographer' });
  await controlServer({ actAs: userId });
  const albumId = await createTestDialog(userId, friendId);
  for (let album = 0; album < ALBUMS; album += 1) {
    // Five is the number of kinds in fillFiles, so an album holds one of each.
    const files = await fillFiles(albumId, 5);
    const rows = files.map(({ text: _, ...row }) => ({
      ...row,
      e2eePeerPublicKeyAtSend: publicKeyB64,
    }));
    await addTestMessages(albumId, friendId, rows);
    // The limit keeps this to the album just added. Messages and files are then paired by
    // position, so both have to be in the same order.
    const { messages } = await getMessages(albumId, { limit: files.length });
    for (const [place, { id, content, revision }] of messages.entries()) {
      const text = files[place]?.text ?? '';
      await writePlaintext(userId, albumId, id, text, content, revision, friendId);
    }
  }
  return { ...memory, albumId, reader: { userId, publicKeyB64, pqPublicKeyB64 } };
}
