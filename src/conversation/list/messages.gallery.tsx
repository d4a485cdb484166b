/*
 * Draws the message list over an invented group conversation. During its first render the
 * component signs in a sample user, marks one member as typing and puts a generated history into
 * the message store. `MessageList` is handed only the dialog id and two flags, so the messages
 * reach it through shared state and not as props. Times are counted back from the moment of that
 * render.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { useState } from 'react';
import { queryClient } from '@/api/queryClient';
import type { ChatMessage } from '@/contract/messages';
import { emptyMessage } from '@/conversation/row/emptyMessage';
import { useLanguage } from '@/i18n/translate';
import { useMessageStore } from '@/messaging/store/messageStore';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { useAuthStore } from '@/session/authStore';
import { MessageList } from './MessageList';

const ME = 1;
const DIALOG = 7;

/**
 * Senders are picked by their place here, not by id: `say(0, …)` is the signed-in user with id 1,
 * and `say(2, …)` has id 3.
 */
const people = [
  { id: ME, username: 'nura', displayName: 'Nura' },
  { id: 2, username: 'leila', displayName: 'Leila' },
  { id: 3, username: 'omid', displayName: 'Omid' },
];

/**
 * Messages take these by index, so both lists need the same order and length. The third text of
 * each is in the other language, which puts both writing directions into one list.
 */
const words = {
  en: [
    'Did the tickets arrive?',
    'Just now. Two seats by the window, and the train leaves at seven.',
    'سلام مینا، فردا ساعت 9:00 کنار North Gate باش!',
    'From up there you see the lake',
    'Bring the tickets to the **north gate** on Thursday at 9:00.',
  ],
  fa: [
    'بلیت‌ها رسید؟',
    'همین الان. دو صندلی کنار پنجره، قطار ساعت هفت حرکت می‌کند.',
    'See you at the North Gate, سارا!',
    'از آن بالا دریاچه پیداست',
    'بلیت‌ها را پنجشنبه ساعت ۹ به **دروازهٔ شمالی** بیاور.',
  ],
};

function sampleMessages(language: 'en' | 'fa'): ChatMessage[] {
  const now = Date.now();
  const texts = words[language];
  let id = 0;
  // Ids follow the order of the calls, from 1. `fields` is spread last and wins over every
  // default: the failed message uses up 131 but carries -5, and the next one gets 132.
  const say = (author: number, fields: Partial<ChatMessage>, minutesAgo: number): ChatMessage => {
    id += 1;
    const { id: senderId, ...sender } = people[author] ?? { id: ME, username: '', displayName: '' };
    return {
      ...emptyMessage,
      id,
      dialogId: DIALOG,
      senderId,
      sender: { ...sender, avatarUrl: null, publicKey: null, platformRole: 'user' },
      createdAt: new Date(now - minutesAgo * 60_000).toISOString(),
      isRead: true,
      seenAt: new Date(now).toISOString(),
      ...fields,
    };
  };
  // The first 120 stand two minutes apart, from 3000 to 2762 minutes ago, in rounds of seven: four
  // by one member, two own, one by the third. That is below the pause at which `findRuns` splits a
  // run. They take ids 1 to 120, which makes the image 125, the number that the reply below names;
  // a message added before the image would shift it.
  return [
    ...Array.from({ length: 120 }, (_, n) =>
      say(n % 7 < 4 ? 1 : n % 7 < 6 ? 0 : 2, { content: texts[n % 5] ?? '' }, 3000 - n * 2),
    ),
    say(
      2,
      {
        content:
          '# The upper trail, hour by hour\n\nWhere to rest, where the water is, and the one turn that everybody misses.',
      },
      1500,
    ),
    say(0, { type: 'video', fileName: 'bridge.mp4', fileUrl: '/x' }, 1490),
    say(1, { content: '📍 My location\nhttps://www.google.com/maps?q=35.700000,51.400000' }, 90),
    say(0, { content: '📍 Live location\nhttps://www.google.com/maps?q=35.712,51.41' }, 80),
    say(1, { type: 'image', fileName: 'lake.jpg', fileUrl: '/x', content: texts[3] ?? '' }, 60),
    say(0, { type: 'call', payload: '{"status":"missed","callType":"video"}' }, 50),
    say(1, { isDeleted: true }, 40),
    say(
      1,
      {
        content: texts[0] ?? '',
        reactions: { '❤️': { count: 4, userIds: [ME] }, '🔥': { count: 1, userIds: [2] } },
      },
      30,
    ),
    say(
      0,
      {
        content: texts[3] ?? '',
        replyTo: { id: 125, content: null, type: 'image', senderUsername: 'leila' },
      },
      20,
    ),
    say(0, { content: texts[1] ?? '', editedAt: 'now' }, 19),
    say(0, { content: texts[0] ?? '', _status: 'failed', _tempId: 'x', id: -5 }, 18),
    say(2, { content: texts[4] ?? '', isRead: false, seenAt: null }, 3),
    say(2, { content: texts[3] ?? '', isRead: false, seenAt: null }, 2),
  ];
}

/** A group with every kind of message. */
export default function MessageListSamples() {
  const language = useLanguage();
  // A state initializer runs before the children render, so the stores are filled when the list
  // first reads them; an effect would come too late. It runs at mount only, so a later change of
  // language leaves the texts as they are.
  useState(() => {
    useAuthStore.setState({
      status: 'authenticated',
      user: {
        id: ME,
        username: 'nura',
        displayName: 'Nura',
        avatarUrl: null,
        email: null,
        emailVerified: true,
        platformRole: 'user',
        encryptionMode: 'secure',
      },
    });
    usePresenceStore.getState().setTyping(DIALOG, 3, 'omid', true);
    useMessageStore.getState().hydrateCache({
      [DIALOG]: {
        items: sampleMessages(language),
        hasMore: false,
        nextBeforeId: null,
        loaded: true,
        syncedAt: Date.now(),
      },
    });
  });
  return (
    <main className="app-viewport app-panes">
      <section className="pane flex min-w-0 flex-1 flex-col overflow-hidden">
        <QueryClientProvider client={queryClient}>
          <MessageList dialogId={DIALOG} isDirect={false} canModerate />
        </QueryClientProvider>
        <div data-chat-composer="" className="composer m-3 flex-none" />
      </section>
    </main>
  );
}
