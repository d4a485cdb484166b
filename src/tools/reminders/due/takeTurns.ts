/** Of all tabs, one has its turn until it ends it or is closed. The others wait for theirs, and are called then. */
export function takeTurns(name: string, signal: AbortSignal, onTurn: () => void) {
  let turn: 'none' | 'asked' | 'own' = 'none';
  let release = () => {};

  function end(): void {
    if (turn !== 'own') return;
    turn = 'none';
    release();
  }
  signal.addEventListener('abort', end);

  function ask(): void {
    if (turn !== 'none') return;
    turn = 'asked';
    const hold = () =>
      new Promise<void>((resolve) => {
        turn = 'own';
        release = resolve;
        onTurn();
      });
    navigator.locks.request(name, { signal }, hold).catch(() => undefined);
  }

  return { isOwn: () => turn === 'own', ask, end };
}
