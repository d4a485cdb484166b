import { getLanguage } from '@/i18n/translate';
import { pausePlaying } from '@/media/player/onePlaying';

const PERSIAN = /[\u0600-\u06ff]/;

/** Other voices send the words to a server. */
function localVoices(): SpeechSynthesisVoice[] {
  if (!('speechSynthesis' in globalThis)) return [];
  return speechSynthesis.getVoices().filter(({ localService }) => localService);
}

// Browsers fill the list of voices only after somebody has asked for it.
localVoices();

/** The voice of this device that suits a text. */
function voiceFor(text: string): SpeechSynthesisVoice | undefined {
  const voices = localVoices();
  const language = PERSIAN.test(text) ? 'fa' : getLanguage() === 'fa' ? 'en' : navigator.language;
  const speaks = (prefix: string) => voices.find(({ lang }) => lang.startsWith(prefix));
  return (
    speaks(language) ??
    speaks(language.slice(0, 2)) ??
    voices.find((voice) => voice.default) ??
    voices[0]
  );
}

export const canReadAloud = (text: string) => voiceFor(text) !== undefined;

export function readAloud(text: string): void {
  const voice = voiceFor(text);
  if (voice === undefined) return;
  pausePlaying();
  const utterance = new SpeechSynthesisUtterance(text);
  utterance.voice = voice;
  utterance.lang = voice.lang;
  speechSynthesis.speak(utterance);
}
