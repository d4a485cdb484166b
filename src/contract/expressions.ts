/** What an expression can be; the same words stand in messages, in the picker and in the library of the device. */
export const expressionKinds = ['sticker', 'gift', 'gif', 'customEmoji'] as const;

export type ExpressionKind = (typeof expressionKinds)[number];

export function isExpressionKind(value: unknown): value is ExpressionKind {
  return expressionKinds.includes(value as ExpressionKind);
}

/** Marks a media message as an expression. It travels sealed, inside the payload of the message. */
export interface ExpressionTag {
  k: ExpressionKind;
  /** The emoji of a built-in expression, else the name of one of the sender's own. */
  n?: string;
  /** There only when the art moves. */
  a?: true;
}
