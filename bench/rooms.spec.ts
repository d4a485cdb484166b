/*
 * Measures the time from pressing "Join now" until a voice arrives, with one guest staying in the
 * room while another joins and leaves it in rounds. `watchRoom` sets two marks in the listener's
 * page, and the test waits for both and takes their difference. Each join loads the page anew.
 */
import { button, type Caller, test } from './callers.ts';

const ROUNDS = 5;

/** Marks when "Join now" is pressed, and when the first sound has been opened and played. */
function watchRoom(): void {
  const connections: RTCPeerConnection[] = [];
  // Keeps hold of each connection the page creates, as there is no other way to ask for its
  // receivers from here. The class extends the original, which is read before the assignment.
  window.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(configuration?: RTCConfiguration) {
      super(configuration);
      connections.push(this);
    }
  };
  // What cannot be decrypted never reaches the player, which names its sources.
  const isHeard = () =>
    connections.some((connection) =>
      connection
        .getReceivers()
        .some(
          (receiver) =>
            receiver.track.kind === 'audio' && receiver.getSynchronizationSources().length > 0,
        ),
    );
  // Listens in the capture phase, ahead of the button's own handlers. The list is thus emptied
  // before the click can create a connection, and the start mark includes all the work of joining.
  document.addEventListener(
    'click',
    ({ target }) => {
      if ((target as Element).closest('button')?.textContent !== 'Join now') return;
      performance.clearMarks();
      connections.length = 0;
      performance.mark('join');
      const listen = setInterval(() => {
        if (!isHeard()) return;
        clearInterval(listen);
        performance.mark('voice');
      }, 5);
    },
    true,
  );
}

test('rooms', async ({ enter, bringTogether, report }) => {
  const [speaker, listener] = [await enter('mina'), await enter('sara', watchRoom)];
  const dialogId = await bringTogether('group', [speaker, listener]);
  const join = async (guest: Caller, name: 'Join now' | 'Start room') => {
    await guest.page.goto(`/chat/${dialogId}?room=1`);
    await button(guest, name).click();
    await button(guest, 'Leave room').waitFor();
  };
  await join(speaker, 'Start room');

  const times: number[] = [];
  while (times.length < ROUNDS) {
    await join(listener, 'Join now');
    const time = await listener.page.waitForFunction(() => {
      const [start, voice] = ['join', 'voice'].map(
        (name) => performance.getEntriesByName(name)[0]?.startTime,
      );
      // Stays undefined until both marks exist, which keeps `waitForFunction` asking. Marks at
      // 2000 and 2640 give 640.
      return start && voice && voice - start;
    });
    times.push((await time.jsonValue()) as number);
    await button(listener, 'Leave room').click();
  }
  await report([
    // What else the machine does can only slow the others.
    {
      name: 'Room: from "Join now" to the first voice',
      value: Math.min(...times),
      unit: 'ms',
      limit: 1000,
    },
  ]);
});
