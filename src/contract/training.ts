export interface TrainingCapabilities {
  /** What turns messages into examples. */
  distillation: {
    available: boolean;
    endpoint: string;
    model: string;
    /** `cloud`: somebody else's service. */
    mode: string;
  };
  local: {
    available: boolean;
    /** Whether a trained adapter can be loaded and asked. */
    inferenceConfigured: boolean;
    device: string;
    baseModel: string;
    /** Why it is not available. */
    code?: string;
  };
  hosted: { enabled: boolean; endpoint: string; models: string[]; reason?: string };
  /** Whether this account may run trainings. */
  canTrain: boolean;
}

export interface TrainingMessage {
  role: 'system' | 'user' | 'assistant';
  content: string;
}

export interface SourceMessage {
  messageId: number;
  text: string;
}

export const trainingDomains = [
  'personal',
  'petrochem',
  'treasury',
  'procurement',
  'legal',
] as const;
export type TrainingDomain = (typeof trainingDomains)[number];

export const reviewStatuses = ['pending', 'approved', 'rejected'] as const;
export type ReviewStatus = (typeof reviewStatuses)[number];

export const datasetFormats = ['chatml', 'canonical', 'unsloth', 'sharegpt'] as const;
export type DatasetFormat = (typeof datasetFormats)[number];

export interface TrainingRecord {
  id: string | number;
  review_status: ReviewStatus;
  /** 1 to 5. */
  quality_score: number;
  /** Every change names it. */
  revision_number: number;
  /** Instructions, question and answer, in this order. */
  messages_json: TrainingMessage[];
  sanitized_source: SourceMessage[];
}

export interface TrainingRecordPage {
  records: TrainingRecord[];
  nextCursor: string | number | null;
}

export interface TrainingRevision {
  revision_number: number;
  edited_by: string;
  created_at: string;
  /** Empty for the first version. */
  change_note: string;
  messages_json: TrainingMessage[];
}

export interface DistillRequest {
  dialogId: number;
  endpoint: string;
  model: string;
  consentId: string;
  e2eeConsent: true;
  reviewedLocally: true;
  domain: TrainingDomain;
  mode: 'personal' | 'enterprise';
  sources: SourceMessage[];
}

export interface ConsentCleanup {
  cleanup?: { remoteArtifactRetained?: boolean; error?: string }[][];
}

export interface LocalTrainingRun {
  id: string;
  baseModel: string;
  /** `ready`: its adapter is saved; `active`: it is loaded for testing. */
  status: string;
}

export type LiveTrainingEvent =
  | { type: 'started'; jobId: string }
  | {
      type: 'metric';
      step: number;
      loss: number;
      epoch: number;
      tokensPerSecond: number;
      learningRate: number;
      /** Seconds left. */
      eta: number;
    }
  | { type: 'error'; error: string }
  | {
      type: 'complete';
      trainedRecords: number;
      steps: number;
      device: string;
      adapterSha256: string;
    };

export interface HostedTrainingJob {
  id: string;
  model: string;
  /** `succeeded`, `failed`, `cancelled` and `upload_failed` are final. */
  status: string;
  created_at: string;
  fine_tuned_model?: string;
}

export interface ModelAnswer {
  text: string;
  latencyMs: number;
  tokens?: number;
  model?: string;
}

export interface ModelComparison {
  baseline: ModelAnswer;
  adapted: ModelAnswer;
}

export interface JudgeRecordRequest {
  /** That was judged; another one is refused with 409. */
  revision: number;
  status: ReviewStatus;
  score: number;
}

/** Other words; they need another approval. */
export interface RewordRecordRequest {
  revision: number;
  messages: TrainingMessage[];
  note: string;
}

export interface ExportRequest {
  format: DatasetFormat;
  record_ids: TrainingRecord['id'][];
}

export interface LiveTrainingRequest {
  record_ids: TrainingRecord['id'][];
  rank: 8 | 16;
}

export interface HostedTrainingRequest {
  model: string;
  endpoint: string;
  record_ids: TrainingRecord['id'][];
  cloudConsent: true;
  /** The same id again gives the same job. */
  requestId: string;
}
