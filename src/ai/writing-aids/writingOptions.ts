/*
 * Holds the choices for AI writing, namely tones, strengths and modes, and finds the word for a
 * chosen level. The tables keep English source text; `toneLevelLabel` and `strengthLabel`
 * translate it when they are called, so their result follows the language of that moment. Levels
 * run from 1 to 5 while the lists count from 0, so both functions look up `level - 1`.
 */
import type { WritingMode } from '@/contract/ai';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import type { AiLevel, AiTone } from '@/preferences/aiSettingsStore';

/**
 * The tuple type holds each tone to exactly five words, one for each entry of `AI_LEVELS`.
 */
interface ToneInfo {
  id: AiTone;
  label: string;
  hint: string;
  /** From subtle to strong. */
  levels: readonly [string, string, string, string, string];
}

/**
 * Stands outside the table because `toneById` also falls back to it.
 */
const normal: ToneInfo = {
  id: 'normal',
  label: text('Normal'),
  hint: text('Natural and everyday'),
  levels: [text('Brief'), text('Relaxed'), text('Natural'), text('Chatty'), text('Full')],
};

/** In English, like the other tables here. */
export const AI_TONES: readonly ToneInfo[] = [
  {
    id: 'myTone',
    label: text('My tone'),
    hint: text('Sounds like you — learned from how you write here'),
    levels: [
      text('Loose'),
      text('Close (tone)'),
      text('Just like you'),
      text('Very you'),
      text('Uncanny'),
    ],
  },
  normal,
  {
    id: 'formal',
    label: text('Formal'),
    hint: text('Polite, correct, no slang'),
    levels: [
      text('Courteous'),
      text('Polite'),
      text('Formal'),
      text('Very formal'),
      text('Ceremonious'),
    ],
  },
  {
    id: 'lovely',
    label: text('Lovely'),
    hint: text('Warm and affectionate'),
    levels: [text('Kind'), text('Warm'), text('Affectionate'), text('Loving'), text('Romantic')],
  },
  {
    id: 'business',
    label: text('Business'),
    hint: text('Direct, professional, to the point'),
    levels: [text('Brisk'), text('Clear'), text('Polished'), text('Detailed'), text('Executive')],
  },
  {
    id: 'funny',
    label: text('Funny'),
    hint: text('Playful, with a joke in it'),
    levels: [text('A wink'), text('Playful'), text('Funny'), text('Very funny'), text('Unhinged')],
  },
];

/**
 * A sixth level would need a sixth word in each tone and in `strengths`.
 */
export const AI_LEVELS: readonly AiLevel[] = [1, 2, 3, 4, 5];

/**
 * Level 2 reads index 1, “Light (strength)”; `wordOf` translates it and cuts a bracket at the end,
 * which leaves “Light” in English.
 */
const strengths = [
  text('Subtle'),
  text('Light (strength)'),
  text('Balanced'),
  text('Strong (strength)'),
  text('Maximum'),
] as const;

/**
 * Takes any string, so an id that is not in the table gives the normal tone rather than undefined.
 */
export const toneById = (id: string): ToneInfo => AI_TONES.find((tone) => tone.id === id) ?? normal;

/** What stands in brackets tells apart words that Persian has two words for; nobody reads it. */
const wordOf = (source = '') => translate(source).replace(/ \(.+\)$/, '');

/** In the language of the app. */
export const toneLevelLabel = (tone: string, level: AiLevel) =>
  wordOf(toneById(tone).levels[level - 1]);

/** In the language of the app. */
export const strengthLabel = (level: AiLevel) => wordOf(strengths[level - 1]);

interface WritingModeInfo {
  id: WritingMode;
  label: string;
  shortLabel: string;
  hint: string;
}

/**
 * Labels and hints are source text here too, and no function of this module translates them.
 */
export const AI_WRITING_MODES: readonly WritingModeInfo[] = [
  {
    id: 'reply',
    label: text('Reply with AI'),
    shortLabel: text('Reply'),
    hint: text('Answer the conversation'),
  },
  {
    id: 'continue',
    label: text('Continue writing'),
    shortLabel: text('Continue'),
    hint: text('Finish your draft'),
  },
  {
    id: 'rewrite',
    label: text('Rewrite draft'),
    shortLabel: text('Rewrite'),
    hint: text('Keep the meaning'),
  },
];
