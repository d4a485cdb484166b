import { Wllama, WllamaError } from '@wllama/wllama';
import runtimeAddress from '@wllama/wllama/esm/wasm/wllama.wasm?url';
import { LocalAiError } from '@/ai/local-model/localAiState';
import { text } from '@/i18n/text';

export interface ChatMessage {
  role: 'system' | 'user';
  content: string;
}

/** In tokens: what is asked and answered together. Its memory grows with it, some 30 to 100 KB each. */
const CONTEXT = 8192;
const MAX_ANSWER = 2048;

const silent = { debug: () => {}, log: () => {}, warn: () => {}, error: console.error };

/** Whether the runtime can start: it needs more memory than 32 bits can address. */
export function canRunModel(): boolean {
  try {
    // The types know only the older form.
    return !!new WebAssembly.Memory({ address: 'i64', initial: 1n } as never);
  } catch {
    return false;
  }
}

/** The one place that knows the library which runs the model. */
export class LocalModel {
  private runtime: Wllama | null = null;

  get isLoaded(): boolean {
    return this.runtime !== null;
  }

  async load(files: File[]): Promise<void> {
    const runtime = new Wllama({ default: runtimeAddress }, { logger: silent });
    // Otherwise it would fetch a slower build of itself from elsewhere, for browsers that cannot run this one.
    runtime.setCompat(null);
    this.runtime = runtime;
    try {
      await runtime.loadModel(files, {
        n_ctx: CONTEXT,
        n_parallel: 1,
        reasoning: false,
      });
    } catch (cause) {
      await this.unload();
      const message = text('Osmire AI could not start on this device.');
      throw new LocalAiError(message, 'MODEL_LOAD_FAILED', { cause });
    }
  }

  /** With `shape`, a JSON schema, the answer can only be JSON of that shape. */
  async answer(
    messages: ChatMessage[],
    shape: Readonly<Record<string, unknown>> | null,
    signal: AbortSignal,
  ): Promise<string> {
    if (this.runtime === null) throw new Error('The model is not loaded.');
    try {
      const { choices } = await this.runtime.createChatCompletion({
        messages,
        max_tokens: MAX_ANSWER,
        temperature: 0.4,
        abortSignal: signal,
        ...(shape && {
          response_format: { type: 'json_schema', json_schema: { name: 'answer', schema: shape } },
        }),
      });
      return choices[0]?.message.content ?? '';
    } catch (cause) {
      signal.throwIfAborted();
      // Whatever else went wrong inside, a new start is sure to be whole.
      if (!(cause instanceof WllamaError)) await this.unload();
      const message = text('Osmire AI could not answer. Please try again.');
      throw new LocalAiError(message, 'MODEL_FAILED', { cause });
    }
  }

  async unload(): Promise<void> {
    const { runtime } = this;
    this.runtime = null;
    await runtime?.exit();
  }
}
