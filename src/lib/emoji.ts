/**
 * One emoji as people see it: a flag of two letters, a keycap, or a pictograph with all that is joined to it. Plain
 * digits belong to none of these, though Unicode counts them among the parts of emoji.
 */
const pictograph = String.raw`\p{Extended_Pictographic}[\ufe0f\p{Emoji_Modifier}\u{e0020}-\u{e007f}]*`;
const emoji = String.raw`\p{Regional_Indicator}{2}|[0-9#*]\ufe0f?\u20e3|${pictograph}(?:\u200d${pictograph})*`;
const oneEmoji = new RegExp(emoji, 'gu');
const emojiRun = new RegExp(`((?:${emoji})+)`, 'u');
const onlyEmoji = new RegExp(`^(?:${emoji}|\\s)+$`, 'u');

/** The emoji of a text that has nothing else; empty for every other text. */
export function splitEmoji(text: string): string[] {
  return onlyEmoji.test(text) ? (text.match(oneEmoji) ?? []) : [];
}

/** Every second part is made of emoji. */
export const splitAroundEmoji = (text: string): string[] => text.split(emojiRun);

export const isEmoji = (text: string): boolean => splitEmoji(text)[0] === text;
