export const toggleHand: () => void = () => undefined;

/** Also shows it here, in the name of "You". */
export const sendReaction: (emoji: string) => void = () => undefined;
