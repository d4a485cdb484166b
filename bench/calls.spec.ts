/*
 * Measures how long it takes from pressing "Accept" until the voice and the picture of the other
 * arrive. A script placed in both pages sets three marks: at the click, at the first audio
 * received and at the first video frame shown. Each round places a call, accepts it, reads the
 * marks on the side of the callee and hangs up. The report gets the best round for each part.
 */
import { button, test } from './callers.ts';

const ROUNDS = 8;

/** Marks in the page when "Accept" is pressed, and when the other is heard and seen. */
function watchAnswer(): void {
  // Only the first mark of a name counts, since the timers below may report the same event several
  // times.
  const once = (name: string) => {
    if (performance.getEntriesByName(name).length === 0) performance.mark(name);
  };
  document.addEventListener(
    'click',
    ({ target }) => {
      // The click may land on something inside the button, hence the search upwards.
      if (!(target as Element).closest('.call-button-accept')) return;
      // Without this, `once` would keep the marks of the round before, and the test would read
      // those.
      for (const name of ['accept', 'voice', 'picture']) performance.clearMarks(name);
      once('accept');
      // The video element may not be there yet, so it is looked for every 5 ms. Several callbacks
      // can be waiting by the time a frame is shown, and `once` lets the first one win.
      const look = setInterval(() => {
        document
          .querySelector<HTMLVideoElement>('.call > .call-video')
          ?.requestVideoFrameCallback(() => once('picture'));
        if (performance.getEntriesByName('picture').length > 0) clearInterval(look);
      }, 5);
    },
    true,
  );
  // Each connection the page makes from now on watches itself. A synchronization source is listed
  // once audio from it has been received and played.
  window.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(configuration?: RTCConfiguration) {
      super(configuration);
      const listen = setInterval(() => {
        const sources = this.getReceivers().flatMap((receiver) =>
          receiver.track.kind === 'audio' ? receiver.getSynchronizationSources() : [],
        );
        if (sources.length === 0) return;
        clearInterval(listen);
        once('voice');
      }, 5);
    }
  };
}

test('calls', async ({ enter, bringTogether, report }) => {
  const [caller, callee] = [await enter('mina', watchAnswer), await enter('sara', watchAnswer)];
  await caller.page.goto(`/chat/${await bringTogether('direct', [caller, callee])}`);

  const times: { voice: number; picture: number }[] = [];
  while (times.length < ROUNDS) {
    await button(caller, 'Call').click();
    await caller.page.getByRole('menuitem', { name: 'Video call' }).click();
    await button(callee, 'Accept').click();
    const answer = await callee.page.waitForFunction(() => {
      const [accept, voice, picture] = ['accept', 'voice', 'picture'].map(
        (name) => performance.getEntriesByName(name)[0]?.startTime,
      );
      // Stays falsy until all three marks exist, which keeps waitForFunction waiting. With accept
      // at 1,200 and voice at 1,380, the voice took 180 ms.
      return accept && voice && picture && { voice: voice - accept, picture: picture - accept };
    });
    times.push((await answer.jsonValue()) as { voice: number; picture: number });
    // By the keyboard: the buttons may have stepped back.
    await button(callee, 'End call').press('Enter');
    // The next round presses "Call" on this side, so its call has to be over first.
    await button(caller, 'End call').waitFor({ state: 'hidden' });
  }
  // What else the machine does can only slow the others.
  const best = (part: 'voice' | 'picture') => Math.min(...times.map((time) => time[part]));
  await report([
    {
      name: 'Call: from "Accept" to the other’s voice',
      value: best('voice'),
      unit: 'ms',
      limit: 300,
    },
    { name: '… to the picture', value: best('picture'), unit: 'ms', limit: 600 },
  ]);
});
