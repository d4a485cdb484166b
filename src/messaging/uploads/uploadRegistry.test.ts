/*
 * Checks the upload registries by themselves, with entries set by hand and no server. A cancel
 * must clear one operation id from the maps and the message store without touching its neighbour,
 * and cancelling all must empty the maps. The last cases cover the cleaning of MIME types.
 */
import { expect, test, vi } from 'vitest';
import type { ChatMessage } from '@/contract/messages';
import { useMessageStore } from '@/messaging/store/messageStore';
import {
  cancelAllUploads,
  cancelUpload,
  normalizeMimeType,
  uploadControllers,
  uploadPreviewUrls,
  uploadRetryRequests,
} from './uploadRegistry';
import type { HeldFile } from './uploadRequest';

/** Registers an upload as it stands while its file is on the way. */
function beginUpload(tempId: string): AbortSignal {
  const controller = new AbortController();
  uploadControllers.set(tempId, controller);
  uploadRetryRequests.set(tempId, {} as HeldFile);
  uploadPreviewUrls.set(tempId, URL.createObjectURL(new Blob(['a'])));
  // Only the fields that adding and removing the row need are filled in.
  const message = { id: -1, dialogId: 5, senderId: 1, _tempId: tempId } as ChatMessage;
  useMessageStore.getState().addOptimistic(5, message);
  return controller.signal;
}

const shownMessages = () =>
  useMessageStore.getState().byDialog[5]?.items.map(({ _tempId }) => _tempId);

test('a cancelled upload leaves nothing behind, and the others go on', () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  const [first, second] = [beginUpload('a'), beginUpload('b')];
  // Read before the cancel, which deletes the entry along with the preview.
  const preview = uploadPreviewUrls.get('a');
  cancelUpload(5, 'a');
  expect([first.aborted, second.aborted]).toEqual([true, false]);
  // Exactly one call also shows that the preview of 'b' is still usable.
  expect(revoke).toHaveBeenCalledExactlyOnceWith(preview);
  expect(shownMessages()).toEqual(['b']);
  expect(uploadRetryRequests.has('a')).toBe(false);

  cancelAllUploads();
  expect(second.aborted).toBe(true);
  expect([uploadControllers.size, uploadRetryRequests.size, uploadPreviewUrls.size]).toEqual([
    0, 0, 0,
  ]);
});

// Only what stands before the first semicolon counts, trimmed and in lower case. In the last two
// cases that part is empty, so the general binary type takes its place.
test.each([
  [' Audio/WebM; codecs=opus', 'audio/webm'],
  ['', 'application/octet-stream'],
  ['; charset=x', 'application/octet-stream'],
])('the type %o is sent as %s', (type, expected) => {
  expect(normalizeMimeType(type)).toBe(expected);
});
