/*
 * Clears an account's voice transcripts when it leaves; null is skipped.
 */
import { whenAccountLeaves } from '@/session/accounts';
import { clearVoiceTranscriptCache } from './voice/transcript/transcriptCache';

whenAccountLeaves((userId) => {
  if (userId !== null) clearVoiceTranscriptCache(userId);
});
