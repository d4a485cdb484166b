import { createContext, useContext } from 'react';

/** The conversation of Saved Messages, whose assistant shows the bots. */
export const BotRoutesContext = createContext(0);

/** Where the screens of the bots lead to. */
export function useBotRoutes() {
  const home = `/chat/${useContext(BotRoutesContext)}?tab=bots`;
  return { home, editor: (botId: string) => `${home}&bot=${encodeURIComponent(botId)}` };
}
