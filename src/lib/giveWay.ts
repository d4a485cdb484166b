/** Lets the page draw and answer. A timer would take 4 ms each time, and a second in a page that is hidden. */
export function giveWay(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}

const STEP = 8;

/**
 * For long work in small steps: called between them, it gives something to wait for once the work has held the page for
 * 8 ms. Works that run side by side and share one count as one.
 */
export function pageTurns(): () => Promise<void> | undefined {
  let end = performance.now() + STEP;
  let turn: Promise<void> | undefined;
  return () => {
    if (turn === undefined && performance.now() >= end) {
      turn = giveWay().then(() => {
        turn = undefined;
        end = performance.now() + STEP;
      });
    }
    return turn;
  };
}
