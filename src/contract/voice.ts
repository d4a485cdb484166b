/** The server at work on a voice message; asked for again and again until it is `done` or has `failed`. */
export interface VoiceJob {
  state: string;
  stage?: 'preparing' | 'transcribing' | 'summarizing';
  /** Parts of a long recording. */
  completed?: number;
  total?: number;
  /** Why it failed. */
  code?: string;
  /** Of a finished transcription. */
  text?: string;
  /** Markdown, of finished minutes. */
  minutes?: string;
}

/** Kept for every member of the conversation until the message is deleted; empty when there are none. */
export interface VoiceResults {
  dialogId: number;
  messageId: number;
  transcript: string;
  minutes: string;
}

export interface VoiceMemoryIndexEntry {
  messageId: number;
  dialogId: number;
  updatedAt: string;
}

export interface VoiceMemoryRecord extends VoiceMemoryIndexEntry, VoiceResults {
  createdAt: string;
  transcriptTruncated: boolean;
  minutesTruncated: boolean;
}
