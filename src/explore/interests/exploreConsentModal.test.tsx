import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { addTestMessages, createTestGroup } from '@/testing/conversations';
import { holdRequests } from '@/testing/network';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { ExploreConsentModal } from './ExploreConsentModal';
import { feedTopics, isChoiceOpen } from './exploreConsent';
import { useExploreConsent } from './exploreConsentStore';
import { cancelLocalTopicAnalysis } from './localTopicAnalysis';

const consent = () => useExploreConsent.getState().value;
const button = (name: string) => page.getByRole('button', { name, exact: true });
const dialog = page.getByRole('dialog', { name: 'Explore & privacy' });
let group = 0;

function Explore() {
  const [isOpen, setOpen] = useState(true);
  return (
    <QueryClientProvider client={queryClient}>
      <button type="button" onClick={() => setOpen(true)}>
        Preferences
      </button>
      <ExploreConsentModal open={isOpen} onClose={() => setOpen(false)} />
    </QueryClientProvider>
  );
}

beforeEach(async () => {
  cancelLocalTopicAnalysis();
  const { id } = await signInNewAccount();
  const friend = await registerTestAccount();
  await controlServer({ actAs: id });
  group = await createTestGroup([id, friend.id]);
  const texts = ['A guitar', 'My guitar', 'That recipe'];
  const plain = { e2eeEncrypted: false, e2eeProtocol: null };
  await addTestMessages(
    group,
    id,
    texts.map((content) => ({ ...plain, content })),
  );
  await render(<Explore />);
  // It takes the focus with its first frame: a test could be typing by then.
  await expect.element(dialog).toHaveFocus();
});

test('what was found in messages may go out only once it is confirmed', async () => {
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).toBeVisible();
  await button('Energy').click();
  const release = holdRequests('/api/chat/dialogs');
  await button('Auto-generate interests from chats').click();
  await expect.element(page.getByText('Live scanning local topics…')).toBeVisible();
  release();
  await expect.element(button('Show these topics in Explore')).toBeVisible();
  expect(consent().topics).toEqual(['energy', 'Music', 'food']);
  expect(feedTopics(consent())).toEqual([]);

  // Closed without an answer, the question stays open.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect([isChoiceOpen(consent()), feedTopics(consent())]).toEqual([true, []]);

  // As after a reload, which forgets that anything has run.
  cancelLocalTopicAnalysis();
  await button('Preferences').click();
  await button('Food & cooking').click();
  await button('Show these topics in Explore').click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect([isChoiceOpen(consent()), feedTopics(consent())]).toEqual([false, ['energy', 'Music']]);
});

test('what is left to go on in the background needs no other answer', async () => {
  await button('Energy').click();
  await button('Use selected interests').click();
  await expect.element(dialog).not.toBeInTheDocument();
  await button('Preferences').click();
  const release = holdRequests(`/api/chat/dialogs/${group}`);
  await button('Auto-generate interests from chats').click();
  await expect.element(button('Continue in background')).toBeVisible();
  expect(feedTopics(consent())).toEqual(['energy']);
  await button('Continue in background').click();
  await expect.element(dialog).not.toBeInTheDocument();
  release();
  await expect.poll(() => feedTopics(consent())).toEqual(['energy', 'Music', 'food']);
  expect(isChoiceOpen(consent())).toBe(false);

  // Another one that is stopped has found nothing to confirm.
  await button('Preferences').click();
  const releaseAgain = holdRequests(`/api/chat/dialogs/${group}`);
  await button('Auto-generate interests from chats').click();
  await button('Stop analysis').click();
  releaseAgain();
  await expect.element(button('Allow local chat topic analysis')).toBeVisible();
});

test('an offered interest is chosen by typing its name, too', async () => {
  await page.getByRole('textbox', { name: 'Add a public interest' }).fill('food & cooking');
  await userEvent.keyboard('{Enter}');
  await button('Use selected interests').click();
  expect(consent().topics).toEqual(['food']);
});

test('interests of one’s own are checked, and there are twelve at most', async () => {
  const notices: string[] = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  const field = page.getByRole('textbox', { name: 'Add a public interest' });
  await field.fill('#maps');
  await userEvent.keyboard('{Enter}');
  expect(notices).toEqual(['Invalid interest name']);
  for (let place = 1; place <= 12; place += 1) {
    await field.fill(`Maps,${place}`);
    await userEvent.keyboard('{Enter}');
  }
  await field.fill('Tea');
  await expect.element(button('Add')).toBeDisabled();
  await button('Energy').click();
  await button('Use selected interests').click();
  const { mode, topics } = consent();
  expect([mode, topics.length, topics[0]]).toEqual(['manual', 12, 'Maps 1']);
});
