import { useParams } from 'react-router';
import { useAuthStore } from '@/session/authStore';
import { BotConversation } from './BotConversation';

/** The conversation with the bot of the address. Each bot and each account begin afresh. */
export function BotChatView() {
  const { botHandle: handle } = useParams();
  const userId = useAuthStore(({ user }) => user?.id);
  if (!handle || userId === undefined) return null;
  return <BotConversation key={`${userId}:${handle}`} userId={userId} handle={handle} />;
}
