import { useLayoutEffect, useRef, useState } from 'react';

/** Always the same function, which does what the newest one does: for what must not be drawn or made anew with it. */
export function useLatest<Args extends unknown[], Result>(
  action: (...args: Args) => Result,
): (...args: Args) => Result {
  const latest = useRef(action);
  useLayoutEffect(() => {
    latest.current = action;
  });
  const [steady] = useState(
    () =>
      (...args: Args) =>
        latest.current(...args),
  );
  return steady;
}
