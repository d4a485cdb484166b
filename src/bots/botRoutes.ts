import { createContext, useContext } from 'react';

/** The conversation of Saved Messages, while the bots are shown in its assistant. */
export const BotRoutesContext = createContext<number | null>(null);

/** Where the screens of the bots lead to, inside the assistant and outside it. */
export function useBotRoutes() {
  const dialogId = useContext(BotRoutesContext);
  const home = dialogId === null ? '/chat/bots' : `/chat/${dialogId}?tab=bots`;
  return {
    home,
    editor: (botId: string) =>
      dialogId === null ? `${home}/${botId}` : `${home}&bot=${encodeURIComponent(botId)}`,
    conversation: botConversationPath,
  };
}

export const botConversationPath = (handle: string) =>
  `/chat/bots/talk/${encodeURIComponent(handle)}`;
