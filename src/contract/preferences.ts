export type Audience = 'everyone' | 'contacts' | 'nobody';

/** Who may see what of an account, and what its devices tell others. The server holds everybody to it. */
export interface PrivacyPreferences {
  lastSeen: Audience;
  onlineStatus: Audience;
  bio: Audience;
  profilePhoto: Audience;
  readReceipts: boolean;
  typingIndicators: boolean;
}

/** Sections of settings that follow the account from device to device. */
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
  privacy?: Partial<PrivacyPreferences>;
  zubi?: { game?: unknown; pet?: unknown; updatedAt?: number };
  /** Set by the server alone: the account's AI policy then decides, not the section `ai`. */
  osmireAiAccount?: boolean;
}
