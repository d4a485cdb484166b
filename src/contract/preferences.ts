/** Sections of settings that follow the account from device to device; each has one writer. */
export interface Preferences {
  notifications?: {
    mutedDialogIds?: number[];
    dndUntil?: number | null;
    previews?: boolean;
    updatedAt?: number;
  };
  chat?: {
    archivedDialogIds?: number[];
    hiddenMessageIds?: number[];
    enterSends?: boolean;
    updatedAt?: number;
  };
  ai?: {
    enabled?: boolean;
    inlineCompletion?: boolean;
    backend?: 'device' | 'online';
    tone?: string;
    level?: number;
    updatedAt?: number;
  };
  appearance?: Record<string, unknown> & { updatedAt?: number };
  privacy?: {
    lastSeen?: string;
    onlineStatus?: string;
    bio?: string;
    profilePhoto?: string;
    readReceipts?: boolean;
    typingIndicators?: boolean;
  };
  zubi?: { game?: unknown; pet?: unknown; updatedAt?: number };
  /** Set by the server alone: the account's AI policy then decides, not the section `ai`. */
  osmireAiAccount?: boolean;
}
