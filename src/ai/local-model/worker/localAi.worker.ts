/*
 * Runs the model off the page's thread: it answers the client's messages, manages the model's
 * files and posts its state whenever that changes. Each message gets an abort controller and goes
 * to `run`, which sends it down the chain for files or for the model. `tracked` wraps the work
 * whose phase and errors the state shows. Apart from cancel messages, each task first waits for
 * the device to be described.
 */
import {
  initialLocalAiState,
  LocalAiError,
  type LocalAiState,
} from '@/ai/local-model/localAiState';
import type {
  FeatureAnswer,
  FeatureRequest,
  FromWorker,
  ToWorker,
} from '@/ai/local-model/workerMessages';
import { text } from '@/i18n/text';
import { isAbort } from '@/lib/isAbort';
import { TaskChains } from '@/lib/taskChains';
import { answerShape } from './answerShapes';
import { readAnswer } from './answers';
import { canRunModel, LocalModel } from './localModel';
import { fetchModelManifest } from './modelManifest';
import { type InstallProgress, ModelStore } from './modelStore';
import { buildPrompt } from './prompts';

/** A file comes in thousands of pieces, and each state draws the screen that shows it. */
const PROGRESS_PAUSE = 100;
/** The code of what somebody has cancelled. */
const ABORTED = 'ABORTED';

const store = new ModelStore();
const model = new LocalModel();
/** The files and the loaded model are each used by one request at a time. */
const chains = new TaskChains<'files' | 'model'>();
const running = new Map<string, AbortController>();
let state: LocalAiState = initialLocalAiState;

const post = (message: FromWorker) => postMessage(message);

/**
 * Posts the whole state, not the patch, because the client replaces its copy with what it
 * receives.
 */
function show(patch: Partial<LocalAiState>): LocalAiState {
  state = { ...state, ...patch };
  post({ type: 'state', state });
  return state;
}

async function describeGpu(): Promise<string | null> {
  const adapter = await navigator.gpu?.requestAdapter().catch(() => null);
  if (!adapter) return null;
  const { description, vendor, architecture } = adapter.info;
  return description || [vendor, architecture].filter(Boolean).join(' ') || 'WebGPU';
}

const isChanging = () => state.phase === 'downloading' || state.phase === 'verifying';

async function showInstalled(): Promise<LocalAiState> {
  const installed = await store.installed();
  const installedVersion = installed?.version ?? null;
  const totalBytes = installed?.totalBytes ?? 0;
  // The sizes of a download are on show until it is over.
  const sizes = isChanging() ? {} : { totalBytes, downloadedBytes: totalBytes };
  return show({ installedVersion, ...sizes });
}

/**
 * Where the files cannot even be listed, the device counts as unsupported, whatever `canRunModel`
 * said.
 */
async function describeDevice(): Promise<void> {
  const capability = canRunModel() ? 'ready' : 'unsupported';
  show({ capability, webGpuAdapter: await describeGpu() });
  try {
    await showInstalled();
  } catch (error) {
    show({ capability: 'unsupported' });
    throw error;
  }
}
/** Before anything else: what this worker shows replaces what the one before it has shown. */
const described = describeDevice();
// Keeps a failure from being reported as an unhandled rejection. `run` awaits the same promise and
// still passes the failure on to the request.
described.catch(() => undefined);

async function readStatus(): Promise<LocalAiState> {
  // Another tab may have changed it.
  await showInstalled();
  // Unreachable or unpublished: what is installed works without it.
  const available = await fetchModelManifest().catch(() => null);
  show({ availableVersion: available?.version ?? null });
  // What is already on disk matters only while nothing is installed: it shows how far an
  // interrupted download had come.
  if (available === null || state.installedVersion !== null) return state;
  const downloadedBytes = await store.presentBytes(available);
  // Tested again after the wait, as an install may have begun meanwhile and its progress must not
  // be overwritten.
  return isChanging() ? state : show({ downloadedBytes, totalBytes: available.totalBytes });
}

async function install(signal: AbortSignal): Promise<void> {
  if (!canRunModel()) {
    const message = text('This browser cannot run Osmire AI.');
    throw new LocalAiError(message, 'DEVICE_UNSUPPORTED');
  }
  const manifest = await fetchModelManifest(signal);
  const { version, totalBytes } = manifest;
  show({ phase: 'downloading', availableVersion: version, totalBytes });
  // Holds the newest progress. The timer shows whatever is here when it fires, so pieces that
  // arrive within the same 100 ms cost one message.
  let latest: Partial<LocalAiState> = {};
  let timer: ReturnType<typeof setTimeout> | undefined;
  const showLatest = () => {
    clearTimeout(timer);
    timer = undefined;
    show(latest);
  };
  const showProgress = ({ downloadedBytes, currentFile, verifying }: InstallProgress) => {
    const phase = verifying ? 'verifying' : 'downloading';
    latest = { phase, downloadedBytes, currentFile };
    // A new file or phase is shown at once; only the byte count waits for the timer.
    if (phase !== state.phase || currentFile !== state.currentFile) showLatest();
    else timer ??= setTimeout(showLatest, PROGRESS_PAUSE);
  };
  try {
    await store.install(manifest, signal, showProgress);
  } finally {
    // Shows the last count and clears the timer. Left running, it could put the phase back to
    // downloading after `tracked` has shown the end.
    showLatest();
  }
  // The files of the version before are gone.
  await chains.run('model', () => model.unload());
  await showInstalled();
}

async function verify(signal: AbortSignal): Promise<void> {
  const installed = await store.installed();
  if (installed === null) throw notInstalled();
  await store.verify(installed, (currentFile) => show({ phase: 'verifying', currentFile }), signal);
}

/**
 * Waits for the model's chain, so a running answer finishes before its files go. This runs inside
 * the chain for files. An inference never asks for that chain, so the two cannot wait for each
 * other.
 */
async function remove(): Promise<void> {
  await chains.run('model', () => model.unload());
  await store.delete();
  await showInstalled();
}

const cancelled = () => new DOMException('Operation cancelled', 'AbortError');

const notInstalled = () =>
  new LocalAiError(text('The Osmire AI model is not installed.'), 'MODEL_MISSING');

async function loadModel(): Promise<void> {
  const installed = await store.installed();
  if (installed === null) throw notInstalled();
  show({ phase: 'loading' });
  const files = await Promise.all(installed.files.map(({ path }) => store.file(path)));
  const present = files.filter((file) => file !== null);
  // One missing file makes the whole model count as not installed.
  if (present.length < files.length) throw notInstalled();
  await model.load(present);
}

async function infer(request: FeatureRequest, signal: AbortSignal): Promise<FeatureAnswer> {
  // The request may have been cancelled while it waited its turn, and then the model need not be
  // loaded for it.
  signal.throwIfAborted();
  // Only the first answer after an unload pays for loading; later ones reuse the model in memory.
  if (!model.isLoaded) await loadModel();
  show({ phase: 'answering' });
  return readAnswer(
    request,
    await model.answer(buildPrompt(request), answerShape(request), signal),
  );
}

/** Shows what becomes of a task that the state tells of. */
async function tracked<Answer>(task: () => Promise<Answer>): Promise<Answer> {
  // Clears the error of the task before, so a retry does not start under an old message.
  show({ errorCode: null, errorMessage: null });
  try {
    const answer = await task();
    show({ phase: 'idle', currentFile: null });
    return answer;
  } catch (error) {
    const { code, message } = describe(error);
    const failure = { phase: 'error', errorCode: code, errorMessage: message } as const;
    // For a cancelled task the spread adds nothing and the state returns to idle. Any other
    // failure overrides the phase with `error`. The error is thrown on in both cases, because the
    // waiting request needs its own reply.
    show({ phase: 'idle', currentFile: null, ...(code !== ABORTED && failure) });
    throw error;
  }
}

function describe(error: unknown): { code: string; message: string } {
  if (error instanceof LocalAiError) return error;
  if (isAbort(error)) {
    return { code: ABORTED, message: error.message };
  }
  console.error(error);
  return { code: 'UNEXPECTED', message: text('Osmire AI could not finish. Please retry.') };
}

const changeFiles = (task: () => Promise<void>): Promise<LocalAiState> =>
  chains.run('files', async () => {
    await tracked(task);
    // Read after the task has ended, so the caller gets the idle state with the new version and
    // not the one from the start.
    return state;
  });

async function run(message: ToWorker, signal: AbortSignal): Promise<unknown> {
  // Handled ahead of any waiting: in a chain, the cancel would queue behind the very task it is
  // meant to stop. An id that has already finished is no longer in the map, and nothing happens.
  if (message.type === 'cancel') return running.get(message.targetId)?.abort(cancelled());
  await described;
  switch (message.type) {
    // Runs outside the chains and `tracked`, so it can answer during a download and leaves the
    // phase and the last error alone.
    case 'status':
      return readStatus();
    case 'install':
      return changeFiles(() => install(signal));
    case 'verify':
      return changeFiles(() => verify(signal));
    case 'delete':
      return changeFiles(remove);
    case 'unload':
      return chains.run('model', () => model.unload());
    case 'infer':
      // `tracked` sits inside the chain, so a request that is still queued does not change the
      // phase of the one that is running.
      return chains.run('model', () => tracked(() => infer(message.request, signal)));
  }
}

addEventListener('message', async ({ data }: MessageEvent<ToWorker>) => {
  const { id } = data;
  const controller = new AbortController();
  // Registered before the first wait, so a cancel that arrives next finds the controller even if
  // the task is still queued.
  running.set(id, controller);
  try {
    post({ type: 'response', id, value: await run(data, controller.signal) });
  } catch (error) {
    const { code, message } = describe(error);
    post({ type: 'error', id, code, message });
  } finally {
    running.delete(id);
  }
});
