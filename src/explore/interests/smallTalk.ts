import { foldLetters } from './foldForMatching';

// Compared without the joiners that nobody types everywhere.
const phrases = [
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
];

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
  let rest = foldLetters(text)
    .replace(invisible, '')
    .replace(/\p{Extended_Pictographic}/gu, ' ');
  for (const phrase of phrases) rest = rest.replaceAll(phrase, ' ');
  return rest.split(/[^\p{L}\p{N}]+/u).every((word) => word === '' || words.has(word));
}
