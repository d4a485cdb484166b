import './player/onePlaying';
import { onJournal } from '@/messaging/sync/journalHandlers';
import { clearVoiceTranscriptCache } from './voiceTranscripts';

// Nothing tells which of them were of the purged member.
onJournal('member.purged', clearVoiceTranscriptCache);
