/*
 * Learns which word follows in an answer, and writes answers from what it has learned. Question,
 * previous word and place become hashed traits, each of which picks a row of weights with one
 * weight per known word. Training corrects these rows sample by sample; answering adds them up and
 * takes the likeliest word until the end mark. Both must use the same traits and bucket count, or
 * the learned rows are not found.
 */
import { setImmediate as breathe } from 'node:timers/promises';

const END = '<end>';
const LONGEST_ANSWER = 40;
const MOST_EPOCHS = 40;
const ENOUGH = 0.05;
const BUCKETS_PER_RANK = 128;
const SAMPLES_AT_ONCE = 100;

export interface Example {
  question: string;
  answer: string;
}

/** How much each trait of question and place speaks for each word that may come next. */
export interface WordModel {
  words: string[];
  weights: Float32Array<ArrayBuffer>;
}

interface TrainingStep {
  epoch: number;
  epochs: number;
  /** Words learned from so far. */
  step: number;
  loss: number;
}

export const learningRate = 0.1;

/**
 * "at nine." gives three tokens: at, nine and the full stop. The zero-width non-joiner counts as
 * part of a word, as Persian needs it.
 */
const tokens = (text: string) => text.match(/[\p{L}\p{M}\p{N}'’\u200c-]+|[^\s]/gu) ?? [];

/**
 * An FNV-1a hash over code points. `>>> 0` makes it unsigned, so the remainder is not negative.
 * Traits that fall into the same bucket share their weights.
 */
function bucketOf(trait: string, buckets: number): number {
  let hash = 2_166_136_261;
  for (const letter of trait) hash = Math.imul(hash ^ (letter.codePointAt(0) ?? 0), 16_777_619);
  return (hash >>> 0) % buckets;
}

function traitsOf(question: string, said: readonly string[], buckets: number): number[] {
  const previous = said.at(-1) ?? '';
  const place = said.length;
  return [
    ...tokens(question.toLowerCase()).map((word) => `asked ${word}`),
    `after ${previous}`,
    `at ${place}`,
    `after ${previous} at ${place}`,
  ].map((trait) => bucketOf(trait, buckets));
}

function chances({ words, weights }: WordModel, traits: readonly number[]): Float64Array {
  const scores = new Float64Array(words.length);
  for (const trait of traits) {
    const row = trait * words.length;
    for (let word = 0; word < words.length; word += 1) {
      scores[word] = (scores[word] as number) + (weights[row + word] as number);
    }
  }
  // Taking off the highest score keeps `exp` from overflowing and leaves the proportions
  // unchanged.
  const highest = scores.reduce((most, score) => Math.max(most, score), Number.NEGATIVE_INFINITY);
  let sum = 0;
  for (let word = 0; word < words.length; word += 1) {
    const chance = Math.exp((scores[word] as number) - highest);
    scores[word] = chance;
    sum += chance;
  }
  return scores.map((chance) => chance / sum);
}

interface Sample {
  traits: number[];
  word: number;
}

function learn(model: WordModel, { traits, word }: Sample): number {
  const guesses = chances(model, traits);
  const loss = -Math.log(guesses[word] as number);
  // Now holds the error of each guess. With chances 0.2 and 0.8 and the first word right, the
  // errors are -0.8 and 0.8, so each trait's weights move by +0.08 and -0.08.
  guesses[word] = (guesses[word] as number) - 1;
  for (const trait of traits) {
    const row = trait * guesses.length;
    for (let other = 0; other < guesses.length; other += 1) {
      const place = row + other;
      model.weights[place] =
        (model.weights[place] as number) - learningRate * (guesses[other] as number);
    }
  }
  return loss;
}

/**
 * Learns word by word how each answer goes on. It really learns, and knows nothing but these answers. The rank is
 * how many traits it can tell apart. Other requests come in between.
 */
export async function* trainWordModel(
  examples: readonly Example[],
  rank: number,
): AsyncGenerator<TrainingStep, WordModel> {
  const buckets = rank * BUCKETS_PER_RANK;
  const answers = examples.map(({ answer }) => tokens(answer).slice(0, LONGEST_ANSWER));
  // END comes first and so has number 0. `tokens` would split its text into three, so no answer
  // can contain it as a word.
  const words = [END, ...new Set(answers.flat())];
  const numbers = new Map(words.map((word, number) => [word, number]));
  const model: WordModel = { words, weights: new Float32Array(buckets * words.length) };
  // An answer of n tokens gives n + 1 samples, the last of which teaches the end. Even an empty
  // answer gives one.
  const samples = examples.flatMap(({ question }, number) =>
    [...(answers[number] ?? []), END].map(
      (word, place, answer): Sample => ({
        traits: traitsOf(question, answer.slice(0, place), buckets),
        word: numbers.get(word) ?? 0,
      }),
    ),
  );
  for (let epoch = 1, loss = Number.POSITIVE_INFINITY; epoch <= MOST_EPOCHS; epoch += 1) {
    if (loss < ENOUGH) break;
    let sum = 0;
    for (const [place, sample] of samples.entries()) {
      if (place % SAMPLES_AT_ONCE === 0) await breathe();
      sum += learn(model, sample);
    }
    loss = sum / samples.length;
    yield { epoch, epochs: MOST_EPOCHS, step: epoch * samples.length, loss };
  }
  return model;
}

export function answerWith(model: WordModel, question: string): { text: string; tokens: number } {
  // The model does not keep its rank, but the size of its weights gives the bucket count back.
  const buckets = model.weights.length / model.words.length;
  const said: string[] = [];
  while (said.length < LONGEST_ANSWER) {
    const guesses = chances(model, traitsOf(question, said, buckets));
    // Of equal chances the lowest number wins, so a model whose weights are all zero ends at once.
    const best = guesses.indexOf(guesses.reduce((most, chance) => Math.max(most, chance), 0));
    const word = model.words[best] ?? END;
    if (word === END) break;
    said.push(word);
  }
  return { text: said.join(' ').replace(/ ([.,;:!?…،؛؟)\]»”])/g, '$1'), tokens: said.length };
}
