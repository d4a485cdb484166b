/*
 * Measures how long 200 MiB take to be sealed and uploaded to a direct conversation, and how long
 * the page stands still meanwhile. The same page then acts as the receiver, fetches the ciphertext
 * and decrypts it, so figures are returned only for a file that arrived with its full length.
 */
import {
  decryptAttachment,
  parseAttachmentKeyPayload,
} from '@/crypto/protocol/envelopes/attachment';
import { getMessages } from '@/messaging/api/messages';
import { decryptMessageText } from '@/messaging/decrypt/messageText';
import { type BenchmarkRow, watchPage } from '@/testing/benchmark';
import { createDirect } from '@/testing/conversations';
import { disconnect, meetPeople, pendingOutboxMessages } from '@/testing/device';
import { actAs } from '@/testing/people';
import { uploadAttachment } from './uploadAttachment';

/** A film of 200 MiB, sealed, sent and opened again by the one who gets it. */
export async function benchLargeFile(): Promise<BenchmarkRow[]> {
  const [ada, bea] = await meetPeople();
  const target = await createDirect(ada, bea);
  const { dialogId } = target;
  // One call of getRandomValues fills at most 65,536 bytes. The same part is repeated 3200 times,
  // and 3200 × 65,536 = 209,715,200 bytes, which is 200 MiB.
  const part = crypto.getRandomValues(new Uint8Array(65_536));
  const data = new Blob(Array.from({ length: 3200 }, () => part));

  const send = (file: Blob) =>
    uploadAttachment({
      ...target,
      data: file,
      fileName: 'film.mp4',
      mimeType: 'video/mp4',
      type: 'video',
    });
  // The first message starts the encrypted session, whose cost has nothing to do with the file.
  await send(new Blob(['a']));

  const endWatch = watchPage();
  const start = performance.now();
  const isSent = await send(data);
  const seconds = (performance.now() - start) / 1000;
  const standstill = endWatch();

  // The send resolves once the message is queued, so the outbox must be empty before the page
  // disconnects and changes its person. Otherwise the receiver could look for a message that has
  // not left yet.
  while ((await pendingOutboxMessages(dialogId)).length > 0) {
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  disconnect();
  await actAs(bea);
  const message = (await getMessages(dialogId)).messages.at(-1);
  if (!isSent || !message?.fileUrl) throw new Error('The film did not arrive.');
  const { text } = await decryptMessageText(message, bea.userId);
  const ciphertext = new Uint8Array(await (await fetch(message.fileUrl)).arrayBuffer());
  const film = await decryptAttachment(ciphertext, parseAttachmentKeyPayload(text));
  if (film.length !== data.size) throw new Error('The film is not the one that was sent.');
  return [
    { name: 'File of 200 MiB: sealed and uploaded', value: seconds, unit: 's' },
    { name: '… the page stands still at most', value: standstill, unit: 'ms', limit: 200 },
  ];
}
