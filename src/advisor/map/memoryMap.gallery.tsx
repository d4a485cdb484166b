/*
 * Shows the memory map filled with invented conversations, so that it can be looked at with few or
 * many memories. The message count starts from the page address and then follows the buttons. A
 * change of count or language makes `sampleGraph` write new records from the word lists, and
 * `buildMemoryGraph` turns them into the graph that the view receives. The view's callbacks do
 * nothing here.
 */
import '@/advisor/workspace/advisor.css';
import { useMemo, useState } from 'react';
import { buildMemoryGraph } from '@/advisor/memory/graph/buildMemoryGraph';
import type { ConversationMemory } from '@/advisor/memory/sources/conversationMemory';
import { useLanguage } from '@/i18n/translate';
import { MemoryGraphView } from './MemoryGraphView';

const words = {
  en: {
    chats: ['Weekend hike', 'Mina', 'Book club', 'Parents', 'Trail news', 'Reza'],
    people: ['Omid', 'Mina', 'Leila', 'Reza', 'Sara', 'You'],
    said: [
      'We decided to meet on Thursday at 9:00, at the north gate #hike',
      'Please send the tickets.pdf to @omid before Wednesday',
      'project Summit needs two more thermoses #packing',
      'We agreed to read chapter nine #books',
      'The upper trail is open again 2027-01-07 #trail',
    ],
  },
  fa: {
    chats: ['کوه آخر هفته', 'مینا', 'باشگاه کتاب', 'پدر و مادر', 'خبر مسیر', 'رضا'],
    people: ['امید', 'مینا', 'لیلا', 'رضا', 'سارا', 'شما'],
    said: [
      'تصمیم گرفتیم پنجشنبه ساعت ۹ کنار دروازهٔ شمالی باشیم #کوه',
      'لطفاً بلیت‌ها را برای @omid بفرست #وسایل',
      'پروژه قله دو فلاسک دیگر می‌خواهد #وسایل',
      'توافق کردیم فصل نهم را بخوانیم #کتاب',
      'مسیر بالا دوباره باز است 2027-01-07 #مسیر',
    ],
  },
};

/**
 * Wraps around the list, so index 7 of six names gives the second one. The list must not be empty,
 * or the cast would hide an `undefined`.
 */
const at = <T,>(list: readonly T[], index: number) => list[index % list.length] as T;

/** The more is said, the more there is to remember. */
function sampleGraph({ chats, people, said }: typeof words.en, messages: number) {
  // The count is rounded up for each chat: 60 gives ten messages in each of six chats, while 7
  // gives two in each, twelve in all.
  const conversations = chats.map((dialog, chat): ConversationMemory => {
    // Ids start at 1, and `permittedIds` below repeats them by hand, so another chat has to be
    // added there too.
    const dialogId = chat + 1;
    // From the second turn on, a suffix sticks to the last word and keeps repeated sentences
    // apart: chat 1 at turn 5 says the first sentence again, ending in `#hike-15`. The day wraps
    // after 28, so it stays within January however many turns there are.
    const memoryRecords = Array.from({ length: Math.ceil(messages / chats.length) }, (_, turn) => ({
      dialogId,
      messageId: turn + 1,
      sender: at(people, chat + turn),
      text: `${at(said, chat + turn)}${turn > 0 ? `-${dialogId}${turn}` : ''}`,
      createdAt: new Date(2027, 0, 1 + (turn % 28), 12).toISOString(),
      saved: false,
      revision: 0,
    }));
    return {
      dialogId,
      dialog,
      type: 'group',
      status: 'available',
      unreadable: 0,
      recentMessages: [],
      historyTruncated: false,
      memoryRecords,
    };
  });
  return buildMemoryGraph({ conversations, notes: '', reminders: [] });
}

const sizes = [6, 60, 300];

export default function MemoryMapSample() {
  const language = useLanguage();
  // A missing, zero or unreadable number falls back to 6. The address is read once, at the first
  // render.
  const [messages, setMessages] = useState(
    () => Number(new URLSearchParams(location.search).get('messages')) || 6,
  );
  const graph = useMemo(() => sampleGraph(words[language], messages), [language, messages]);
  const status = {
    building: false,
    syncing: false,
    progress: null,
    error: '',
    savedAt: Date.UTC(2027, 0, 1, 12, 41),
    saveError: '',
  };
  return (
    <main
      className="assistant-workspace app-viewport"
      style={{ container: 'workspace / inline-size' }}
    >
      <div className="flex px-3">
        {sizes.map((size) => (
          <button
            key={size}
            type="button"
            className="chip"
            aria-pressed={size === messages}
            onClick={() => setMessages(size)}
          >
            {size}
          </button>
        ))}
      </div>
      <div className="advisor">
        <MemoryGraphView
          graph={graph}
          status={status}
          permittedIds={[1, 2, 3, 4, 5, 6]}
          onRefresh={() => undefined}
          onChooseSource={() => undefined}
          onAsk={() => undefined}
        />
      </div>
    </main>
  );
}
