/*
 * Builds a real MediaRoom, feeds its encryption worker's listeners an `enable` message about a
 * participant who is not in the room, and expects no uncaught error.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { MediaRoom } from './mediaRoom';

afterEach(() => vi.unstubAllGlobals());

test('what the encryption still says of somebody who has left does no harm', async () => {
  const workers: Worker[] = [];
  const RealWorker = Worker;
  // The room keeps its worker private, so this subclass notes each one built while still starting
  // a real worker.
  vi.stubGlobal(
    'Worker',
    class extends RealWorker {
      constructor(url: URL, options?: WorkerOptions) {
        super(url, options);
        workers.push(this);
      }
    },
  );
  const { devices } = useRoomStore.getState();
  const room = new MediaRoom({ noiseSuppression: false, devices });
  const failures: string[] = [];
  const note = (event: ErrorEvent) => {
    event.preventDefault();
    failures.push(event.message);
  };
  // An exception in a listener does not come out of `dispatchEvent`; it surfaces as an error event
  // on the window.
  window.addEventListener('error', note);
  const data = { kind: 'enable', data: { enabled: true, participantIdentity: 'omid' } };
  expect(workers).toHaveLength(1);
  workers[0]?.dispatchEvent(new MessageEvent('message', { data }));
  window.removeEventListener('error', note);
  await room.disconnect();
  expect(failures).toEqual([]);
});
