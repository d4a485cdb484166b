import { safeStorage } from '@/lib/storage';

/** What closing pages leave for the next one in an entry of localStorage, a line each: all tabs may close at once. */
export function closingLines(entry: string) {
  const read = () => safeStorage.get(entry)?.split('\n') ?? [];
  return {
    read,
    add: (line: string) => safeStorage.set(entry, [...read(), line].join('\n')),
    /** Other pages may have closed since they were read. */
    forget(lines: readonly (string | undefined)[]) {
      const others = read().filter((line) => !lines.includes(line));
      if (others.length === 0) safeStorage.remove(entry);
      else safeStorage.set(entry, others.join('\n'));
    },
  };
}
