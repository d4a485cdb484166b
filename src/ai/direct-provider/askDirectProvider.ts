/*
 * Sends a prompt with some chosen messages straight from the browser to the configured AI service,
 * and returns the answer as plain text. The call first passes the access check, then validates
 * address and key, and only then builds the protocol's endpoint, headers and body. Three protocols
 * share this path and differ only in those parts and in where the answer's text is found. Failures
 * to connect, refusals and empty answers become `AiError`, with a hint where there is one, while a
 * cancelled request keeps its own error.
 */
import { requireAiPro } from '@/ai/processingBoundary';
import { text } from '@/i18n/text';
import { isRecord } from '@/lib/isRecord';
import type { DirectAiConfig } from './aiConfig';
import { AiError } from './aiError';
import {
  type AiProtocol,
  describeAiReachError,
  detectAiProtocol,
  normalizeAiBaseUrl,
  providerEndpoint,
} from './providerAddress';

export interface ProviderContextItem {
  /** `assistant` for what the person has written. */
  role: 'user' | 'assistant';
  text: string;
}

const DIRECT_AI_SYSTEM_PROMPT =
  'You are Osmire AI, a concise assistant embedded in an end-to-end encrypted messenger. You can only see the messages the user explicitly selected — never assume you have the full conversation, and say so if the selection is not enough to answer. Reply in plain text suitable for sending as a chat message: no markdown headings, no preamble.';

const MOST_CONTEXT_ITEMS = 40;
/**
 * Counted by `length`, in UTF-16 units, over the context alone: neither the prompt nor the system
 * text counts.
 */
const MOST_CONTEXT_CHARACTERS = 24_000;
const MOST_ANSWER_TOKENS = 1024;
const HINT_LENGTH = 300;

/** The newest messages that fit, in their order. */
export function trimProviderContext(
  context: readonly ProviderContextItem[],
): ProviderContextItem[] {
  const newest = context.slice(-MOST_CONTEXT_ITEMS);
  let characters = 0;
  // Runs from the newest message back, adding up lengths until the sum passes the limit, and gives
  // the index of the message that broke it. Lengths 1, 23,000 and 1000 add up to 24,001 at index
  // 0, so the last two stay. When all fit, the index is -1 and the slice below starts at 0.
  const tooMuch = newest.findLastIndex(({ text }) => {
    characters += text.length;
    return characters > MOST_CONTEXT_CHARACTERS;
  });
  return newest.slice(tooMuch + 1);
}

function requestHeaders(protocol: AiProtocol, key: string): Record<string, string> {
  if (protocol === 'openai') return { Authorization: `Bearer ${key}` };
  if (protocol === 'gemini') return { 'x-goog-api-key': key };
  return {
    'x-api-key': key,
    'anthropic-version': '2023-06-01',
    'anthropic-dangerous-direct-browser-access': 'true',
  };
}

/**
 * The system text has a different place in each protocol: a field of its own for Gemini and
 * Anthropic, the first message for OpenAI. Gemini also calls the assistant `model`, and gets the
 * model's name through the endpoint instead of the body.
 */
function requestBody(protocol: AiProtocol, model: string, items: readonly ProviderContextItem[]) {
  if (protocol === 'gemini') {
    return {
      systemInstruction: { parts: [{ text: DIRECT_AI_SYSTEM_PROMPT }] },
      contents: items.map(({ role, text }) => ({
        role: role === 'assistant' ? 'model' : 'user',
        parts: [{ text }],
      })),
      generationConfig: { maxOutputTokens: MOST_ANSWER_TOKENS },
    };
  }
  const messages = items.map(({ role, text }) => ({ role, content: text }));
  const limits = { model, max_tokens: MOST_ANSWER_TOKENS };
  return protocol === 'anthropic'
    ? { ...limits, system: DIRECT_AI_SYSTEM_PROMPT, messages }
    : { ...limits, messages: [{ role: 'system', content: DIRECT_AI_SYSTEM_PROMPT }, ...messages] };
}

/**
 * Parts without a text count as empty, so other kinds of parts are skipped. Trimming comes after
 * joining, which keeps the spaces between parts.
 */
const joinTexts = (parts: readonly unknown[]) =>
  parts
    .map((part) => (isRecord(part) && typeof part.text === 'string' ? part.text : ''))
    .join('')
    .trim();

/**
 * Gives an empty record for anything unusable, so callers can destructure the result without a
 * check.
 */
const firstOf = (list: unknown): Record<string, unknown> => {
  const first: unknown = Array.isArray(list) ? list[0] : null;
  return isRecord(first) ? first : {};
};

/** The words of an answer in any of the three protocols; empty when there are none. */
export function extractProviderText(answer: unknown): string {
  if (!isRecord(answer)) return '';
  // The shape of the answer decides here, not the configured protocol.
  if (Array.isArray(answer.content)) return joinTexts(answer.content);
  const { message } = firstOf(answer.choices);
  if (isRecord(message) && typeof message.content === 'string') return message.content.trim();
  const { content } = firstOf(answer.candidates);
  return isRecord(content) && Array.isArray(content.parts) ? joinTexts(content.parts) : '';
}

async function refusal(response: Response): Promise<AiError> {
  // A body that cannot be read must not hide the status, so it counts as empty and gives no hint.
  const body = await response.text().catch(() => '');
  const isKeyRefused = response.status === 401 || response.status === 403;
  return new AiError(
    isKeyRefused
      ? text('The AI provider rejected your API key.')
      : `The AI provider returned ${response.status}.`,
    body.slice(0, HINT_LENGTH) || undefined,
  );
}

/** Asks the person's own AI service. The server of Osmire sees nothing of it. */
export async function askDirectProvider(
  config: DirectAiConfig,
  prompt: string,
  context: readonly ProviderContextItem[],
  signal?: AbortSignal,
): Promise<string> {
  await requireAiPro(signal);
  const baseUrl = normalizeAiBaseUrl(config.baseUrl);
  if (baseUrl === null) {
    throw new AiError(text('The AI base URL must be a valid https:// address.'));
  }
  const key = config.apiKey.trim();
  if (key === '') throw new AiError(text('Add your API key in Settings → Osmire AI first.'));

  const protocol = detectAiProtocol(config.protocol, baseUrl);
  const endpoint = providerEndpoint(protocol, baseUrl, config.model);
  // The prompt is added after trimming, so it goes along even when no context fits, and stands
  // last as the message to answer.
  const items = [...trimProviderContext(context), { role: 'user', text: prompt } as const];
  const response = await fetch(endpoint, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...requestHeaders(protocol, key) },
    body: JSON.stringify(requestBody(protocol, config.model, items)),
    mode: 'cors',
    credentials: 'omit',
    // The browser would hand the key and the messages on to whatever address the answer names.
    redirect: 'error',
    referrerPolicy: 'no-referrer',
    signal: signal ?? null,
  }).catch((error: unknown) => {
    // A cancelled request is passed on as it is, so that it does not look like an unreachable
    // provider.
    if (signal?.aborted) throw error;
    throw new AiError(text('Could not reach the AI provider.'), describeAiReachError(baseUrl));
  });
  // Checked before parsing, since a refusal may hold something other than JSON.
  if (!response.ok) throw await refusal(response);
  const answer = extractProviderText(await response.json());
  if (answer === '') throw new AiError(text('The AI provider returned an empty response.'));
  return answer;
}
