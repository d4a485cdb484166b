import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { rejectCall } from '@/calls/engine/placeCall';
import { IncomingCallSheet } from './IncomingCallSheet';

vi.mock('@/calls/engine/placeCall', () => ({ rejectCall: vi.fn(), acceptCall: vi.fn() }));

test('who writes when it rings does not decline by the next blank', async () => {
  await render(<IncomingCallSheet />);
  const decline = page.getByRole('button', { name: 'Decline' }).element() as HTMLElement;
  decline.focus();
  await userEvent.keyboard('so {Enter}');
  expect(rejectCall).not.toHaveBeenCalled();
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await userEvent.keyboard(' ');
  expect(rejectCall).toHaveBeenCalledOnce();
});
