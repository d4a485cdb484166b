import { whenAccountLeaves } from '@/session/accounts';
import { clearVoiceTranscriptCache } from './voiceTranscripts';

whenAccountLeaves((userId) => {
  if (userId !== null) clearVoiceTranscriptCache(userId);
});
