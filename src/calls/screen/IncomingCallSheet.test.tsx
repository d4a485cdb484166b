/*
 * Types into the ringing sheet as somebody would who has not noticed it, with the focus on
 * "Decline", and checks when a key begins to count.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { rejectCall } from '@/calls/engine/placeCall';
import { IncomingCallSheet } from './IncomingCallSheet';

vi.mock('@/calls/engine/placeCall', () => ({ rejectCall: vi.fn(), acceptCall: vi.fn() }));

test('who writes when it rings does not decline by a blank', async () => {
  await render(<IncomingCallSheet />);
  const decline = page.getByRole('button', { name: 'Decline' }).element() as HTMLElement;
  decline.focus();
  const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  await userEvent.keyboard('so {Enter}');
  // Eyes on the keys, they may go on for a whole sentence.
  for (const word of ['very ', 'long ']) {
    // Each pause is shorter than the 1000 ms guard, but both together are longer, so this passes
    // only if letters renew the wait.
    await pause(600);
    await userEvent.keyboard(word);
  }
  expect(rejectCall).not.toHaveBeenCalled();
  await pause(1000);
  await userEvent.keyboard(' ');
  expect(rejectCall).toHaveBeenCalledOnce();
});
