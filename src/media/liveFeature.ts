/*
 * Importing this module loads the player's `onePlaying` for its side effects and registers what
 * empties the media and transcript caches when members are purged or messages and histories are
 * forgotten.
 */
import './player/onePlaying';
import { whenHistoryIsForgotten, whenMessagesAreForgotten } from '@/messaging/store/forgetMessages';
import { onJournal } from '@/messaging/sync/journalHandlers';
import { dropMediaOf } from './load/loadMessageMedia';
import {
  clearVoiceTranscriptCache,
  dropDialogTranscripts,
  dropVoiceTranscripts,
} from './voice/transcript/transcriptCache';

// Nothing tells which of them were of the purged member.
onJournal('member.purged', clearVoiceTranscriptCache);

whenMessagesAreForgotten(dropMediaOf);
whenMessagesAreForgotten(dropVoiceTranscripts);
whenHistoryIsForgotten(dropDialogTranscripts);
