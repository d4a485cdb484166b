import { previewWords } from '@/messaging/dialogs/previewWords';

const quotedLine = /^[^\S\n]*>.*$/gm;

/** What a message says itself: what it quotes was asked before. */
export function withoutQuotes(text: string): string {
  return text.replace(quotedLine, '').trim();
}

/** The same without marks. */
export function unquotedWords(text: string): string {
  const own = withoutQuotes(text);
  return previewWords(own, own.length);
}
