import { CodedError } from '@/lib/codedError';

/** How long the model stays in memory after its last answer. */
export const LOCAL_AI_IDLE_MS = 90_000;

/** The page translates what the worker says: the worker has no Persian texts. */
export class LocalAiError extends CodedError {
  override readonly name = 'LocalAiError';
}

export interface LocalAiState {
  /** Whether this device can run a model. */
  capability: 'checking' | 'ready' | 'unsupported';
  phase: 'idle' | 'downloading' | 'verifying' | 'loading' | 'answering' | 'error';
  installedVersion: string | null;
  /** What the server publishes. */
  availableVersion: string | null;
  downloadedBytes: number;
  totalBytes: number;
  /** The file that is being downloaded or verified. */
  currentFile: string | null;
  errorCode: string | null;
  errorMessage: string | null;
  webGpuAdapter: string | null;
}

export const initialLocalAiState: Readonly<LocalAiState> = Object.freeze({
  capability: 'checking',
  phase: 'idle',
  installedVersion: null,
  availableVersion: null,
  downloadedBytes: 0,
  totalBytes: 0,
  currentFile: null,
  errorCode: null,
  errorMessage: null,
  webGpuAdapter: null,
});
