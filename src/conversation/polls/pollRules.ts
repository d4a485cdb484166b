/**
 * Holds the limits of a poll and checks the lower ones, along with empty and repeated choices.
 */
export const fewestChoices = 2;
export const mostChoices = 8;
export const longestQuestion = 200;
export const longestChoice = 80;
const SHORTEST_QUESTION = 3;

/** Takes texts without spaces around them. */
export function canAsk(question: string, choices: readonly string[]): boolean {
  // Case does not tell choices apart: Mina and MINA leave one entry for two choices, so the sizes
  // differ and the poll is refused.
  const different = new Set(choices.map((choice) => choice.toLowerCase()));
  return (
    question.length >= SHORTEST_QUESTION &&
    choices.length >= fewestChoices &&
    !choices.includes('') &&
    different.size === choices.length
  );
}
