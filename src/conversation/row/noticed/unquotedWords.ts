import { previewWords } from '@/messaging/dialogs/previewWords';

const quotedLine = /^[^\S\n]*>.*$/gm;

/** What a message says itself, without marks: what it quotes was asked before. */
export function unquotedWords(text: string): string {
  const own = text.replace(quotedLine, '').trim();
  return previewWords(own, own.length);
}
