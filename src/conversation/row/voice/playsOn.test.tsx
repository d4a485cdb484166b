/*
 * Checks that one audio element goes on playing while its message is sent, new messages arrive and
 * its row is scrolled far out of view. The steps build on each other: playing starts before the
 * upload is over, and the same element is examined at the end.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { MessageList } from '@/conversation/list/MessageList';
import { uploadAttachment } from '@/messaging/uploads/uploadAttachment';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import type { Person } from '@/testing/people';
import { recordTone } from '@/testing/recordTone';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  await page.viewport(800, 600);
  [ada, bea] = await meetPeople();
});
afterAll(part);

test('a voice plays on while it is sent, others write, and the list is scrolled', async () => {
  // Browsers refuse to play sound until the page has been touched.
  await userEvent.click(document.body);
  const tone = await recordTone();
  const dialogId = await createTestChannel([ada.userId, bea.userId], 'Voices');
  const texts = Array.from({ length: 100 }, (_, n) => `Bag ${n + 1} is packed`);
  await addTestMessages(dialogId, ada.userId, texts);
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter>
        <main className="flex flex-col" style={{ height: 600 }}>
          <MessageList dialogId={dialogId} isDirect={false} canModerate={false} />
        </main>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await expect.element(page.getByRole('article', { name: /Bag 100 / })).toBeInViewport();

  // The upload is not awaited here, so Play can be pressed while the message is still on its way.
  const sent = uploadAttachment({
    dialogId,
    dialogType: 'channel',
    type: 'voice',
    data: await (await fetch(tone)).blob(),
    fileName: 'voice.webm',
    mimeType: 'audio/webm',
    localPreviewUrl: tone,
    meta: { dur: 1, wf: [20, 80] },
  });
  const play = page.getByRole('button', { name: 'Play', exact: true });
  await expect.element(play).toBeEnabled();
  // This very element is kept. A row drawn anew would bring another one, and the old one would no
  // longer be in the document.
  const audio = document.querySelector('audio') as HTMLAudioElement;
  // The tone is short and would end by itself before the last check.
  audio.loop = true;
  await play.click();
  await sent;
  // This button is drawn for stored messages alone, so its presence shows that the row has taken
  // on its server id.
  await expect.element(page.getByRole('button', { name: 'Turn voice into text' })).toBeVisible();
  await addTestMessages(dialogId, ada.userId, texts.slice(0, 30));
  // The first hundred messages hold a 'Bag 30', too, so the last match is the new one.
  await expect.element(page.getByRole('article', { name: /Bag 30 / }).last()).toBeInTheDocument();
  // The focus alone would keep the row, too.
  (document.activeElement as HTMLElement).blur();
  const list = document.querySelector('[data-chat-scroll]') as HTMLElement;
  // Scrolls again at each poll, as the list may move while rows are added. If the row has gone,
  // the result is undefined and the check cannot pass.
  const scrollUp = () => {
    list.scrollTop = 0;
    return audio.closest('.post')?.getBoundingClientRect().top;
  };
  // So far away, rows at rest have been put away.
  await expect.poll(scrollUp).toBeGreaterThan(2000);
  // Leaves time for a late removal or pause to happen before the element is looked at.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(audio.isConnected).toBe(true);
  expect(audio.paused).toBe(false);
});
