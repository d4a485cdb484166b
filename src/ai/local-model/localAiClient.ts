/*
 * Turns the page's AI requests into messages to one worker, and the worker's replies into promises
 * and a state that views can subscribe to. Feature calls pass through `infer`, which runs the
 * access and consent checks and redacts the payload, and then `ask`, which files the promise under
 * an id before the task is posted. `receive` finds that promise again through `settle`, the one
 * place where a request leaves the list. Status, install and the other upkeep calls go straight to
 * `ask`. A crash or withdrawn access ends all requests at once, while idling or hiding the page
 * unloads the model first.
 */
import { cleanModuleText, normalizeSummaryModule } from '@/ai/modules';
import { hasAiConsentForDialog, requireAiPro, withdrawsAccess } from '@/ai/processingBoundary';
import { redactAiPayload } from '@/ai/redaction';
import type { AmbientModule, CategorizeAnswer, SummaryModule } from '@/contract/ai';
import { translate } from '@/i18n/translate';
import { aiBuildFlags } from '@/lib/buildSettings';
import { CodedError } from '@/lib/codedError';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { currentSession } from '@/session/session';
import { requestPersistentStorage } from '@/storage/persistentStorage';
import { type DetectedAction, normalizeDetectedAction } from './detectedAction';
import {
  initialLocalAiState,
  LOCAL_AI_IDLE_MS,
  LocalAiError,
  type LocalAiState,
} from './localAiState';
import type {
  ActionRequest,
  AmbientRequest,
  CategoriesRequest,
  FeatureAnswer,
  FeatureRequest,
  FromWorker,
  SuggestRequest,
  SummaryRequest,
  TopicsRequest,
  ToWorker,
  WorkerTask,
} from './workerMessages';

const MAX_MESSAGES = 50;
const MIN_MESSAGES = 4;
const MAX_SAMPLES = 120;
const MAX_STATUS = 120;

/**
 * The map holds promises of different answer types, so `resolve` takes `never` and `receive` casts
 * to it; the real type is known only to the caller of `ask`.
 */
interface Pending {
  resolve: (value: never) => void;
  reject: (error: Error) => void;
  stopListening: () => void;
}

const aborted = (message: string) => new DOMException(message, 'AbortError');

/**
 * A summary may span several chats and lists them itself. Other requests without a `dialogId`
 * yield an empty list, which `requireConsent` has to tell apart from a summary that names no chat.
 */
function conversationsOf(request: FeatureRequest): readonly number[] {
  if ('dialogId' in request) return [request.dialogId];
  return request.feature === 'summary' ? request.consentedDialogIds : [];
}

function requireConsent(request: FeatureRequest): void {
  const { feature } = request;
  const isAboutNobody = feature === 'health' || feature === 'explore-topics';
  if (!isAboutNobody && !useAiSettingsStore.getState().enabled) {
    throw new CodedError(translate('AI is disabled'), 'AI_DISABLED');
  }
  // `every` is true for an empty list, so a request about no chat passes here. A summary with an
  // empty list would pass as well, hence the separate `namesNone` test.
  const dialogIds = conversationsOf(request);
  const namesNone = feature === 'summary' && dialogIds.length === 0;
  if (namesNone || !dialogIds.every(hasAiConsentForDialog)) {
    throw new CodedError(translate('Explicit chat consent is required'), 'AI_CONSENT_REQUIRED');
  }
}

/** The page's handle on the model that runs on this device, in a worker that starts with the first request. */
export class LocalAiClient {
  private worker: Worker | null = null;
  private requestCount = 0;
  private state: LocalAiState = initialLocalAiState;
  private readonly pending = new Map<string, Pending>();
  private readonly inferring = new Set<string>();
  private readonly listeners = new Set<() => void>();
  private idleTimer: ReturnType<typeof setTimeout> | undefined;

  /** `loadWorker` is null where the build has no model. */
  constructor(private readonly loadWorker: (() => Promise<() => Worker>) | null) {
    useAiSettingsStore.subscribe((after, before) => {
      if (withdrawsAccess(after, before)) this.endAll(aborted('AI access revoked'), {});
    });
    document.addEventListener('visibilitychange', () => {
      if (document.visibilityState === 'hidden') void this.rest();
    });
  }

  /**
   * An arrow function in a field, like `snapshot`, because React is handed the bare function and
   * `this` must still be the client.
   */
  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  /**
   * Gives the same object until `show` replaces it. `useSyncExternalStore` compares by identity,
   * so building a new object here would make it render again and again.
   */
  readonly snapshot = (): LocalAiState => this.state;

  status(): Promise<LocalAiState> {
    return this.ask({ type: 'status' });
  }

  install(signal?: AbortSignal): Promise<LocalAiState> {
    // Workers cannot ask for it.
    requestPersistentStorage();
    return this.ask({ type: 'install' }, signal);
  }

  verify(signal?: AbortSignal): Promise<LocalAiState> {
    return this.ask({ type: 'verify' }, signal);
  }

  delete(): Promise<LocalAiState> {
    return this.ask({ type: 'delete' });
  }

  /**
   * Resolves even if the worker fails to unload. With `terminate` the worker ends too, but only if
   * no request is waiting, so a running download survives, and only if it is still the worker that
   * was asked, since `endAll` may have stopped it during the wait.
   */
  async unload(terminate = false): Promise<void> {
    clearTimeout(this.idleTimer);
    const { worker } = this;
    if (worker === null) return;
    await this.ask({ type: 'unload' }).catch(() => undefined);
    if (terminate && this.pending.size === 0 && this.worker === worker) this.stopWorker();
  }

  async health(signal?: AbortSignal): Promise<void> {
    await this.infer({ feature: 'health', locale: navigator.language || 'und' }, signal);
  }

  async suggest(request: SuggestRequest, signal?: AbortSignal): Promise<string[]> {
    return (await this.infer({ ...request, feature: 'suggest' }, signal)).suggestions ?? [];
  }

  async action(request: ActionRequest, signal?: AbortSignal): Promise<DetectedAction> {
    const { action } = await this.infer({ ...request, feature: 'action' }, signal);
    // With a T in place of the space the text is an ISO date and time, which without an offset is
    // read in the device's own time zone.
    const now = new Date(request.localTime.replace(' ', 'T'));
    return normalizeDetectedAction(action, request.sourceText, now);
  }

  async summarize(request: SummaryRequest, signal?: AbortSignal): Promise<SummaryModule> {
    const { summaryModule } = await this.infer({ ...request, feature: 'summary' }, signal);
    return normalizeSummaryModule(summaryModule);
  }

  async ambient(request: AmbientRequest, signal?: AbortSignal): Promise<AmbientModule> {
    const { ambientModule } = await this.infer({ ...request, feature: 'ambient' }, signal);
    const status = isRecord(ambientModule) ? ambientModule.status_text : null;
    return { status_text: cleanModuleText(status, MAX_STATUS) ?? '' };
  }

  async categorize(request: CategoriesRequest, signal?: AbortSignal): Promise<CategorizeAnswer> {
    // Blank messages are dropped before the cut, so they take no places: of 60 messages with 5
    // blank ones, 55 remain and the last 50 are sent.
    const messages = request.messages
      .filter(({ id, text }) => isPositiveId(id) && text.trim() !== '')
      .slice(-MAX_MESSAGES);
    if (messages.length < MIN_MESSAGES) {
      const message = translate('There is not enough in this conversation to sort yet.');
      throw new LocalAiError(message, 'CATEGORIZE_TOO_SHORT');
    }
    const asked = { ...request, messages, feature: 'categories' } as const;
    const { categories = [] } = await this.infer(asked, signal);
    // The covered range describes what was sent, not what was passed in. At least four ids are
    // present here, so `Math.min` and `Math.max` never give an infinity, and the order of the ids
    // does not matter.
    const ids = messages.map(({ id }) => id);
    return {
      categories,
      coveredFrom: Math.min(...ids),
      coveredTo: Math.max(...ids),
      messageCount: messages.length,
    };
  }

  async exploreTopics(request: TopicsRequest, signal?: AbortSignal): Promise<string[]> {
    const samples = request.samples.slice(-MAX_SAMPLES);
    const asked = { ...request, samples, feature: 'explore-topics' } as const;
    return (await this.infer(asked, signal)).topics ?? [];
  }

  private async infer(request: FeatureRequest, signal?: AbortSignal): Promise<FeatureAnswer> {
    // The next account's consent would allow what this one was asked for.
    const ends = [signal, currentSession()?.ended].filter((each) => each !== undefined);
    // Aborts with whichever comes first, the caller's cancel or the end of the session. With
    // neither present the signal never aborts.
    const ended = AbortSignal.any(ends);
    await requireAiPro(ended);
    // Checked after the wait above, not before it, so a consent withdrawn in the meantime counts.
    requireConsent(request);
    return this.ask({ type: 'infer', request: redactAiPayload(request) }, ended);
  }

  private nextId(): string {
    // The counter keeps ids apart that are made in the same millisecond.
    this.requestCount += 1;
    return `${Date.now().toString(36)}-${this.requestCount.toString(36)}`;
  }

  /**
   * Being async, it reports a disabled build or an already aborted signal as a rejection, not as a
   * throw. Later aborts reject the promise at once, without waiting for the worker to confirm
   * them.
   */
  private async ask<Answer>(task: WorkerTask, signal?: AbortSignal): Promise<Answer> {
    const { loadWorker } = this;
    if (loadWorker === null) {
      const message = translate('Osmire AI is disabled in this build.');
      throw new LocalAiError(message, 'FEATURE_DISABLED');
    }
    if (signal?.aborted) throw aborted('Operation cancelled');
    const id = this.nextId();
    return new Promise<Answer>((resolve, reject) => {
      const cancel = () => {
        // Does nothing while no worker exists. The request then leaves the list below, and the
        // check after loading keeps it from being posted.
        this.cancelInWorker(id);
        this.settle(id)?.reject(aborted('Operation cancelled'));
      };
      signal?.addEventListener('abort', cancel);
      const stopListening = () => signal?.removeEventListener('abort', cancel);
      this.pending.set(id, { resolve, reject, stopListening });
      if (task.type === 'infer') {
        this.inferring.add(id);
        // The model is about to be used, so a countdown left by an earlier answer must not unload
        // it. `settle` starts a new one.
        clearTimeout(this.idleTimer);
      }
      loadWorker()
        .then((start) => {
          const message: ToWorker = { ...task, id };
          // Access may have been withdrawn while the script was loading.
          if (this.pending.has(id)) this.runningWorker(start).postMessage(message);
        })
        .catch((error: Error) => this.settle(id)?.reject(error));
    });
  }

  private runningWorker(start: () => Worker): Worker {
    // Requests that waited for the script together share one worker: the first to get here starts
    // it and the others find it.
    if (this.worker !== null) return this.worker;
    const worker = start();
    worker.onmessage = ({ data }: MessageEvent<FromWorker>) => this.receive(data);
    worker.onerror = () => {
      const errorCode = 'WORKER_CRASHED';
      const errorMessage = translate('Osmire AI stopped unexpectedly. Messaging is unaffected.');
      const error = new LocalAiError(errorMessage, errorCode);
      this.endAll(error, { phase: 'error', errorCode, errorMessage });
    };
    this.worker = worker;
    return worker;
  }

  private receive(message: FromWorker): void {
    if (message.type === 'state') {
      const { errorMessage } = message.state;
      // A null message stays null, and only a text is translated.
      this.show({ ...message.state, errorMessage: errorMessage && translate(errorMessage) });
    } else if (message.type === 'response') {
      this.settle(message.id)?.resolve(message.value as never);
    } else {
      const error = new LocalAiError(translate(message.message), message.code);
      this.settle(message.id)?.reject(error);
    }
  }

  /** Takes a request off the list. What comes for it later is ignored. */
  private settle(id: string): Pending | undefined {
    const request = this.pending.get(id);
    this.pending.delete(id);
    request?.stopListening();
    // Only an inference restarts the idle countdown; the end of a status or install request leaves
    // it as it is.
    if (this.inferring.delete(id)) {
      clearTimeout(this.idleTimer);
      this.idleTimer = setTimeout(() => void this.unload(true), LOCAL_AI_IDLE_MS);
    }
    return request;
  }

  private cancelInWorker(targetId: string): void {
    // The cancel message has an id of its own that is never put on the list, so the worker's reply
    // to it finds nothing and is dropped.
    const message: ToWorker = { id: this.nextId(), type: 'cancel', targetId };
    this.worker?.postMessage(message);
  }

  private async rest(): Promise<void> {
    // The requests stay on the list until the worker answers them with an error. The unload that
    // follows queues behind them in the worker, so the model is not taken from under a running
    // answer.
    for (const id of this.inferring) this.cancelInWorker(id);
    await this.unload(true);
  }

  private endAll(error: Error, patch: Partial<LocalAiState>): void {
    this.stopWorker();
    // Goes over a copy of the ids because `settle` deletes from the map.
    for (const id of [...this.pending.keys()]) this.settle(id)?.reject(error);
    // Has to come after the loop, since settling an inference has just started the timer again.
    clearTimeout(this.idleTimer);
    // The patch comes last, so a crash ends in the phase `error`, while withdrawn access, with an
    // empty patch, ends in `idle`.
    this.show({ ...this.state, phase: 'idle', ...patch });
  }

  private stopWorker(): void {
    if (this.worker === null) return;
    // What it has said already may still be on the way.
    this.worker.onmessage = null;
    this.worker.terminate();
    this.worker = null;
  }

  private show(state: LocalAiState): void {
    this.state = state;
    // The copy fixes who is told in this round, even if a listener subscribes or unsubscribes
    // another.
    for (const listener of [...this.listeners]) listener();
  }
}

// Tested here, in front of `import()`, the variable keeps the worker and its runtime out of builds without it.
const loadWorker =
  (import.meta.env.VITE_LOCAL_AI || 'false') !== 'false' && aiBuildFlags.localAi
    ? async () => (await import('./startWorker')).startWorker
    : null;

/**
 * One instance for the whole page: its constructor adds listeners that are never removed, and the
 * model should run in one worker.
 */
export const localAiClient = new LocalAiClient(loadWorker);
