/*
 * Shows the parts of a bot conversation side by side with made-up data, one section for each entry
 * of botColors. No server is asked: the messages and the bot are built while rendering, and most
 * callbacks do nothing. Each section draws a question and an answer under its own theme. The first
 * one adds the welcome, the list of capabilities and the composer, whose text is the one thing
 * here that can change by typing.
 */
import '@/ui/controls/bubble.css';
import '@/conversation/list/messageList.css';
import '@/conversation/composer/composer.css';
import './botTalk.css';
import { useRef, useState } from 'react';
import { BotCapabilityList } from '@/bots/talk/about/BotCapabilityList';
import { BotWelcome } from '@/bots/talk/about/BotWelcome';
import { BotMessageRow } from '@/bots/talk/history/BotMessageRow';
import { type BotMessage, type BotProfile, botColors } from '@/contract/bots';
import { useLanguage } from '@/i18n/translate';
import { defaultBotAppearance } from '@/messaging/bots/BotAvatar';
import { BotComposer } from './BotComposer';
import { botTheme } from './botTheme';

/**
 * Keyed by what useLanguage returns. The Persian set shows the same parts with right-to-left
 * words, and the asterisks in both replies try out bold text.
 */
const words = {
  en: {
    name: 'Packing list',
    ask: 'Weather on Thursday',
    reply: '**Cold and clear.** Gloves are not on the list yet.',
    answers: ['Add both', 'Only the gloves'],
    source: 'North gate, hour by hour',
  },
  fa: {
    name: 'فهرست وسایل',
    ask: 'هوای پنجشنبه',
    reply: '**سرد و صاف.** دستکش هنوز در فهرست نیست.',
    answers: ['هر دو', 'فقط دستکش'],
    source: 'دروازهٔ شمالی، ساعت به ساعت',
  },
};

/**
 * Stands in for callbacks whose effect doesn't matter here.
 */
const nothing = () => undefined;

/** A conversation in each colour that a bot can have: its words, its answers, and what it may do. */
export default function BotTalkSample() {
  const { name, ask, reply, answers, source } = words[useLanguage()];
  const field = useRef<HTMLTextAreaElement>(null);
  // Lives outside the sections and belongs to the one composer, so typing draws the whole sample
  // again.
  const [text, setText] = useState('');
  // Made anew on each rendering and shared by both messages, so they always carry the same time.
  const createdAt = new Date().toISOString();
  const question: BotMessage = { id: '1', role: 'user', text: ask, createdAt, buttons: [] };
  // Two buttons and a source, so that the row has everything below its words to draw.
  const answer: BotMessage = {
    id: '2',
    role: 'bot',
    text: reply,
    createdAt,
    buttons: answers.map((label) => ({ label, value: label })),
    sources: [{ url: 'https://weather.example.org', title: source }],
  };
  return (
    <main className="grid gap-6 p-4">
      <h1 className="font-semibold">{name}</h1>
      {botColors.map((color, place) => {
        // Chosen to show both outcomes. The empty description leaves the introduction to the
        // appearance or the stock sentence, and start without a description is labelled "Start
        // bot", while the second command goes to the list. Web, records and one host make four
        // rows of capabilities, the first one included; ai, python and the empty boards are left
        // out.
        const bot: BotProfile = {
          id: color,
          name,
          description: '',
          appearance: { ...defaultBotAppearance, color },
          enabled: true,
          publishedVersion: 1,
          commands: [
            { command: 'start', description: '' },
            { command: 'missing', description: ask },
          ],
          acceptsMessages: true,
          capabilities: {
            web: true,
            ai: false,
            python: false,
            records: true,
            boards: [],
            hosts: ['weather.example.org'],
          },
          canEdit: false,
        };
        // The buttons of the answer are disabled in every second section, places 1, 3 and so on,
        // so both states can be compared across colours.
        return (
          <section key={color} aria-label={color} className="pane p-3" {...botTheme(bot)}>
            <BotMessageRow
              message={question}
              bot={bot}
              day
              grouped={false}
              disabled
              onCommand={nothing}
            />
            <BotMessageRow
              message={answer}
              bot={bot}
              day={false}
              grouped={false}
              disabled={place % 2 === 1}
              onCommand={nothing}
            />
            {place === 0 && (
              <>
                <BotWelcome
                  handle="packing_list"
                  bot={bot}
                  onlyUpdates={false}
                  isBlocked={false}
                  onCommand={nothing}
                  openProfile={nothing}
                  startWriting={nothing}
                />
                <BotCapabilityList bot={bot} />
                <BotComposer
                  field={field}
                  text={text}
                  onChange={setText}
                  onSend={nothing}
                  isReady
                  isSending={false}
                  isBusy={false}
                  isPaused={false}
                  onlyUpdates={false}
                  openCommands={nothing}
                />
              </>
            )}
          </section>
        );
      })}
    </main>
  );
}
