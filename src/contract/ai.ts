/** Only `true` counts for either. */
export interface AiStatus {
  proGranted: boolean;
  legacyRemoteGranted: boolean;
}

export interface AiAccountPolicy {
  enabled: boolean;
  /** The account has answered the question for its consent. */
  decided: boolean;
  consentVersion: string | null;
}

export type WritingMode = 'reply' | 'continue' | 'rewrite';
export type WritingTone = 'myTone' | 'normal' | 'formal' | 'lovely' | 'business' | 'funny';

export interface SuggestContextItem {
  role: 'me' | 'them';
  text: string;
}

export interface AiSuggestRequest {
  dialogId: number;
  mode: WritingMode;
  tone: WritingTone;
  /** 1 to 5. */
  level: number;
  /** 1 to 4. */
  count: number;
  draft: string;
  context: SuggestContextItem[];
}

export interface MessageExcerpt {
  messageId: number;
  text: string;
}

export interface DeviceContext {
  /** Null while the platform has not told it. */
  batteryPercent: number | null;
  charging: boolean | null;
  mediaPlaying: boolean;
  /** "YYYY-MM-DD HH:mm" */
  localTime: string;
  timezone: string;
}

export interface SummaryModule {
  has_summary: boolean;
  text: string | null;
  category: 'urgent' | 'normal' | 'casual';
}

export interface AmbientModule {
  status_text: string;
}

export interface AiModules {
  summary_module?: SummaryModule;
  ambient_module?: AmbientModule;
}

export interface CategorizeMessage {
  id: number;
  fromMe: boolean;
  text: string;
}

export interface CategorySuggestion {
  emoji: string;
  name: string;
  summary: string;
  messageIds: number[];
}

export interface CategorizeAnswer {
  categories: CategorySuggestion[];
  coveredFrom: number;
  coveredTo: number;
  messageCount: number;
}

/** What AI found in one message; names and numbers in the title are still the tokens that were sent. */
export interface ActionAnalysis {
  hasAction: boolean;
  title?: string;
  dueAt?: string;
  confidence?: number;
  needsTimeConfirmation?: boolean;
}

export interface AdvisorStatus {
  enabled: boolean;
  /** `local`: a service on the machine of the server answers. */
  mode: string;
  conversationAccessEnabled?: boolean | null;
  e2eeExportEnabled: boolean;
  legacyRemoteGranted: boolean;
}

export interface AdvisorTurn {
  role: 'user' | 'assistant';
  content: string;
  boardContext?: boolean;
}

export interface AdvisorStreamRequest {
  dialogId: number;
  prompt: string;
  /** JSON text, or empty. */
  context: string;
  history: AdvisorTurn[];
  sourceDialogIds: number[];
  commitmentIds: (number | string)[];
  boardConsent?: boolean;
  writingMode?: boolean;
  timezone: string;
  e2eeConsent: true;
}

/** One line of an answer stream. */
export interface AdvisorStreamEvent {
  token?: string;
  done?: boolean;
  error?: unknown;
}

export type ConversationQuestionMode = 'missed' | 'decisions' | 'find' | 'tasks' | 'ask';

export interface ConversationExcerpt {
  id: number;
  text: string;
}

export interface ConversationStreamRequest {
  dialogId: number;
  mode: ConversationQuestionMode;
  question: string;
  e2eeConsent: true;
  /** Oldest first. */
  messages: ConversationExcerpt[];
  scannedCount: number;
  unreadableCount: number;
  truncatedCount: number;
  moreAvailable: boolean;
}

/** The categories of a conversation as one of its members stored them; the server does not read them. */
export interface CategoriesRecord {
  generatedBy: number;
  generatedByDisplayName: string;
  generatedByUsername: string;
  generatedAt: string;
  messageCount: number;
  coveredTo: number | null;
  encrypted: boolean;
  /** JSON text, or the ciphertext of it. */
  payload: string;
  envelope: {
    iv: string;
    hmac: string | null;
    senderPublicKey: string | null;
    peerPublicKey: string | null;
    pqEnvelope: string | null;
  } | null;
}

export interface CategoriesUpdate {
  payload: string;
  iv?: string;
  hmac?: string;
  senderPublicKey?: string;
  peerPublicKey?: string;
  pqEnvelope?: string | null;
  senderPqPublicKey?: string;
  peerPqPublicKey?: string;
  coveredFrom?: number;
  coveredTo?: number;
  messageCount?: number;
}
