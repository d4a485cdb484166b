import { answerField } from '@/api/answerField';
import { askAgain, repeatIfLost } from '@/api/askAgain';
import { apiDelete, apiGet, apiPatch, apiPost } from '@/api/client';
import type {
  ConsentCleanup,
  DistillRequest,
  HostedTrainingJob,
  HostedTrainingRequest,
  JudgeRecordRequest,
  LiveTrainingRequest,
  LocalTrainingRun,
  ModelComparison,
  ReviewStatus,
  RewordRecordRequest,
  TrainingCapabilities,
  TrainingDomain,
  TrainingRecord,
  TrainingRecordPage,
  TrainingRevision,
} from '@/contract/training';

const ROOT = '/api/training';

export function getTrainingCapabilities(): Promise<TrainingCapabilities> {
  return askAgain(() => apiGet(`${ROOT}/capabilities`));
}

/** Gives the id of the consent, which each example of this conversation names. */
export function giveTrainingConsent(dialogId: number, signal?: AbortSignal): Promise<string> {
  const body = { dialogId, e2eeConsent: true };
  return repeatIfLost(() => answerField(apiPost(`${ROOT}/consent`, body, { signal }), 'id'));
}

export function withdrawTrainingConsent(dialogId: number): Promise<ConsentCleanup | undefined> {
  return repeatIfLost(() => apiDelete(`${ROOT}/consent/${dialogId}`));
}

type ReviewedMessages = Omit<DistillRequest, 'e2eeConsent' | 'reviewedLocally'>;

/** Has one example made. The texts must be scrubbed, and their person must have seen them. */
export function makeTrainingExample(
  messages: ReviewedMessages,
  signal?: AbortSignal,
): Promise<unknown> {
  const body: DistillRequest = { ...messages, e2eeConsent: true, reviewedLocally: true };
  return apiPost(`${ROOT}/distill`, body, { signal });
}

export interface RecordFilter {
  status?: ReviewStatus | '';
  domain?: TrainingDomain | '';
  /** The least quality, 1 to 5. */
  score?: number | '';
}

export function getTrainingRecords(
  { status = '', domain = '', score = '' }: RecordFilter = {},
  cursor: TrainingRecordPage['nextCursor'] = null,
  signal?: AbortSignal,
): Promise<TrainingRecordPage> {
  const fields = { status, domain, score: String(score), cursor: String(cursor ?? '') };
  return apiGet(`${ROOT}/records?${new URLSearchParams(fields)}`, { signal });
}

export function changeTrainingRecord(
  id: TrainingRecord['id'],
  change: JudgeRecordRequest | RewordRecordRequest,
): Promise<TrainingRecord> {
  return answerField(apiPatch(`${ROOT}/records/${id}`, change), 'record');
}

/** Other than new words, a verdict leaves the revision as it is. */
export function judgeTrainingRecord(
  id: TrainingRecord['id'],
  verdict: JudgeRecordRequest,
): Promise<TrainingRecord> {
  return repeatIfLost(() => changeTrainingRecord(id, verdict));
}

export function getTrainingRevisions(
  id: TrainingRecord['id'],
  signal?: AbortSignal,
): Promise<TrainingRevision[]> {
  return answerField(apiGet(`${ROOT}/records/${id}/revisions`, { signal }), 'revisions');
}

export function getLocalTrainings(signal?: AbortSignal): Promise<LocalTrainingRun[]> {
  return answerField(apiGet(`${ROOT}/jobs`, { signal }), 'jobs');
}

/** The answer is a stream of `LiveTrainingEvent`s. Aborting it cancels the training. */
export function startLiveTraining(
  request: LiveTrainingRequest,
  signal?: AbortSignal,
): Promise<Response> {
  return apiPost(`${ROOT}/live-train`, request, { signal, raw: true });
}

/** Loads what a training has made, to be asked. */
export function activateTraining(jobId: string): Promise<{ loadMs: number }> {
  return repeatIfLost(() => apiPost(`${ROOT}/activate`, { jobId }));
}

export function rollBackTraining(jobId: string): Promise<{ loadMs: number }> {
  return repeatIfLost(() => apiPost(`${ROOT}/rollback`, { jobId }));
}

/** The question must be scrubbed. */
export function compareLocalAnswers(jobId: string, prompt: string): Promise<ModelComparison> {
  return apiPost(`${ROOT}/compare-ab`, { jobId, prompt });
}

const HOSTED = `${ROOT}/hosted/jobs`;

export function getHostedJobs(signal?: AbortSignal): Promise<HostedTrainingJob[]> {
  return answerField(apiGet(HOSTED, { signal }), 'jobs');
}

export function submitHostedJob(request: HostedTrainingRequest): Promise<HostedTrainingJob> {
  return answerField(apiPost(HOSTED, request), 'job');
}

/** Has the server ask the provider how far it is. */
export function refreshHostedJob(id: string): Promise<unknown> {
  return repeatIfLost(() => apiPost(`${HOSTED}/${id}/refresh`, {}));
}

export function cancelHostedJob(id: string): Promise<unknown> {
  return repeatIfLost(() => apiPost(`${HOSTED}/${id}/cancel`, {}));
}

/** The question must be scrubbed. */
export function compareHostedAnswers(
  id: string,
  prompt: string,
  signal?: AbortSignal,
): Promise<ModelComparison> {
  return apiPost(`${HOSTED}/${id}/compare`, { prompt }, { signal });
}
