import { showInAssistant } from '@/conversation/assistant/workspaces';
import { text } from '@/i18n/text';
import { currentUserId } from '@/session/authStore';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { hasOldChats } from './chats/oldChats';

showInAssistant('advisor', {
  View: lazyPart(() => import('./workspace/ExecutiveAdvisor')),
  opening: text('Loading advisor…'),
});

const userId = currentUserId();
if (userId !== null && hasOldChats(userId)) {
  // Not only when the advisor opens: until then anybody could read them. What fails is tried again with the next start.
  import('./chats/storedChats')
    .then(({ takeOverOldChats }) => takeOverOldChats(userId))
    .catch(() => undefined);
}
