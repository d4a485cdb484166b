import type { MouseEvent } from 'react';

/**
 * For a button that comes to stand where somebody has just pressed, as the answer to a question or a stop: the second
 * half of a double press was meant for the button before.
 */
export const firstPress =
  (press: () => unknown) =>
  ({ detail }: MouseEvent): void => {
    if (detail < 2) press();
  };
