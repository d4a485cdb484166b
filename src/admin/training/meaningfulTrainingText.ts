import { normalizeTrainingText } from './scrubTrainingText';

const FEWEST_WORDS = 4;

const PERSIAN =
  'سلام(?: صبحتون بخیر)?|درود|صبح بخیر|خسته نباشید|خوبی[؟?]?|ممنون(?: سلامت باشید)?|دست شما درد نکنه|قربانت|اوکیه|چشم';
const ENGLISH = 'hello|hi|good morning|thank you|thanks|okay|ok';
const greetings = new RegExp(`(?:${PERSIAN}|\\b(?:${ENGLISH})\\b)[،!,.؟?]*`, 'gi');

/** The text without greetings and emoji; empty when too little is left to learn from. */
export function meaningfulTrainingText(text: string): string {
  const rest = normalizeTrainingText(text)
    .replace(greetings, ' ')
    .replace(/\p{Extended_Pictographic}/gu, '')
    .trim();
  const words = rest.match(/[\p{L}\p{N}]+/gu) ?? [];
  return words.length >= FEWEST_WORDS ? rest : '';
}
