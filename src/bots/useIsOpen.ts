import { type RefObject, useEffect, useRef } from 'react';

/** Whether the component is still on the screen: to be asked after a wait. */
export function useIsOpen(): RefObject<boolean> {
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  return isOpen;
}
