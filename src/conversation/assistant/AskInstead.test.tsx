/*
 * Puts one message after another into the real stores and checks when the offer to ask the
 * assistant appears and what it hands on.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { testMessage } from '@/testing/messages';
import { AskInstead } from './AskInstead';

test('whoever asks or greets the assistant in their notes is led to who answers', async () => {
  const onAsk = vi.fn();
  await render(<AskInstead dialogId={1} onAsk={onAsk} />);
  const button = page.getByRole('button', { name: 'Ask Osmire AI' });
  // Replaces the dialog's messages with a single one, which is therefore the newest.
  const write = (content: string) =>
    useMessageStore.getState().setInitial(1, {
      messages: [testMessage({ id: 1, dialogId: 1, content, e2eeEncrypted: false })],
      hasMore: false,
      nextBeforeId: null,
    });
  // In turn: a question word without a question mark, a greeting, a Persian question mark, a
  // Persian greeting.
  for (const text of ['Which card is late', 'Hello!', 'فردا چه کارهایی دارم؟', 'سلام']) {
    write(text);
    await button.click();
    expect(onAsk).toHaveBeenLastCalledWith(text);
  }
  // Whoever keeps AI off is offered none.
  useAiSettingsStore.setState({ enabled: false });
  await expect.element(button).not.toBeInTheDocument();
  await expect.element(page.getByRole('status')).toHaveTextContent('Saved as a note.');
  useAiSettingsStore.setState({ enabled: true });
  // AI is on again here, so the button is missing because of the text alone. Whatever only begins
  // like what, and the question mark inside the link is not at the end.
  for (const text of ['Buy milk', 'Whatever, https://gov.example/?a=1', 'چند تا نان', '']) {
    write(text);
    await expect.element(button).not.toBeInTheDocument();
  }
});
