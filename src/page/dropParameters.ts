import type { SetURLSearchParams } from 'react-router';

/** Takes out of the address what it has asked for: going back must not ask for it again. */
export function dropParameters(setParameters: SetURLSearchParams, ...names: string[]): void {
  setParameters(
    (current) => {
      for (const name of names) current.delete(name);
      return current;
    },
    { replace: true },
  );
}
