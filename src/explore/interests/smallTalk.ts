import { foldLetters } from './foldForMatching';

// Compared without the joiners that nobody types everywhere.
const phrases = new RegExp(
  [
    'سلام علیکم',
    'سلام عرض ادب',
    'سلام صبحتون بخیر',
    'صبح بخیر',
    'ظهر بخیر',
    'عصر بخیر',
    'شب بخیر',
    'شبت بخیر',
    'خسته نباشید',
    'چه خبر',
    'دستت درد نکنه',
    'دست شما درد نکنه',
    'ممنون سلامت باشید',
    'خواهش میکنم',
    'good morning',
    'good afternoon',
    'good evening',
    'good night',
    'how are you',
    'how is it going',
    'hows it going',
    "how's it going",
    "what's up",
    'whats up',
    'thank you',
    'see ya',
    'see you',
    'no problem',
    'take care',
  ].join('|'),
  'g',
);

const words = new Set(
  (
    'hi hii hello hey yo sup thanks thank thx ty ok okay k yes yeah yep no nope lol lmao haha bye goodbye please ' +
    'sorry np test testing asdf سلام درود خوبی خوبیه چطوری مرسی ممنون ممنونم متشکرم قربانت اوکی اوکیه باشه چشم بله ' +
    'آره نه خداحافظ خدانگهدار ببخشید لطفا خواهشا'
  ).split(' '),
);

const invisible = /[\u200b-\u200f\u202a-\u202e\u2066-\u2069]/g;

/** Greetings, thanks and the like say nothing about what somebody cares for. */
export function isSmallTalk(text: string): boolean {
  const rest = foldLetters(text)
    .replace(invisible, '')
    .replace(/\p{Extended_Pictographic}/gu, ' ')
    .replace(phrases, ' ');
  // Most texts say something with their first word, and the rest of a long one need not be looked at.
  for (const [word] of rest.matchAll(/[\p{L}\p{N}]+/gu)) if (!words.has(word)) return false;
  return true;
}
