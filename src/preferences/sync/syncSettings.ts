/** Keeps some settings the same on all devices of an account, until the returned function is called. */
type KeepInSync = (userId: number) => () => void;

const registered: KeepInSync[] = [];

export function syncSettings(keep: KeepInSync): void {
  registered.push(keep);
}

export function keepAllSettings(userId: number): () => void {
  const stops = registered.map((keep) => keep(userId));
  return () => {
    for (const stop of stops) stop();
  };
}
