/*
 * Tells from fixed English and Persian words what kind of message a text is. Apart from the
 * question test, the predicates normalize the text with plain first, which is why the patterns are
 * in lower case and use one spelling of each Persian letter.
 */
import { plain } from './text.ts';

/**
 * The Persian words stand outside \b, which knows ASCII word characters alone; they therefore also
 * match inside longer words.
 */
const DECISION =
  /\b(decided|agreed|approved|decision|settled on|we chose|let's go with)\b|تصمیم|توافق|تصویب|قرار شد/u;
const REQUEST =
  /\b(please|need to|needs to|have to|must|due|deadline|to-?do|action item|(can|could|would) you|remember to|don't forget|remind)\b|لطفا|باید|مهلت|یادت ?نر|یادم ?بنداز|یادآوری|می ?تونی|می ?توانی|فراموش ?نکن/u;
const URGENT =
  /\b(urgent|urgently|asap|immediately|right away|right now|emergency|hurry)\b|فوری|اورژانس|همین الان|عجله|سریع/u;
const NEGATIVE = /\b(cancel|cancelled|never ?mind|no longer|yesterday)\b|لغو|کنسل|بی ?خیال|دیروز/u;

export const speaksOfDecision = (text: string) => DECISION.test(plain(text));
export const isQuestion = (text: string) => /[?؟]/.test(text);
export const isUrgent = (text: string) => URGENT.test(plain(text));
export const isOver = (text: string) => NEGATIVE.test(plain(text));

/** Somebody is to do something, whether it is put as a question or not. */
export const asksForSomething = (text: string) => REQUEST.test(plain(text));
