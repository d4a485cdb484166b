/*
 * Checks what a screen reader is given for files, missed calls and unreadable messages, by polling
 * the text of the rendered announcement, since it may arrive after the first render.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { testMessage } from '@/testing/messages';
import { ArrivalAnnouncement } from './ArrivalAnnouncement';

// The first file name must not be read out, the second must follow the kind.
test.each([
  ['sticker_1798878333299.webp', 'Photo'],
  ['Passport.jpg', 'Photo Passport.jpg'],
])('of a file named %s, people hear "%s"', async (fileName, said) => {
  const message = testMessage({ type: 'image', fileName, content: '' });
  const { container } = await render(<ArrivalAnnouncement message={message} />);
  // One extra word may stand after the colon, but the end is fixed, so a file name left behind
  // 'Photo' would fail the first case.
  await expect.poll(() => container.textContent).toMatch(new RegExp(`: (\\S+ )?${said}$`));
});

test('of a call that nobody took, people hear that it was missed', async () => {
  const message = testMessage({ type: 'call', payload: '{"status":"missed"}' });
  const { container } = await render(<ArrivalAnnouncement message={message} />);
  await expect.poll(() => container.textContent).toBe('Ada: Missed Voice call');
});

test('of a message that cannot be read, people hear why', async () => {
  // Set before rendering, so that the encrypted message meets a locked state from the start.
  useE2eeStore.setState({ status: 'locked' });
  const message = testMessage({ e2eeEncrypted: true, e2eeProtocol: 'OMR1', content: 'sealed' });
  const { container } = await render(<ArrivalAnnouncement message={message} />);
  await expect.poll(() => container.textContent).toBe('Ada: Encrypted — unlock to read');
});
