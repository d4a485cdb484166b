/*
 * Offers short texts for a chat: replies to the other side, continuations of a draft, or rewritten
 * forms of it. suggestTexts picks the language from the text at hand and binds it in say, which
 * the helpers use for their wording. Replies and rewritten drafts then get the wanted tone, while
 * continuations are returned without one. Duplicates are removed before the list is cut to the
 * requested count.
 */
import type { AiSuggestRequest, WritingTone } from '../../src/contract/ai.ts';
import { asksForSomething, isQuestion } from './language/signs.ts';
import {
  isPersian,
  oneLine,
  plain,
  type Say,
  sayIn,
  sentencesOf,
  shorten,
} from './language/text.ts';

/**
 * Runs on the raw message, hence the i flag and the joiner before the Persian weekday. The day
 * found can so be repeated in the reply as it was spelled.
 */
const DAY_WORD =
  /\b(today|tonight|tomorrow|monday|tuesday|wednesday|thursday|friday|saturday|sunday)\b|امروز|امشب|پس ?فردا|فردا|(یک|دو|سه|چهار|پنج)?[ \u200c]?شنبه|جمعه/iu;

/** Persian says "you" in two ways; the rules below speak as friends do. */
const politeForms: [familiar: string, polite: string][] = [
  ['نظرت ', 'نظر شما '],
  ['برایت ', 'برای شما '],
  ['گفتی', 'گفتید'],
  ['داری', 'دارید'],
  ['بگو.', 'بگویید.'],
];

/**
 * Each pair works on the result of the one before. English text passes unchanged, as the familiar
 * forms are Persian.
 */
const politely = (text: string) =>
  politeForms.reduce((polite, [from, to]) => polite.replaceAll(from, to), text);

const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/**
 * The level matters in three tones: formal adds a greeting from 3, and lovely and funny change
 * their emoji from 4. An unlisted tone leaves the text as it is.
 */
function inTone(text: string, tone: WritingTone, level: number, say: Say): string {
  switch (tone) {
    case 'formal': {
      const greeting = level >= 3 ? say('Hello. ', 'با سلام. ') : '';
      return `${greeting}${politely(text)}${say(' Kind regards.', ' با احترام.')}`;
    }
    case 'business':
      return `${politely(text)}${say(' Thank you.', ' سپاس از شما.')}`;
    case 'lovely':
      return `${text} ${level >= 4 ? '❤️❤️' : '❤️'}`;
    case 'funny':
      return `${text} ${level >= 4 ? '🤣' : '😄'}`;
    default:
      return text;
  }
}

function replies(last: string, say: Say): string[] {
  const day = DAY_WORD.exec(last)?.[0];
  // Requests are left to their own branch even when they name a day and end in a question mark.
  // "Are you free Monday?" is answered here, but "Can you come Monday?" gets the replies to a
  // request.
  if (isQuestion(last) && day !== undefined && !asksForSomething(last)) {
    return [
      say(`Yes, ${day} works for me.`, `بله، ${day} برای من خوب است.`),
      say(`${capitalized(day)} does not work for me. Another day?`, `${day} نمی‌توانم. روز دیگری؟`),
      say(`Let me check ${day} and tell you.`, `${day} را نگاه می‌کنم و خبر می‌دهم.`),
      say(`What time ${day}?`, `${day} چه ساعتی؟`),
    ];
  }
  if (isQuestion(last) && !asksForSomething(last)) {
    // A question with a question word cannot be answered by yes or no, so its first and last
    // replies differ.
    const open = /\b(what|when|where|who|which|why|how)\b|چی|چه|کی|کجا|چرا|چند/u.test(plain(last));
    const first = open
      ? say('Let me look and tell you.', 'نگاه می‌کنم و می‌گویم.')
      : say('Yes, sure.', 'بله، حتماً.');
    return [
      first,
      say('I am not sure yet.', 'هنوز مطمئن نیستم.'),
      say('Can I answer later today?', 'می‌توانم امروز دیرتر جواب بدهم؟'),
      open ? say('I do not know, sorry.', 'متأسفانه نمی‌دانم.') : say('Sorry, no.', 'متأسفانه نه.'),
    ];
  }
  if (asksForSomething(last)) {
    return [
      say('I will do it.', 'انجامش می‌دهم.'),
      say('Until when do you need it?', 'تا کی لازمش داری؟'),
      say('I cannot do it right now, sorry.', 'متأسفانه الان نمی‌توانم.'),
      say('It is on my list.', 'در فهرستم هست.'),
    ];
  }
  // The end marks go because the topic is quoted in the middle of a sentence.
  const topic = shorten(last, 60).replace(/[.!…]+$/, '');
  return [
    say('Thanks for telling me.', 'ممنون که گفتی.'),
    say(`About “${topic}”: tell me more.`, `درباره‌ی «${topic}» بیشتر بگو.`),
    say('Sounds good.', 'خوب است.'),
    say('Understood.', 'متوجه شدم.'),
  ];
}

/** What followed the same last word elsewhere in the conversation, then common endings. */
function continuations(draft: string, context: readonly string[], say: Say): string[] {
  // Compared in plain form, so case does not matter, but punctuation attached to a word does.
  const last = plain(draft).trim().split(/\s+/).at(-1) ?? '';
  const seen = context.flatMap((text) => {
    const words = oneLine(text).split(' ');
    const place = words.findIndex((word) => plain(word) === last);
    // At most eight words after the first match. With the draft "see you at the", an earlier "Meet
    // me at the station" offers "station".
    return place < 0 ? [] : [words.slice(place + 1, place + 9).join(' ')];
  });
  // After a finished sentence a new one is offered, otherwise a phrase that carries the sentence
  // on.
  const endings = /[.!?؟]\s*$/.test(draft)
    ? [
        say('What do you think?', 'نظرت چیست؟'),
        say('Tell me if that suits you.', 'اگر مناسب است بگو.'),
        say('Thank you!', 'ممنون!'),
        say('Talk to you soon.', 'به‌زودی صحبت می‌کنیم.'),
      ]
    : [
        say('and I will tell you then.', 'و بعد خبر می‌دهم.'),
        say('if that suits you.', 'اگر برایت مناسب است.'),
        say('as soon as I can.', 'در اولین فرصت.'),
        say('what do you think?', 'نظرت چیست؟'),
      ];
  // A match at the end of a message has nothing after it and leaves an empty string, which is
  // dropped here.
  return [...seen.filter(Boolean), ...endings];
}

function rewritten(draft: string, say: Say): string[] {
  const sentences = sentencesOf(draft).map((sentence) => {
    const whole = capitalized(sentence)
      .replace(/\bi\b/g, 'I')
      .replace(/\s+([,.!?؟،])/g, '$1');
    return /[.!?؟…:]$/.test(whole) ? whole : `${whole}.`;
  });
  const clean = sentences.join(' ');
  const fillers =
    /\b(just|really|actually|basically|maybe|kind of|sort of|very)\s+|(واقعاً|خیلی|فقط|شاید)\s+/giu;
  return [
    clean,
    clean.replace(fillers, ''),
    sentences.join('\n'),
    say(`In short: ${clean}`, `خلاصه: ${clean}`),
    say(`${clean} What do you think?`, `${clean} نظرت چیست؟`),
  ];
}

export function suggestTexts(request: AiSuggestRequest): string[] {
  const { mode, tone, level, count, draft, context } = request;
  // The newest message from the other side that is not blank.
  const last = context.findLast(({ role, text }) => role === 'them' && text.trim() !== '')?.text;
  const texts = context.map(({ text }) => text);
  // A reply follows the language of the message it answers. The other modes follow the draft, or
  // the whole conversation when the draft is empty.
  const say = sayIn(isPersian(mode === 'reply' ? (last ?? draft) : draft || texts.join(' ')));
  if (mode === 'continue') {
    return [...new Set(continuations(draft, texts, say))].slice(0, count);
  }
  if (mode === 'rewrite' && draft.trim() === '') return [];
  if (mode === 'reply' && last === undefined && draft.trim() === '') return [];
  // A reply with no message to answer falls back to rewriting the draft.
  const plainTexts =
    mode === 'rewrite' || last === undefined ? rewritten(draft, say) : replies(last, say);
  return [...new Set(plainTexts.map((text) => inTone(text, tone, level, say)))].slice(0, count);
}
