import type {
  CategorizeMessage,
  CategorySuggestion,
  DeviceContext,
  SuggestContextItem,
  WritingMode,
  WritingTone,
} from '@/contract/ai';
import type { LocalAiState } from './localAiState';

interface Asked {
  locale: string;
}

export interface SuggestRequest extends Asked {
  dialogId: number;
  mode: WritingMode;
  tone: WritingTone;
  /** 1 to 5. */
  level: number;
  /** 1 to 4. */
  count: number;
  context: SuggestContextItem[];
  draft?: string;
}

interface ActionContextItem extends SuggestContextItem {
  id: number;
  senderName?: string | null;
  createdAt?: string | null;
}

export interface ActionRequest extends Asked {
  dialogId: number;
  messageId: number;
  sourceText: string;
  context: ActionContextItem[];
  /** "YYYY-MM-DD HH:mm" */
  localTime: string;
  timezone: string;
}

interface UnreadMessage {
  conversationName: string;
  senderName: string;
  text: string;
  kind?: string;
  createdAt?: string | null;
}

export interface SummaryRequest extends Asked {
  consentedDialogIds: number[];
  messages: UnreadMessage[];
}

export interface AmbientRequest extends Asked {
  context: DeviceContext;
}

export interface CategoriesRequest extends Asked {
  dialogId: number;
  messages: CategorizeMessage[];
}

export interface TopicsRequest extends Asked {
  samples: string[];
}

export type FeatureRequest =
  | ({ feature: 'suggest' } & SuggestRequest)
  | ({ feature: 'action' } & ActionRequest)
  | ({ feature: 'summary' } & SummaryRequest)
  | ({ feature: 'ambient' } & AmbientRequest)
  | ({ feature: 'categories' } & CategoriesRequest)
  | ({ feature: 'explore-topics' } & TopicsRequest)
  | ({ feature: 'health' } & Asked);

/** One field for each feature. What a model wrote keeps no shape: modules are checked where they are used. */
export interface FeatureAnswer {
  suggestions?: string[];
  action?: unknown;
  summaryModule?: unknown;
  ambientModule?: unknown;
  categories?: CategorySuggestion[];
  topics?: string[];
}

export type WorkerTask =
  | { type: 'status' | 'install' | 'verify' | 'delete' | 'unload' }
  | { type: 'infer'; request: FeatureRequest };

export type ToWorker = { id: string } & (WorkerTask | { type: 'cancel'; targetId: string });

export type FromWorker =
  | { type: 'state'; state: LocalAiState }
  | { type: 'response'; id: string; value: unknown }
  | { type: 'error'; id: string; code: string; message: string };
