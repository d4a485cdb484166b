/** Comes with the first reason to celebrate. Where it cannot, nobody misses it. */
const throwIn = (reason: (code: typeof import('./bursts')) => void) => {
  import('./bursts').then(reason).catch(() => undefined);
};

export const emojiBurst = (x: number, y: number, emoji: string): void =>
  throwIn((bursts) => bursts.emojiBurst(x, y, emoji));

export const confettiBurst = (): void => throwIn((bursts) => bursts.confettiBurst());
