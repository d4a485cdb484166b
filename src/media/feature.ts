import { whenAccountLeaves } from '@/session/accounts';
import { clearVoiceTranscriptCache } from './voice/transcriptCache';

whenAccountLeaves((userId) => {
  if (userId !== null) clearVoiceTranscriptCache(userId);
});
