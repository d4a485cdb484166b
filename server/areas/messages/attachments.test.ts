/*
 * Checks uploads through the real routes: who can read an attachment, how long the file lives, and
 * what a group picture may be. Reading rights follow the conversations a file was sent to, so the
 * first test forwards a file, deletes its first owner and then the last message that holds it.
 */
import { expect, test } from 'vitest';
import { apiDelete, apiUpload } from '@/api/client';
import { concatBytes, randomBytes, utf8Encode } from '@/lib/bytes';
import {
  connectTestSocket,
  createTestDialog,
  createTestGroup,
  nextEvent,
} from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';

/**
 * The originalType field is always the same; the type that the picture test varies is that of the
 * file part itself.
 */
function formOf(bytes: Uint8Array<ArrayBuffer>, name: string, type = ''): FormData {
  const form = new FormData();
  form.append('originalType', 'image/png');
  form.append('file', new Blob([bytes], { type }), name);
  return form;
}

test('a file comes back byte for byte, to members only, and to those it was forwarded to', async () => {
  const [ali, bea, cem] = [
    await registerTestAccount(),
    await registerTestAccount(),
    await registerTestAccount(),
  ];
  const dialogId = await createTestDialog(ali.id, bea.id);
  const other = await createTestDialog(bea.id, cem.id);
  await controlServer({ actAs: ali.id });
  // Line breaks and dashes at the edges look like the boundary of a multipart form, so a parser
  // that cuts a byte too many or too few shows here. The name tests quotes and characters beyond
  // ASCII in the same way.
  const bytes = concatBytes(utf8Encode('\r\n--'), randomBytes(2000), utf8Encode('\r\n'));
  const name = 'ein "Brief" ✉.bin';
  const file = await apiUpload<{ fileUrl: string }>(
    `/api/chat/dialogs/${dialogId}/upload`,
    formOf(bytes, name),
  );
  expect(file).toMatchObject({ fileName: name, fileSize: bytes.length });
  // This leaves the server acting as the given user, so later calls must set the account they
  // need.
  const read = async (userId: number) => {
    await controlServer({ actAs: userId });
    const response = await fetch(file?.fileUrl ?? '');
    return response.ok ? new Uint8Array(await response.arrayBuffer()) : response.status;
  };
  expect(await read(bea.id)).toEqual(bytes);
  expect(await read(cem.id)).toBe(404);

  const beas = await connectTestSocket(bea.id);
  // Listening starts before the message is sent, or the acknowledgement could be missed.
  const acknowledged = nextEvent(beas, 'message_ack');
  beas.emit('send_message', {
    ...{ dialogId: other, tempId: 'forward', content: 'key', type: 'file' },
    ...{ e2eeProtocol: 'OMR1', fileUrl: file?.fileUrl },
  });
  const { message } = await acknowledged;
  expect(await read(cem.id)).toEqual(bytes);

  // Its first conversation goes with the account; the forwarded message keeps it.
  await controlServer({ deleteAccount: ali.id });
  expect(await read(cem.id)).toEqual(bytes);
  // The last read was made as cem, but the forwarded message is bea's to delete.
  await controlServer({ actAs: bea.id });
  await apiDelete(`/api/chat/messages/${message.id}`);
  expect(await read(cem.id)).toBe(404);
  expect(await read(bea.id)).toBe(404);
  beas.disconnect();
});

test('a picture of a group has a size limit and a type', async () => {
  const ali = await registerTestAccount();
  const path = `/api/chat/dialogs/${await createTestGroup([ali.id])}/avatar`;
  // One byte more than 10 MiB.
  const large = new Uint8Array(10 * 1024 * 1024 + 1);
  await expect(apiUpload(path, formOf(large, 'a.png', 'image/png'))).rejects.toMatchObject({
    status: 413,
  });
  await expect(
    apiUpload(path, formOf(randomBytes(10), 'a.svg', 'image/svg+xml')),
  ).rejects.toMatchObject({ status: 400 });
  expect(await apiUpload(path, formOf(randomBytes(10), 'a.avif', 'image/avif'))).toHaveProperty(
    'avatarUrl',
  );
});
