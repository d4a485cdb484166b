/*
 * Shows a sample messenger screen, a list of chats beside one conversation, built from the real
 * controls and the fixed texts in `words`. `ConversationView` holds whether the conversation is
 * open; the list sets it through `onOpen`, and the conversation clears it through `onBack`. That
 * state matters only on narrow screens, where one pane is shown at a time; from the `lg` width on
 * both are visible. The texts are picked by position, so their order in `words` is part of the
 * layout.
 */
import { useState } from 'react';
import { formatNumber, useLanguage } from '@/i18n/translate';
import { Avatar } from '@/ui/controls/Avatar';
import { CountBadge } from '@/ui/controls/CountBadge';
import { IconButton } from '@/ui/controls/IconButton';
import { MainNavDock } from '@/ui/controls/MainNavDock';
import { TextInput } from '@/ui/forms/TextInput';
import {
  ArchiveIcon,
  AttachIcon,
  BackIcon,
  ComposeIcon,
  EmojiIcon,
  MicIcon,
  MoreIcon,
  MutedIcon,
  PhoneIcon,
  PlayIcon,
  ReadIcon,
  SearchIcon,
  TrashIcon,
} from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';

/**
 * Both languages need the same keys and the same order, because the code reads by index: the first
 * chat is the one shown as open, `menu` pairs with mute, archive and delete, and `messages` with
 * the bubbles from top to bottom. A chat is a tuple of name, time, last message, unread count and,
 * for some, a sender. Names and filters serve as React keys, so they must differ within a
 * language. `as const` keeps the tuples, without which the parts of a chat would lose their
 * separate types.
 */
const words = {
  en: {
    title: 'Chats',
    search: 'Search people and messages',
    filters: ['All', 'Personal', 'Groups', 'Channels'],
    online: 'online',
    today: 'Today',
    message: 'Message',
    voice: 'Voice message, 0:14',
    menu: ['Mute', 'Archive', 'Delete chat'],
    chats: [
      ['Mina', '12:41', 'See you at the station then', 2],
      ['Weekend hike', '12:30', 'The upper trail is open again', 5, 'Omid'],
      ['Assistant', '11:02', 'Three things from yesterday need an answer', 0],
      ['Reza', 'Wed', 'You: 📷 Photo', 0],
      ['Design notes', 'Wed', 'The new palette is on the board', 128],
      ['Leila', 'Tue', '🎤 Voice message', 0],
      ['Book club', 'Mon', 'Chapter nine for Friday', 0],
    ],
    messages: [
      'Did the tickets arrive?',
      'Just now. Two seats by the window, and the train leaves at seven.',
      'Perfect. I bring coffee, you bring the map',
      'See you at the station then',
    ],
  },
  fa: {
    title: 'گفتگوها',
    search: 'جستجوی افراد و پیام‌ها',
    filters: ['همه', 'شخصی', 'گروه‌ها', 'کانال‌ها'],
    online: 'آنلاین',
    today: 'امروز',
    message: 'پیام',
    voice: 'پیام صوتی، ۰:۱۴',
    menu: ['بی‌صدا', 'بایگانی', 'حذف گفتگو'],
    chats: [
      ['مینا', '۱۲:۴۱', 'پس ایستگاه می‌بینمت', 2],
      ['کوهنوردی آخر هفته', '۱۲:۳۰', 'مسیر بالایی دوباره باز شده', 5, 'امید'],
      ['دستیار', '۱۱:۰۲', 'سه موضوع دیروز جواب می‌خواهد', 0],
      ['رضا', 'چهارشنبه', 'شما: 📷 عکس', 0],
      ['یادداشت‌های طراحی', 'چهارشنبه', 'رنگ‌های تازه روی برد است', 128],
      ['لیلا', 'سه‌شنبه', '🎤 پیام صوتی', 0],
      ['باشگاه کتاب', 'دوشنبه', 'فصل نه برای جمعه', 0],
    ],
    messages: [
      'بلیت‌ها رسید؟',
      'همین الان. دو صندلی کنار پنجره، قطار ساعت هفت حرکت می‌کند.',
      'عالی. قهوه با من، نقشه با تو',
      'پس ایستگاه می‌بینمت',
    ],
  },
} as const;

/**
 * Heights in pixels of the 22 bars of the voice message. The first 12 are drawn in full and the
 * other 10 at 0.35 opacity, as if it had been played about halfway.
 */
const wave = [9, 14, 22, 12, 18, 27, 16, 11, 20, 29, 24, 13, 17, 8, 12, 21, 26, 15, 10, 19, 23, 14];

/**
 * The hour is always 12, and the callers pass minutes from 36 to 41. Both numbers go through
 * `formatNumber` separately, so that they follow the language while the colon stays. `own` adds
 * the read mark, which the outgoing bubbles use.
 */
function Meta({ minute, own = false }: { minute: number; own?: boolean }) {
  return (
    <span className="bubble-meta">
      {formatNumber(12)}:{formatNumber(minute)}
      {own && <ReadIcon size={15} strokeWidth={2.2} />}
    </span>
  );
}

/**
 * Draws the search field, the filter chips and the chats. `onOpen` takes no argument, so whichever
 * row is pressed, the same conversation opens. All avatars are given `online`, but only those at
 * index 0 and 3 have `showPresence`. A `sender` is put before the last message where the tuple has
 * one, as in the second chat.
 */
function ChatList({ onOpen }: { onOpen: () => void }) {
  const { title, search, filters, chats } = words[useLanguage()];
  // The type is written out because `filters[0]` has a literal type, and the state would then
  // refuse the names of the other filters. The value decides which chip is pressed.
  const [filter, setFilter] = useState<string>(filters[0]);
  // Same width as Tailwind's usual `lg`, from which both panes stand side by side. Only then is
  // the first row marked as current, because on a narrow screen the list is seen without its
  // conversation. It is read during rendering, so this component can be rendered only where
  // `matchMedia` exists.
  const isWide = matchMedia('(width >= 1024px)').matches;
  return (
    <section className="pane flex min-h-0 w-full min-w-0 flex-col pt-safe lg:w-90">
      <header className="screen-bar">
        <h1 className="screen-title">{title}</h1>
        <IconButton label="More">
          <MoreIcon />
        </IconButton>
        <IconButton label="New chat" variant="accent">
          <ComposeIcon />
        </IconButton>
      </header>
      <div className="px-3.5 pb-2.5">
        <TextInput
          type="search"
          aria-label={search}
          placeholder={search}
          leftIcon={<SearchIcon />}
        />
      </div>
      <div className="flex gap-1 px-3.5 pb-2">
        {filters.map((name) => (
          <button
            key={name}
            type="button"
            className="chip"
            aria-pressed={filter === name}
            onClick={() => setFilter(name)}
          >
            {name}
          </button>
        ))}
      </div>
      <ul className="flex-1 overflow-y-auto px-2">
        {chats.map(([name, time, last, unread, sender], index) => (
          <li key={name}>
            <button
              type="button"
              className="list-row"
              aria-current={isWide && index === 0 ? 'true' : undefined}
              onClick={onOpen}
            >
              <Avatar name={name} size={50} showPresence={index === 0 || index === 3} online />
              <span className="grid flex-1 grid-cols-1 gap-0.5">
                <span className="flex items-baseline gap-2">
                  <span className="flex-1 truncate font-semibold">{name}</span>
                  <time className="text-faint text-xs">{time}</time>
                </span>
                <span className="flex gap-2 text-muted text-sm">
                  <span className="flex-1 truncate">
                    {sender && <span className="text-accent-ink">{sender}: </span>}
                    {last}
                  </span>
                  <CountBadge count={unread} />
                </span>
              </span>
            </button>
          </li>
        ))}
      </ul>
      <MainNavDock active="chats" />
    </section>
  );
}

/**
 * Draws the header, five bubbles and the composer. The bubbles are written out one by one rather
 * than mapped, since each shows something else: the third is the voice message, and the fourth
 * quotes it with `voice` before its own text. `justify-end` keeps a short conversation at the
 * bottom, above the composer. The back button is hidden from the `lg` width on, where the list is
 * visible anyway.
 */
function Conversation({ onBack }: { onBack: () => void }) {
  const { chats, online, today, message, messages, voice, menu } = words[useLanguage()];
  // Taken from the first chat, so that the header and the quote carry the same name as the row
  // that the list marks as current.
  const name = chats[0][0];
  return (
    <section className="pane flex min-w-0 flex-1 flex-col overflow-hidden pt-safe">
      <header className="screen-bar border-b">
        <IconButton label="Back" className="lg:hidden" onClick={onBack}>
          <BackIcon />
        </IconButton>
        <Avatar name={name} size={42} showPresence online />
        <div className="ms-2 flex-1">
          <h2 className="font-semibold">{name}</h2>
          <p className="text-accent-ink text-sm">{online}</p>
        </div>
        <IconButton label="Call">
          <PhoneIcon />
        </IconButton>
        <DropdownMenu
          trigger={({ ref, toggle, triggerProps }) => (
            <IconButton ref={ref} label="More" onClick={toggle} {...triggerProps}>
              <MoreIcon />
            </IconButton>
          )}
          items={[
            { label: menu[0], icon: <MutedIcon />, onSelect: () => undefined },
            { label: menu[1], icon: <ArchiveIcon />, onSelect: () => undefined },
            'separator',
            { label: menu[2], icon: <TrashIcon />, danger: true, onSelect: () => undefined },
          ]}
        />
      </header>
      <div className="flex min-h-0 flex-1 flex-col justify-end overflow-y-auto">
        <div className="mx-auto grid w-full max-w-200 gap-2 px-3 py-4 sm:px-5">
          <span className="day-mark">{today}</span>
          <div className="bubble bubble-in">
            {messages[0]}
            <Meta minute={36} />
          </div>
          <div className="bubble bubble-out">
            {messages[1]}
            <Meta minute={37} own />
          </div>
          <div className="bubble bubble-in">
            <div className="flex items-center gap-3 py-1">
              <IconButton label="Play" variant="accent">
                <PlayIcon fill="currentColor" />
              </IconButton>
              <span className="flex items-center gap-0.75 text-accent-ink" aria-hidden="true">
                {wave.map((height, index) => (
                  <i
                    // biome-ignore lint/suspicious/noArrayIndexKey: the bars never move
                    key={index}
                    className="w-0.75 rounded-full bg-current"
                    style={{ height, opacity: index < 12 ? 1 : 0.35 }}
                  />
                ))}
              </span>
            </div>
            <Meta minute={39} />
          </div>
          <div className="bubble bubble-out">
            <span className="bubble-quote">
              <b>{name}</b>
              {voice}
            </span>
            {messages[2]}
            <Meta minute={40} own />
          </div>
          <div className="bubble bubble-in">
            {messages[3]}
            <Meta minute={41} />
          </div>
        </div>
      </div>
      <footer className="mx-auto flex w-full max-w-206 items-end gap-2 px-3 pb-safe">
        <div className="composer mb-3">
          <IconButton label="Attach">
            <AttachIcon />
          </IconButton>
          <textarea
            rows={1}
            aria-label={message}
            placeholder={message}
            className="flex-1 resize-none self-center px-1 text-message outline-none"
          />
          <IconButton label="Emoji">
            <EmojiIcon />
          </IconButton>
        </div>
        <IconButton label="Record" variant="accent" size="lg" className="mb-3 size-12">
          <MicIcon />
        </IconButton>
      </footer>
    </section>
  );
}

/**
 * Both panes stay mounted, and only classes hide one of them below the `lg` width. Going back and
 * forth therefore keeps the chosen filter and whatever was typed in the search field or the
 * composer; rendering only one of them would lose that.
 */
export function ConversationView() {
  // Only the presence of the parameter counts, so `?open` and `?open=0` both start with the
  // conversation. After the first render the state alone decides, and the address is not changed
  // along with it.
  const [isOpen, setOpen] = useState(new URLSearchParams(location.search).has('open'));
  return (
    <main className="app-viewport app-panes">
      <div className={`${isOpen ? 'max-lg:hidden' : ''} flex min-w-0 max-lg:flex-1`}>
        <ChatList onOpen={() => setOpen(true)} />
      </div>
      <div className={`${isOpen ? '' : 'max-lg:hidden'} flex min-w-0 flex-1`}>
        <Conversation onBack={() => setOpen(false)} />
      </div>
    </main>
  );
}
