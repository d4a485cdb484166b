const LONG_BLOCK = 1200;
const fence = /^\s{0,3}(```+|~~~+)/;
const listItem = /^(?:[-*+]|\d{1,9}[.)])\s/;
const definition = /^ {0,3}\[[^\]\n]+\]:\s/m;

/**
 * The answer in pieces that can be read one by one. What has come before the last one stays as it is: a long answer would
 * otherwise be read and drawn from its beginning with every word that arrives.
 */
export function splitIntoBlocks(answer: string): string[] {
  // It holds for links anywhere in the text.
  if (definition.test(answer)) return [answer];
  const blocks: string[] = [];
  let start = 0;
  let place = 0;
  let openFence = '';
  let isAfterGap = false;
  for (const line of answer.split('\n')) {
    const isNew = line !== '' && !/^\s/.test(line) && openFence === '';
    const isLong = place - start > LONG_BLOCK && listItem.test(line);
    if (isNew && (isAfterGap || isLong) && place > start) {
      blocks.push(answer.slice(start, place));
      start = place;
    }
    const mark = fence.exec(line)?.[1];
    if (mark !== undefined) {
      if (openFence === '') openFence = mark;
      else if (mark.startsWith(openFence)) openFence = '';
    }
    isAfterGap = line.trim() === '';
    place += line.length + 1;
  }
  blocks.push(answer.slice(start));
  return blocks;
}
