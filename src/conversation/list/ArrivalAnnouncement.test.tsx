import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { testMessage } from '@/testing/messages';
import { ArrivalAnnouncement } from './ArrivalAnnouncement';

test.each([
  ['sticker_1798878333299.webp', 'Photo'],
  ['Passport.jpg', 'Photo Passport.jpg'],
])('of a file named %s, people hear "%s"', async (fileName, said) => {
  const message = testMessage({ type: 'image', fileName, content: '' });
  const { container } = await render(<ArrivalAnnouncement message={message} />);
  await expect.poll(() => container.textContent).toMatch(new RegExp(`: (\\S+ )?${said}$`));
});
