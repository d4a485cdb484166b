import { useEffect, useState } from 'react';
import { create } from 'zustand';
import { AIMING_MS } from '@/page/aiming';

/**
 * How many things hold the rows in their places, and what stands above them: a pointer on its way, a pressed button, an
 * open menu. A message that arrives meanwhile would push another conversation under the finger.
 */
const useHolds = create(() => ({ count: 0 }));

/** Until the returned function is called. */
export function holdRows(): () => void {
  useHolds.setState(({ count }) => ({ count: count + 1 }));
  let isHeld = true;
  return () => {
    if (!isHeld) return;
    isHeld = false;
    useHolds.setState(({ count }) => ({ count: count - 1 }));
  };
}

export function useHoldRows(isHolding: boolean): void {
  useEffect(() => (isHolding ? holdRows() : undefined), [isHolding]);
}

export const useAreRowsHeld = () => useHolds(({ count }) => count > 0);

/** What it was before the rows were held. `view` is what somebody has chosen to see, which comes at once. */
export function useSteady<Value>(value: Value, view = ''): Value {
  const isHeld = useAreRowsHeld();
  const [steady, setSteady] = useState({ value, view });
  if (isHeld && steady.view === view) return steady.value;
  if (steady.value !== value || steady.view !== view) setSteady({ value, view });
  return value;
}

let letGo: (() => void) | undefined;
let timer: ReturnType<typeof setTimeout>;

function endAiming(): void {
  clearTimeout(timer);
  letGo?.();
  letGo = undefined;
}

function noteAiming(): void {
  letGo ??= holdRows();
  clearTimeout(timer);
  timer = setTimeout(endAiming, AIMING_MS);
}

/** For what is around the rows. */
export const aimingHandlers = {
  onPointerMove: noteAiming,
  // A finger or a wheel moves the rows instead.
  onTouchMove: noteAiming,
  onWheel: noteAiming,
  // What the press has changed is shown at once.
  onClickCapture: endAiming,
};
