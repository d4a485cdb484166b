import { useParams } from 'react-router';
import { useAuthStore } from '@/session/authStore';
import { BotConversation } from './BotConversation';

/** The conversation with the bot of the address. Each bot and each account begin afresh. */
export function BotChatView({ botHandle }: { botHandle?: string }) {
  const { botHandle: fromAddress } = useParams();
  const userId = useAuthStore(({ user }) => user?.id);
  const handle = botHandle ?? fromAddress;
  if (!handle || userId === undefined) return null;
  return <BotConversation key={`${userId}:${handle}`} userId={userId} handle={handle} />;
}
