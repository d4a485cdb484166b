/** Keeps some settings the same on all devices of an account, until the returned function is called. */
type KeepInSync = (userId: number) => () => void;

const registered: KeepInSync[] = [];
const kept = new Map<number, { users: number; stops: (() => void)[] }>();

export function syncSettings(keep: KeepInSync): void {
  registered.push(keep);
}

/** Whoever asks first starts it, and the last one to leave ends it: twice at work, it would send everything twice. */
export function keepAllSettings(userId: number): () => void {
  const keeping = kept.get(userId) ?? { users: 0, stops: registered.map((keep) => keep(userId)) };
  kept.set(userId, keeping);
  keeping.users += 1;
  return () => {
    keeping.users -= 1;
    if (keeping.users > 0) return;
    kept.delete(userId);
    for (const stop of keeping.stops) stop();
  };
}
